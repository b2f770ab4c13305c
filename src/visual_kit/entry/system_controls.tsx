/*
 * Panel, title, text, button and help link for the sign-in and system screens, each in two looks.
 * Every component asks `kelvoProfile()` at render: with a profile it hands its props to the
 * counterpart in `buyer_kit`, without one it draws the dark look from the styles below. Callers
 * therefore use one set of props and needn't know which look is on. The components hold no state;
 * what is disabled or loading comes from the caller.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import type { ComponentProps, ReactNode } from 'react';
import {
  ActivityIndicator,
  Pressable,
  type StyleProp,
  StyleSheet,
  Text,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { kelvoProfile } from '../../core_api/edition_profile';
import { orvaTheme } from '../theme';
import { AUTH_GLOW, LARGEST_TEXT, ORVA_AUTH_COLORS } from './auth_colors';
import { Button, Copy, Panel, TextAction, Title } from './buyer_kit';

/**
 * Taken from the icon component's own props, so a name that the icon set lacks fails at type
 * checking.
 */
export type MaterialIconName = ComponentProps<typeof MaterialIcons>['name'];

export function OrvaSystemPanel({ style, children }: { style?: StyleProp<ViewStyle>; children: ReactNode }) {
  if (kelvoProfile()) return <Panel style={style}>{children}</Panel>;
  // The caller's style stands last in the array, so it wins over the panel's own values; the other
  // components here that take a `style` keep the same order.
  return <View style={[styles.panel, style]}>{children}</View>;
}

export function OrvaSystemTitle({ style, children }: { style?: StyleProp<TextStyle>; children: string }) {
  if (kelvoProfile()) return <Title style={style}>{children}</Title>;
  return (
    <Text role="heading" maxFontSizeMultiplier={LARGEST_TEXT} style={[styles.title, style]}>
      {children}
    </Text>
  );
}

export function OrvaSystemText({
  tone,
  style,
  children,
}: {
  /**
   * Also a key into `styles`: a new tone needs an entry of the same name there.
   */
  tone?: 'muted' | 'error';
  style?: StyleProp<TextStyle>;
  children: string;
}) {
  if (kelvoProfile()) {
    return (
      <Copy tone={tone} style={style}>
        {children}
      </Copy>
    );
  }
  // Just the error tone is a live region, so a screen reader on Android reads a failure when it
  // appears, after what it is saying, and leaves ordinary text alone.
  return (
    <Text
      accessibilityLiveRegion={tone === 'error' ? 'polite' : undefined}
      maxFontSizeMultiplier={LARGEST_TEXT}
      style={[styles.text, tone && styles[tone], style]}
    >
      {children}
    </Text>
  );
}

export function OrvaSystemButton({
  label,
  lead,
  icon,
  onPress,
  disabled = false,
  loading = false,
  variant = 'secondary',
  style,
  badgeStyle,
  labelStyle,
  iconSize = 17,
}: {
  label: string;
  /** A letter or two in the badge, where there is no icon. */
  lead?: string;
  icon?: MaterialIconName;
  onPress: () => void;
  disabled?: boolean;
  /** Shows the spinner in place of the icon; the button still takes presses unless it is disabled too. */
  loading?: boolean;
  /**
   * Picks the style of the same name for background and border; `primary` changes the badge and
   * the label's colour as well.
   */
  variant?: 'primary' | 'secondary' | 'danger';
  style?: StyleProp<ViewStyle>;
  badgeStyle?: StyleProp<ViewStyle>;
  labelStyle?: StyleProp<TextStyle>;
  iconSize?: number;
}) {
  // `lead`, `icon`, `iconSize`, `badgeStyle` and `labelStyle` aren't passed on, so they shape the
  // dark look alone.
  if (kelvoProfile()) return <Button {...{ label, onPress, disabled, loading, variant, style }} buyer />;
  const primary = variant === 'primary';
  // The badge shows one thing, in the order spinner, icon, lead. With `loading`, an icon and the
  // lead "AB" it shows the spinner, then the icon once loading ends; "AB" would need both to be
  // missing. With none of the three there is no badge, and the label takes the whole width.
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      aria-busy={loading}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        styles[variant],
        pressed && styles.pressed,
        disabled && styles.disabled,
        style,
      ]}
    >
      {(loading || icon || lead) && (
        <View style={[styles.badge, primary && styles.primaryBadge, badgeStyle]} aria-hidden>
          {loading ? (
            <ActivityIndicator size={iconSize} color={ORVA_AUTH_COLORS.white} />
          ) : icon ? (
            <MaterialIcons name={icon} size={iconSize} color={ORVA_AUTH_COLORS.white} />
          ) : (
            <Text maxFontSizeMultiplier={LARGEST_TEXT} style={styles.lead}>
              {lead}
            </Text>
          )}
        </View>
      )}
      <Text
        maxFontSizeMultiplier={LARGEST_TEXT}
        numberOfLines={2}
        adjustsFontSizeToFit
        style={[styles.label, primary && styles.primaryLabel, labelStyle]}
      >
        {label}
      </Text>
    </Pressable>
  );
}

