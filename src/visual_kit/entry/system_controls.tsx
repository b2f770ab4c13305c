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
import { ORVA_AUTH_COLORS } from './auth_colors';
import { Button, Copy, Panel, Title } from './buyer_kit';

export type MaterialIconName = ComponentProps<typeof MaterialIcons>['name'];

export function OrvaSystemPanel({ style, children }: { style?: StyleProp<ViewStyle>; children: ReactNode }) {
  if (kelvoProfile()) return <Panel style={style}>{children}</Panel>;
  return <View style={[styles.panel, style]}>{children}</View>;
}

export function OrvaSystemTitle({ children }: { children: string }) {
  if (kelvoProfile()) return <Title>{children}</Title>;
  return (
    <Text role="heading" style={styles.title}>
      {children}
    </Text>
  );
}

export function OrvaSystemText({
  tone,
  style,
  children,
}: {
  tone?: 'muted' | 'error';
  style?: StyleProp<TextStyle>;
  children: string;
}) {
  if (kelvoProfile()) return <Copy tone={tone}>{children}</Copy>;
  return (
    <Text aria-live={tone === 'error' ? 'polite' : undefined} style={[styles.text, tone && styles[tone], style]}>
      {children}
    </Text>
  );
}

export function OrvaSystemButton({
  label,
  icon,
  onPress,
  disabled = false,
  loading = false,
  variant = 'secondary',
}: {
  label: string;
  icon?: MaterialIconName;
  onPress: () => void;
  disabled?: boolean;
  /** Shows the spinner in place of the icon; the button still takes presses unless it is disabled too. */
  loading?: boolean;
  variant?: 'primary' | 'secondary' | 'danger';
}) {
  if (kelvoProfile()) return <Button {...{ label, onPress, disabled, loading, variant }} />;
  const ink = variant === 'primary' ? PRIMARY_INK : ORVA_AUTH_COLORS.white;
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
        disabled && !loading && styles.disabled,
      ]}
    >
      {loading ? (
        <ActivityIndicator size="small" color={ink} aria-hidden />
      ) : (
        icon && <MaterialIcons name={icon} size={20} color={ink} aria-hidden />
      )}
      <Text style={[styles.label, { color: ink }]}>{label}</Text>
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
  children?: string;
  onPress: () => void;
  disabled?: boolean;
}) {
  if (kelvoProfile()) return <Button {...{ label, onPress, disabled }} />;
  return (
    <Pressable
      role="button"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.link, pressed && styles.pressed, disabled && styles.disabled]}
    >
      <MaterialIcons name="help-outline" size={18} color={ORVA_AUTH_COLORS.emerald} aria-hidden />
      <Text style={[styles.text, styles.linkText]}>{children}</Text>
    </Pressable>
  );
}

const PRIMARY_INK = '#041008';
const glow = { boxShadow: '0px 0px 12px rgba(85, 232, 58, 0.14)' };

const styles = StyleSheet.create({
  panel: {
    gap: 12,
    padding: 16,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: 'rgba(0, 207, 112, 0.58)',
    backgroundColor: ORVA_AUTH_COLORS.panelStrong,
    ...glow,
  },
  title: { color: ORVA_AUTH_COLORS.white, fontSize: 20, lineHeight: 26, fontWeight: '800' },
  text: { color: ORVA_AUTH_COLORS.silver, fontSize: 15, lineHeight: 21, fontWeight: '500' },
  muted: { color: ORVA_AUTH_COLORS.muted },
  error: { color: ORVA_AUTH_COLORS.danger },
  button: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderRadius: 14,
    borderWidth: 1,
    ...glow,
  },
  primary: { backgroundColor: ORVA_AUTH_COLORS.emerald, borderColor: 'rgba(0, 207, 112, 0.82)' },
  secondary: { backgroundColor: 'rgba(3, 18, 15, 0.9)', borderColor: 'rgba(0, 207, 112, 0.78)' },
  danger: { backgroundColor: 'rgba(52, 9, 9, 0.9)', borderColor: 'rgba(249, 115, 115, 0.78)' },
  link: {
    minHeight: 44,
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 8,
  },
  linkText: { flexShrink: 1, fontWeight: '800' },
  pressed: { opacity: 0.78 },
  disabled: { opacity: 0.58 },
  label: { flexShrink: 1, fontSize: 16, lineHeight: 21, fontWeight: '800', textAlign: 'center' },
});
