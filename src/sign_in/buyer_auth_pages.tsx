/*
 * Provides the parts of the buyer's light sign-in pages: a page frame, a text field, a button, a
 * choice of account and the stylesheet they share. The caller owns the values and passes them in
 * with callbacks; the only state kept here is whether a field has the focus. The back arrow and
 * the show switch pass their handlers through onFirstTap, while the button and the account choice
 * call theirs directly. A caller whose action must not run twice therefore has to disable the
 * button while it works.
 */
import { type ReactNode, type Ref, useState } from 'react';
import {
  ActivityIndicator,
  Pressable,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type TextInput,
  type TextInputProps,
  View,
  type ViewStyle,
} from 'react-native';
import { onFirstTap } from '../platform/double_tap';
import { PageArea } from '../visual_kit/above_keyboard';
import { orvaColors } from '../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../visual_kit/shop/orva_icon';
import { OrvaText, OrvaTextInput } from '../visual_kit/shop/orva_text';

/** One light page of the buyer's sign-in. */
export function BuyerAuthPage({
  title,
  brandLabel = 'ORVA Kelvo',
  back,
  backLabel,
  toolbar,
  children,
}: {
  title: string;
  brandLabel?: string;
  /**
   * Without it no arrow is drawn, and the title starts at the left edge of the column.
   */
  back?: () => void;
  /**
   * The arrow has no text, so this is its name for screen readers; pass it whenever back is given.
   */
  backLabel?: string;
  /**
   * Sits at the far end of the brand row, outside the scroll view, so it stays in reach while the
   * page scrolls.
   */
  toolbar?: ReactNode;
  children: ReactNode;
}) {
  // The brand row stays in place, while the title scrolls away with the content. With "handled", a
  // tap on a button inside works at once even if the keyboard is open; otherwise the first tap
  // would only close the keyboard. The column is at most 520 wide, which leaves 480 between its
  // paddings of 20.
  return (
    <View style={buyerAuthStyles.page}>
      <PageArea style={buyerAuthStyles.page}>
        <View style={buyerAuthStyles.brandRow}>
          <OrvaText role="heading" style={buyerAuthStyles.brand}>
            {brandLabel}
          </OrvaText>
          {toolbar}
        </View>
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={buyerAuthStyles.content}>
          <View style={buyerAuthStyles.headingRow}>
            {back && (
              <Pressable role="button" aria-label={backLabel} onPress={onFirstTap(back)} style={buyerAuthStyles.back}>
                <OrvaIcon name="arrow-left" />
              </Pressable>
            )}
            <OrvaText role="heading" style={buyerAuthStyles.title}>
              {title}
            </OrvaText>
          </View>
          {children}
        </ScrollView>
      </PageArea>
    </View>
  );
}

/** A labelled text field. Whether its text is hidden is up to the caller; the field only shows the switch. */
export function BuyerAuthField({
  label,
  prefix,
  show = false,
  onShow,
  showLabel,
  style,
  onFocus,
  onBlur,
  ...input
}: TextInputProps & {
  /**
   * Not taken out by name, so it travels with the remaining props to the text input, and a caller
   * can focus the field through it.
   */
  ref?: Ref<TextInput>;
  label: string;
  /**
   * Drawn in front of the input but no part of its value: onChangeText doesn't report it, so the
   * caller has to add it where the full text is needed.
   */
  prefix?: string;
  /**
   * Only sets the icon and the checked state of the switch, so it has no effect without onShow.
   */
  show?: boolean;
  onShow?: () => void;
  /**
   * The switch shows an icon alone, so this is its name for screen readers.
   */
  showLabel?: string;
}) {
  const [focused, setFocused] = useState(false);
  // The order of the props decides who wins. The accessible name and the two colours come before
  // the spread, so a caller can replace them: the registration page gives its phone field another
  // aria-label while the drawn label stays. The style and the focus handlers come after it,
  // because they combine the caller's with the field's own.
  return (
    <View style={buyerAuthStyles.field}>
      <OrvaText style={buyerAuthStyles.label}>{label}</OrvaText>
      <View style={[buyerAuthStyles.inputRow, focused && buyerAuthStyles.focused]}>
        {prefix && <OrvaText style={buyerAuthStyles.prefix}>{prefix}</OrvaText>}
        <OrvaTextInput
          aria-label={label}
          placeholderTextColor={orvaColors.muted}
          selectionColor={orvaColors.text}
          {...input}
          style={[buyerAuthStyles.input, style]}
          onFocus={(event) => {
            // The caller's handler is taken out of the spread and called from here. If it went
            // straight to the input, one of the two would replace the other, and either the border
            // or the caller would miss the focus.
            setFocused(true);
            onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            onBlur?.(event);
          }}
        />
        {onShow && (
          <Pressable
            role="switch"
            aria-label={showLabel}
            aria-checked={show}
            onPress={onFirstTap(onShow)}
            style={buyerAuthStyles.show}
          >
            <OrvaIcon name={show ? 'eye' : 'eye-off'} size={20} color={orvaColors.muted} />
          </Pressable>
        )}
      </View>
    </View>
  );
}

/**
 * A filled button or, with link, a plain line of text with the same behaviour. Its label doubles
 * as its accessible name, and the spinner is hidden from screen readers because aria-busy already
 * tells them.
 */