/**
 * A link to help. The marketplace's look shows the label alone.
 * @public
 */
export function OrvaTextAction({
  label,
  children = label,
  onPress,
  disabled = false,
}: {
  label: string;
  /**
   * Falls back to `label`, which must stay before it in the destructuring, since a default can
   * read only names that are already bound.
   */
  children?: string;
  onPress: () => void;
  disabled?: boolean;
}) {
  if (kelvoProfile()) return <TextAction {...{ label, onPress, disabled }} buyer />;
  // A press dims the link without shrinking it, unlike the button, which also scales to 0.992.
  return (
    <Pressable
      role="button"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.link, pressed && styles.pressedLink, disabled && styles.disabled]}
    >
      <MaterialIcons name="help-outline" size={14} color={ORVA_AUTH_COLORS.emerald} aria-hidden />
      <Text maxFontSizeMultiplier={LARGEST_TEXT} style={styles.linkText}>
        {children}
      </Text>
    </Pressable>
  );
}

/**
 * `muted`, `error`, `primary`, `secondary` and `danger` are looked up by the value of a prop, so
 * renaming one means changing the prop's type too. `disabled` is applied after `pressed`, so its
 * opacity of 0.58 wins over 0.78.
 */
const styles = StyleSheet.create({
  panel: {
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: ORVA_AUTH_COLORS.panelBorder,
    backgroundColor: ORVA_AUTH_COLORS.panelStrong,
    ...AUTH_GLOW,
  },
  title: { color: ORVA_AUTH_COLORS.white, fontSize: 15, lineHeight: 19, fontWeight: '900' },
  text: { color: ORVA_AUTH_COLORS.silver, fontSize: 13, lineHeight: 18, fontWeight: '700' },
  muted: { color: ORVA_AUTH_COLORS.muted },
  error: { color: ORVA_AUTH_COLORS.danger },
  button: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 8,
    borderRadius: 10,
    borderWidth: 1,
    ...AUTH_GLOW,
  },
  primary: { backgroundColor: ORVA_AUTH_COLORS.emerald, borderColor: 'rgba(0, 207, 112, 0.82)' },
  secondary: { backgroundColor: 'rgba(3, 18, 15, 0.9)', borderColor: 'rgba(0, 207, 112, 0.78)' },
  danger: { backgroundColor: 'rgba(52, 9, 9, 0.9)', borderColor: 'rgba(249, 115, 115, 0.78)' },
  badge: {
    width: 26,
    height: 26,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 13,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: 'rgba(0, 207, 112, 0.78)',
  },
  primaryBadge: { borderColor: 'rgba(255, 255, 255, 0.3)', backgroundColor: '#0B6B34' },
  lead: { color: ORVA_AUTH_COLORS.white, fontSize: 10, fontWeight: '900' },
  label: {
    flex: 1,
    color: ORVA_AUTH_COLORS.white,
    fontSize: 14,
    lineHeight: 18,
    fontWeight: '800',
    textAlign: 'center',
  },
  // White can't be read on the bright green.
  primaryLabel: { color: orvaTheme.accentInk },
  link: {
    minHeight: 44,
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 8,
  },
  linkText: { flexShrink: 1, color: ORVA_AUTH_COLORS.silver, fontSize: 13, lineHeight: 18, fontWeight: '800' },
  pressed: { opacity: 0.78, transform: [{ scale: 0.992 }] },
  pressedLink: { opacity: 0.72 },
  disabled: { opacity: 0.58 },
});
