/*
 * Groups a form's content, as a plain spaced column in the business look and as a titled card
 * elsewhere.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusinessVisual } from '../../../../visual_kit/shop/looks';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { Card } from '../../controls/card';
import { businessStyles } from '../business/business_styles';

type Props = { title?: string; showTitle?: boolean; children?: ReactNode };

/**
 * In the business look a title given without `showTitle` is left out; the card gets the title
 * whatever that flag says.
 */
export function BusinessForm({ title, showTitle = false, children }: Props) {
  if (!useBusinessVisual()) return <Card title={title}>{children}</Card>;
  return (
    <View style={styles.form}>
      {showTitle && title ? (
        <OrvaText role="heading" style={businessStyles.heading}>
          {title}
        </OrvaText>
      ) : null}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ form: { marginVertical: 6, gap: 4 } });
