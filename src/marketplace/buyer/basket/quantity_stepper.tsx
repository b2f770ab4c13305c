/*
 * Draws a quantity field between a minus and a plus button, with the unit beside it. No quantity
 * is stored here: `value` comes from the caller, typed text goes back through `onType` with a
 * decimal point, and a press hands the whole next quantity to `onStep`. Both buttons ask
 * `stepCartQuantity` for their target, so a step that the terms refuse shows up as a disabled
 * button.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaText, OrvaTextInput } from '../../../visual_kit/shop/orva_text';
import { quantityNumber, quantityUnit, withDecimalPoint } from '../../ui_kit/format/amounts';
import { checkoutStyles } from '../checkout/checkout_styles';
import { cartCopy } from './cart_copy';
import { type QuantityTerms, stepCartQuantity } from './quantities';

type Props = {
  value: string;
  unit: string | null | undefined;
  /** Without them the quantity can only be typed. */
  terms: QuantityTerms | null;
  language: AppLanguage;
  label: string;
  editable: boolean;
  stepsDisabled: boolean;
  onType: (text: string) => void;
  onStep: (text: string) => void;
  /**
   * Runs on blur and on submit alike, so one entry can end twice and the caller must bear a second
   * call.
   */
  onEnd?: () => void;
};

// A browser would take the focus from the field, and so commit the typed text ahead of the step.
const keepFocus = { onMouseDown: (event: { preventDefault: () => void }) => event.preventDefault() };

export function QuantityStepper({
  value,
  unit,
  terms,
  language,
  label,
  editable,
  stepsDisabled,
  onType,
  onStep,
  onEnd,
}: Props) {
  // The target is worked out while drawing, not on the press, so the button knows beforehand
  // whether it leads anywhere. With a minimum and step of 0.5, minus at "0.5" would reach 0, which
  // `stepCartQuantity` answers with null, and the button is off. Null terms give the same result.
  const button = (direction: -1 | 1) => {
    const next = terms && stepCartQuantity(terms, value, direction);
    const isOff = stepsDisabled || !next;
    return (
      <Pressable
        {...keepFocus}
        role="button"
        aria-label={cartCopy(language, direction < 0 ? 'less' : 'more')}
        aria-disabled={isOff}
        disabled={isOff}
        onPress={() => next && onStep(next)}
        style={[checkoutStyles.touch, isOff && checkoutStyles.dimmed]}
      >
        <OrvaText style={styles.sign}>{direction < 0 ? '−' : '+'}</OrvaText>
      </Pressable>
    );
  };
  return (
    <View style={styles.stepper}>
      {button(-1)}
      <OrvaTextInput
        aria-label={label}
        keyboardType="decimal-pad"
        value={quantityNumber(value, language)}
        editable={editable}
        onChangeText={(text) => onType(withDecimalPoint(text))}
        onBlur={onEnd}
        onSubmitEditing={onEnd}
        style={styles.input}
      />
      <OrvaText style={checkoutStyles.muted}>{quantityUnit(value, unit, language)}</OrvaText>
      {button(1)}
    </View>
  );
}

const styles = StyleSheet.create({
  stepper: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    borderWidth: 1,
    borderColor: orvaColors.border,
    borderRadius: 12,
    backgroundColor: orvaColors.surface,
  },
  sign: { fontSize: 22, lineHeight: 28 },
  input: { width: 60, minHeight: 44, paddingHorizontal: 4, fontSize: 16, color: orvaColors.text, textAlign: 'center' },
});