export function BuyerAuthButton({
  label,
  onPress,
  disabled = false,
  busy = false,
  link = false,
  style,
}: {
  label: string;
  /**
   * Called for each press with no guard against a double tap, so a slow action should set disabled
   * as soon as it starts.
   */
  onPress: () => void;
  /**
   * Blocks presses in both looks, but only the filled button turns pale; a disabled link keeps its
   * colours.
   */
  disabled?: boolean;
  /** Shows a spinner; the button still takes presses unless it is disabled too. */
  busy?: boolean;
  link?: boolean;
  /**
   * Applied last, so it overrides the button's own look, the pressed one included.
   */
  style?: StyleProp<ViewStyle>;
}) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      aria-busy={busy}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        buyerAuthStyles.button,
        link ? buyerAuthStyles.link : buyerAuthStyles.filled,
        !link && disabled && buyerAuthStyles.pale,
        pressed && buyerAuthStyles.pressed,
        style,
      ]}
    >
      {busy && <ActivityIndicator size="small" color={orvaColors.text} aria-hidden />}
      <OrvaText
        style={[
          link ? buyerAuthStyles.linkText : buyerAuthStyles.buttonText,
          !link && disabled && buyerAuthStyles.mutedText,
        ]}
      >
        {label}
      </OrvaText>
    </Pressable>
  );
}

/**
 * The value the caller stores and compares. The personal account goes with 'passenger', the work
 * account with 'driver'.
 */
export type BuyerAccountRole = 'passenger' | 'driver';

/** The choice between the personal and the work account. */
export function BuyerAuthAccountChoice({
  label,
  personal,
  work,
  value,
  onChange,
  disabled = false,
}: {
  /**
   * Drawn above the chips and also read out as the name of the whole group.
   */
  label: string;
  personal: string;
  work: string;
  value: BuyerAccountRole;
  /**
   * Also called when the chosen chip is tapped again, so the caller has to cope with getting the
   * role it already has.
   */
  onChange: (role: BuyerAccountRole) => void;
  disabled?: boolean;
}) {
  // Sets the order of the chips from left to right. The role is what gets compared and reported;
  // the text is only shown and read out.
  const chips: [BuyerAccountRole, string][] = [
    ['passenger', personal],
    ['driver', work],
  ];
  // A chip may be as low as 34, but hitSlop adds 5 above and below, which makes the area that
  // takes touches 44 high.
  return (
    <View style={buyerAuthStyles.choice}>
      <OrvaText style={buyerAuthStyles.label}>{label}</OrvaText>
      <View role="radiogroup" aria-label={label} style={buyerAuthStyles.chips}>
        {chips.map(([role, text]) => (
          <Pressable
            key={role}
            role="radio"
            aria-label={text}
            aria-checked={value === role}
            aria-disabled={disabled}
            disabled={disabled}
            hitSlop={5}
            onPress={() => onChange(role)}
            style={[buyerAuthStyles.chip, value === role && buyerAuthStyles.chosenChip]}
          >
            <OrvaText style={[buyerAuthStyles.chipText, value === role && buyerAuthStyles.chosenText]}>{text}</OrvaText>
          </Pressable>
        ))}
      </View>
    </View>
  );
}

/** The look of these pages, for what they draw themselves. */
export const buyerAuthStyles = StyleSheet.create({
  field: { gap: 8, marginBottom: 16 },
  label: { color: orvaColors.muted, fontSize: 13, lineHeight: 19 },
  hint: { color: orvaColors.muted, fontSize: 14, lineHeight: 20 },
  inputRow: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: 14,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: orvaColors.border,
    backgroundColor: orvaColors.surface,
  },
  focused: { borderColor: orvaColors.text },
  page: { flex: 1, backgroundColor: orvaColors.canvas },
  brandRow: {
    minHeight: 80,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    paddingHorizontal: 20,
    paddingTop: 20,
    paddingBottom: 16,
  },
  brand: { flexShrink: 1, fontSize: 28, lineHeight: 40, fontWeight: '700' },
  content: { width: '100%', maxWidth: 520, alignSelf: 'center', paddingHorizontal: 20, paddingBottom: 32 },
  headingRow: { minHeight: 32, flexDirection: 'row', alignItems: 'center', marginBottom: 18 },
  back: { width: 44, minHeight: 44, justifyContent: 'center' },
  title: { flex: 1, fontSize: 22, lineHeight: 31, fontWeight: '600' },
  prefix: { marginRight: 8, fontSize: 16, lineHeight: 23 },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 48,
    padding: 0,
    color: orvaColors.text,
    fontSize: 16,
    // The row shows the focus, not the browser's ring.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  show: { width: 44, minHeight: 48, marginRight: -10, alignItems: 'center', justifyContent: 'center' },
  button: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 8 },
  filled: { minHeight: 52, padding: 12, borderRadius: 12, backgroundColor: orvaColors.accent },
  pale: { backgroundColor: orvaColors.pale },
  pressed: { opacity: 0.78 },
  link: { minHeight: 44 },
  buttonText: { flexShrink: 1, fontSize: 16, lineHeight: 23, fontWeight: '600', textAlign: 'center' },
  linkText: { flexShrink: 1, fontSize: 14, lineHeight: 20, fontWeight: '600', textAlign: 'center' },
  mutedText: { color: orvaColors.muted },
  choice: { gap: 12, marginBottom: 14 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: {
    minHeight: 34,
    justifyContent: 'center',
    paddingHorizontal: 13,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: orvaColors.border,
    backgroundColor: orvaColors.surface,
  },
  chosenChip: { borderColor: orvaColors.text, backgroundColor: orvaColors.text },
  chipText: { fontSize: 13, lineHeight: 19, fontWeight: '500' },
  chosenText: { color: orvaColors.surface },
});
