import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { s } from '../../../visual_kit/shop/kit_styles';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { controlLabel } from '../format/labels';

export type CardProps = {
  title?: string | null;
  /** The title is a name that somebody typed, not a code of the server. */
  userText?: boolean;
  children?: ReactNode;
};

export function Card({ title, children }: CardProps) {
  const shopping = useShoppingLanguage();
  return (
    <View style={s.card}>
      {title ? (
        <OrvaText role="heading" style={[s.heading, shopping && styles.buyerHeading]}>
          {controlLabel(title, shopping)}
        </OrvaText>
      ) : null}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ buyerHeading: { fontSize: 16, lineHeight: 23 } });
