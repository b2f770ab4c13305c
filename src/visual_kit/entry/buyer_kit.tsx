/*
 * Supplies a page frame, panel, texts, field and button in the shop kit's look. None of them holds
 * state: values, presses and the loading flag come in as props and go on to the control beneath.
 */
import type { ReactNode, Ref } from 'react';
import {
  ActivityIndicator,
  Pressable,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type TextInput,
  type TextInputProps,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { PageArea } from '../above_keyboard';
import { orvaColors } from '../shop/design_tokens';
import { kitStyles } from '../shop/kit_styles';
import { OrvaBrand } from '../shop/orva_brand';
import { OrvaText, OrvaTextInput } from '../shop/orva_text';

// The sign-in controls as the marketplace edition draws them. The kit's look wins over a caller's style.

const BRAND = 'ORVA Kelvo';

/**
 * With `buyer` set, a title equal to `BRAND` is dropped, since the brand already stands above it.
 * The comparison is exact, so any other wording keeps its heading.
 */
export function Scaffold({
  title = '',
  children,
  scroll = true,
  buyer = false,
}: {
  title?: string;
  children: ReactNode;
  scroll?: boolean;
  /** The buyer's app, whose brand stands above the title. */
  buyer?: boolean;
}) {
  const content = (
    <>
      {title !== '' && !(buyer && title === BRAND) && (
        <OrvaText role="heading" style={kitStyles.title}>
          {title}
        </OrvaText>
      )}
      {children}
    </>
  );
  // The brand sits outside the `ScrollView`, so it stays in place while title and children scroll.
  return (
    <PageArea style={kitStyles.page}>
      <View style={styles.fill}>
        {buyer && (
          <View style={styles.brand}>
            <OrvaBrand app="buyer" />
          </View>
        )}
        {scroll ? (
          <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.body}>
            {content}
          </ScrollView>
        ) : (
          <View style={styles.body}>{content}</View>
        )}
      </View>
    </PageArea>
  );
}

/**
 * A property that `kitStyles.card` sets can't be changed from outside; one that it leaves open
 * can, because the kit's entry comes later in the list.
 */
export function Panel({ style, children }: { style?: StyleProp<ViewStyle>; children: ReactNode }) {
  return <View style={[style, kitStyles.card]}>{children}</View>;
}

export function Title({ style, children }: { style?: StyleProp<TextStyle>; children: string }) {
  return (
    <OrvaText role="heading" style={[style, kitStyles.heading]}>
      {children}
    </OrvaText>
  );
}

export function Copy({
  tone,
  style,
  children,
}: {
  /**
   * 'muted' changes the look; 'error' is drawn like plain text and makes it a polite live region,
   * which Android's screen reader announces once it has finished speaking.
   */
  tone?: 'muted' | 'error';
  style?: StyleProp<TextStyle>;
  children: string;
}) {
  return (
    <OrvaText
      accessibilityLiveRegion={tone === 'error' ? 'polite' : undefined}
      style={[style, tone === 'muted' ? kitStyles.muted : kitStyles.text]}
    >
      {children}
    </OrvaText>
  );
}

export function Input({
  lockedPrefix,
  lead,
  icon: _,
  style,
  ...input
}: TextInputProps & {
  ref?: Ref<TextInput>;
  /** Shown before the text, no part of it. */
  lockedPrefix?: string;
  lead?: string;
  /** The passenger's look shows it; this one has none. */
  icon?: string;
}) {
  // `lockedPrefix` takes precedence over `lead` when both are given. It is drawn beside the field,
  // so the field's value and its change events don't contain it.
  const leading = lockedPrefix ?? lead;
  // The caller's props are spread after the defaults and can replace the label and the colours,
  // but not the merged `style` that follows them.
  return (
    <View style={styles.inputRow}>
      {leading && <OrvaText style={kitStyles.text}>{leading}</OrvaText>}
      <OrvaTextInput
        aria-label={input.placeholder}
        placeholderTextColor={orvaColors.muted}
        selectionColor={orvaColors.text}
        {...input}
        style={[style, kitStyles.input, styles.fill]}
      />
    </View>
  );
}

export function Button({
  label,
  onPress,
  disabled = false,
  loading = false,
  variant = 'secondary',
  style,
  buyer = false,
}: {
  label: string;
  onPress: () => void;
  disabled?: boolean;
  /** Shows a spinner; the button still takes presses unless it is disabled too. */
  loading?: boolean;
  variant?: 'primary' | 'secondary' | 'danger';
  style?: StyleProp<ViewStyle>;
  buyer?: boolean;
}) {
  // 'secondary' and 'danger' share one look, as this is the one distinction drawn between
  // variants. It also picks the spinner's colour: the surface colour on a primary button outside
  // the buyer's app, the text colour otherwise.
  const primary = variant === 'primary';
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      aria-busy={loading}
      disabled={disabled}
      onPress={onPress}
      style={[style, kitStyles.button, styles.button, !primary && kitStyles.secondary, disabled && styles.disabled]}
    >
      {loading && (
        <ActivityIndicator size="small" color={primary && !buyer ? orvaColors.surface : orvaColors.text} aria-hidden />
      )}
      <OrvaText style={kitStyles.buttonText}>{label}</OrvaText>
    </Pressable>
  );
}

/**
 * The same component under a second name, so here a text action is a full button, 'secondary'
 * unless told otherwise.
 */
export const TextAction = Button;

const styles = StyleSheet.create({
  fill: { flex: 1, minWidth: 0 },
  brand: { marginHorizontal: 16, marginTop: 8 },
  body: { flexGrow: 1, gap: 12, width: '100%', maxWidth: 520, alignSelf: 'center', padding: 20 },
  inputRow: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  button: { flexDirection: 'row', gap: 8 },
  disabled: { opacity: 0.4 },
});
