// What the controls are made of in every look. A look gives them its words and its styles.

import { Children, type ReactNode, useContext, useState } from 'react';
import { Pressable, type StyleProp, StyleSheet, Switch, type TextStyle, View, type ViewStyle } from 'react-native';
import { onFirstTap } from '../../../platform/double_tap';
import { untouchable } from '../../../toolkit/screen/just_changed';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText, OrvaTextInput } from '../../../visual_kit/shop/orva_text';
import { ButtonsUnseen } from '../controls/buttons_unseen';
import { FieldsLocked } from '../controls/fields_locked';
import { MISSING } from '../format/labels';
import type { ButtonProps, FieldProps, NoticeProps, ToggleProps, ValueProps } from './control_props';

type Box = StyleProp<ViewStyle>;
type Type = StyleProp<TextStyle>;

/** The children with every bare text or number exchanged. */
export const mapTexts = (children: ReactNode, exchange: (text: string | number) => ReactNode): ReactNode =>
  Children.map(children, (child) =>
    typeof child === 'number' || (typeof child === 'string' && child !== '') ? exchange(child) : child || null,
  );

/**
 * A null or empty label leaves the heading out altogether, so no blank line stands above the
 * children. `box` and `heading` come after the kit's styles and win over them.
 */
export function BareCard({
  label,
  box,
  heading,
  children,
}: {
  label: string | null;
  box?: Box;
  heading?: Type;
  children: ReactNode;
}) {
  return (
    <View style={[kitStyles.card, box]}>
      {label ? (
        <OrvaText role="heading" style={[kitStyles.heading, heading]}>
          {label}
        </OrvaText>
      ) : null}
      {children}
    </View>
  );
}

/**
 * An explicit `secondary` wins, even false. Otherwise only an unchosen radio is secondary: `{
 * checked: false }` gives true, `{ secondary: false, checked: false }` gives false, and a plain
 * button with neither gives false.
 */
export const isSecondary = ({ secondary, checked }: ButtonProps): boolean => secondary ?? checked === false;

/** `box` and `type` give way to the compact sizes; `topBox` and `topType` don't. */
export function BareButton({
  label,
  box,
  type,
  topBox,
  topType,
  ...button
}: ButtonProps & { label: string; box?: Box; type?: Type; topBox?: Box; topType?: Type }) {
  // `checked` is left without a default because undefined has a meaning: it makes the control a
  // button, while true or false makes it a radio.
  const { title, literal, onPress, checked, compact, disabled = false } = button;
  // A literal title is shown untouched and the look's `label` is ignored. The same text goes to
  // the screen reader, so both agree.
  const shown = literal ? (title ?? '') : label;
  // The button at the foot of a page or a window keeps its place.
  const isUnseen = useContext(ButtonsUnseen) && button.presentation !== 'primary';
  // The order of the styles matters, as later ones win. The look's `box` covers the kit, the
  // compact size covers `box`, and `topBox` covers both. `untouchable` stands last so that no look
  // can undo it. The pressed style is tried only on a button that isn't disabled.
  return (
    <Pressable
      role={checked === undefined ? 'button' : 'radio'}
      aria-checked={checked}
      aria-label={shown}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => onPress?.()}
      style={({ pressed }) => [
        kitStyles.button,
        isSecondary(button) && kitStyles.secondary,
        disabled ? styles.disabled : pressed && styles.pressed,
        box,
        compact && styles.compactButton,
        topBox,
        isUnseen && untouchable,
      ]}
    >
      <OrvaText style={[kitStyles.buttonText, type, compact && styles.compactText, topType]}>{shown}</OrvaText>
    </Pressable>
  );
}

/**
 * A text that ticks is no live region, or a screen reader would speak at each change. Other
 * notices are announced politely.
 */
export function BareNotice({ text, ticks, type }: NoticeProps & { type?: Type }) {
  return (
    <OrvaText accessibilityLiveRegion={ticks ? 'none' : 'polite'} style={[kitStyles.notice, type]}>
      {text}
    </OrvaText>
  );
}

/**
 * What a look hands to the field: `label` is the text it has already worded, and `input` gives way
 * to the compact size while `topInput` doesn't.
 */
export type BareFieldProps = FieldProps & {
  label: string;
  /** Stands above the input in place of the label. */
  caption?: ReactNode;
  below?: ReactNode;
  box?: Box;
  input?: Type;
  topInput?: Type;
  /**
   * Both run after the field has noted the change of focus for itself.
   */
  onFocus?: () => void;
  onBlur?: () => void;
};

