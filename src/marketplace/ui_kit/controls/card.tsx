/*
 * Draws a container with an optional title in three variants joined by byLook. In the plain one
 * the shopping language decides both how the title is worded and whether the heading gets the
 * buyer size.
 */
import { StyleSheet } from 'react-native';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { controlLabel } from '../format/labels';
import { BareCard } from '../looks/bare_controls';
import { BusinessCard } from '../looks/business/business_controls';
import { byLook } from '../looks/by_look';
import type { CardProps } from '../looks/control_props';
import { WorkCard } from '../looks/work/work_controls';

function PlainCard({ title, children }: CardProps) {
  const shopping = useShoppingLanguage();
  // A missing or empty title becomes a null label and never reaches controlLabel.
  return (
    <BareCard label={title ? controlLabel(title, shopping) : null} heading={shopping && styles.buyerHeading}>
      {children}
    </BareCard>
  );
}

export const Card = byLook(PlainCard, WorkCard, BusinessCard);

const styles = StyleSheet.create({ buyerHeading: { fontSize: 16, lineHeight: 23 } });
