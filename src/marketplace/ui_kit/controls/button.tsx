/*
 * Draws a titled button in three variants that byLook joins into one. The plain variant leaves the
 * drawing to BareButton and steers it through style props: a shopping language rewords the title
 * and adds the buyer box, and a primary button gets a further top box.
 */
import { StyleSheet } from 'react-native';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { controlLabel } from '../format/labels';
import { BareButton } from '../looks/bare_controls';
import { BusinessButton } from '../looks/business/business_controls';
import { byLook } from '../looks/by_look';
import type { ButtonProps } from '../looks/control_props';
import { WorkButton } from '../looks/work/work_controls';

function PlainButton(button: ButtonProps) {
  const shopping = useShoppingLanguage();
  // With a null language the 'primary' presentation adds no style here. A disabled primary button
  // turns pale with muted text, and its own style keeps opacity at 1.
  const isPrimary = shopping !== null && button.presentation === 'primary';
  return (
    <BareButton
      {...button}
      label={controlLabel(button.title, shopping)}
      box={shopping && styles.buyer}
      topBox={isPrimary && [styles.primary, button.disabled && styles.primaryDisabled]}
      type={isPrimary && button.disabled && styles.mutedText}
    />
  );
}

export const Button = byLook(PlainButton, WorkButton, BusinessButton);

const styles = StyleSheet.create({
  buyer: { minHeight: 44, borderRadius: 13 },
  primary: { minHeight: 52, marginVertical: 0, borderRadius: 12, opacity: 1 },
  primaryDisabled: { backgroundColor: orvaColors.pale, borderColor: orvaColors.pale },
  mutedText: { color: orvaColors.muted },
});