export function BareField({ value, displayValue, compact, caption, onFocus, onBlur, ...field }: BareFieldProps) {
  // Decides between the two texts of the input: the raw one while somebody edits, the display form
  // otherwise.
  const [focused, setFocused] = useState(false);
  const locked = useContext(FieldsLocked);
  // `||` lets an empty `compactLabel` fall back to the full label. It is used whenever it is
  // given, whether or not `compact` is set.
  const label = field.compactLabel || field.label;
  // Null and undefined become an empty input, but 0 stays "0".
  const typed = String(value ?? '');
  // With value 1200 and displayValue "1 200" the input shows "1 200" at rest and "1200" once
  // focused, so editing starts from the raw value. An empty displayValue still counts and shows
  // nothing; only null or undefined falls back to the typed text. A caption replaces the visible
  // label, yet the input keeps `label` as its accessible name.
  return (
    <View style={[kitStyles.field, field.box, compact && styles.compactField]}>
      {caption ?? <OrvaText style={kitStyles.muted}>{label}</OrvaText>}
      <OrvaTextInput
        aria-label={label}
        value={focused ? typed : (displayValue ?? typed)}
        editable={!locked}
        onChangeText={field.onChange}
        onFocus={() => {
          setFocused(true);
          onFocus?.();
        }}
        onBlur={() => {
          setFocused(false);
          onBlur?.();
        }}
        placeholder={field.placeholder}
        placeholderTextColor={orvaColors.muted}
        keyboardType={field.number ? 'decimal-pad' : 'default'}
        multiline={field.multiline}
        secureTextEntry={field.secret}
        style={[kitStyles.input, field.input, compact && styles.compactInput, field.topInput]}
      />
      {field.below}
    </View>
  );
}

/**
 * Colours of the track in both positions and of the thumb when on. The thumb when off has the
 * surface colour in every look.
 */
type SwitchColors = { on: string; off: string; thumbOn: string };

/**
 * `label` is what is drawn and `title` what the screen reader says; without a label they are the
 * same. Only a value of exactly true counts as on, so null or undefined draws the switch off.
 */
export function BareToggle({
  title,
  label = title,
  value,
  onChange,
  disabled = false,
  box,
  type,
  tint,
}: ToggleProps & { label?: string; box?: Box; type?: Type; tint: SwitchColors }) {
  return (
    <View style={[kitStyles.row, styles.toggle, box]}>
      <OrvaText style={[kitStyles.text, styles.toggleLabel, type]}>{label}</OrvaText>
      <Switch
        // Android's switch doesn't know "aria-label".
        accessibilityLabel={title}
        aria-disabled={disabled}
        disabled={disabled}
        value={value === true}
        onValueChange={onFirstTap(onChange)}
        trackColor={{ true: tint.on, false: tint.off }}
        thumbColor={value === true ? tint.thumbOn : orvaColors.surface}
        // The browser's switch has a second colour for its thumb.
        {...{ activeThumbColor: tint.thumbOn }}
        hitSlop={12}
      />
    </View>
  );
}

/**
 * `box` is required because BareValue has no layout of its own for the pair; the two text styles
 * only add to the kit's.
 */
export type ValueLayout = { box: Box; title?: Type; text?: Type };

/**
 * Null, undefined and the empty string all give MISSING. The test is made on the string, so 0
 * gives "0" and false gives "false" rather than being taken for missing.
 */
export const valueText = (value: unknown): string => String(value ?? '') || MISSING;

/**
 * The caller computes `shown` in any case; with `literal` it is dropped and the value's own text
 * is drawn. The text can be selected, the title can't.
 */
export function BareValue({
  title,
  value,
  literal,
  shown,
  layout,
}: ValueProps & { shown: string; layout: ValueLayout }) {
  return (
    <View style={layout.box}>
      <OrvaText style={[kitStyles.muted, layout.title]}>{title}</OrvaText>
      <OrvaText selectable style={[kitStyles.text, layout.text]}>
        {literal ? valueText(value) : shown}
      </OrvaText>
    </View>
  );
}

/** Title and value on one line. */
export const valueRow = StyleSheet.create({
  box: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'flex-end',
    columnGap: 8,
    marginVertical: 3,
  },
  title: { flex: 1, minWidth: 110 },
  text: { maxWidth: '65%', fontSize: 15, lineHeight: 21, textAlign: 'right' },
});

const styles = StyleSheet.create({
  disabled: { opacity: 0.4 },
  pressed: { opacity: 0.7 },
  compactButton: { minHeight: 44, minWidth: 44, marginVertical: 1, paddingVertical: 4, paddingHorizontal: 10 },
  compactText: { fontSize: 14, lineHeight: 20 },
  compactField: { marginVertical: 0, gap: 10 },
  compactInput: { minHeight: 48, borderRadius: 12 },
  toggle: { alignContent: 'center', minHeight: 44 },
  toggleLabel: { flex: 1 },
});
