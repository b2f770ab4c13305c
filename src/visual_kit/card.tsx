/*
 * Puts its children in a bordered box with the theme's surface and shadow. Styles merge from left
 * to right: `accent` replaces just the border and background colours, and the caller's `style` can
 * override both layers.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { orvaTheme } from './theme';

export function OrvaCard({
  children,
  style,
  accent = false,
}: {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  accent?: boolean;
}) {
  return <View style={[styles.card, accent && styles.accent, style]}>{children}</View>;
}

const styles = StyleSheet.create({
  card: {
    backgroundColor: orvaTheme.surface,
    borderRadius: orvaTheme.radius.lg,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    ...orvaTheme.shadow.card,
  },
  accent: { borderColor: orvaTheme.borderStrong, backgroundColor: 'rgba(7, 35, 33, 0.94)' },
});
