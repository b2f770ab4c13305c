import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { OrvaCard } from './card';
import { orvaText } from './text_styles';
import { orvaTheme } from './theme';

const toneColors = {
  plain: orvaTheme.textSecondary,
  success: orvaTheme.success,
  warning: orvaTheme.warning,
  danger: orvaTheme.danger,
  info: orvaTheme.info,
} as const;

export type OrvaTone = keyof typeof toneColors;

/** A card with room around and between its lines. */
export function OrvaPanel({
  children,
  accent,
  style,
}: {
  children: ReactNode;
  accent?: boolean;
  style?: StyleProp<ViewStyle>;
}) {
  return (
    <OrvaCard accent={accent} style={[styles.panel, style]}>
      {children}
    </OrvaCard>
  );
}

/** A sign or two letters in a small box, for the eye only. */
export function OrvaGlyph({ glyph, tone = 'success' }: { glyph: string; tone?: OrvaTone }) {
  return (
    <View aria-hidden style={[styles.glyph, { backgroundColor: `${toneColors[tone]}1F` }]}>
      <Text allowFontScaling={false} style={[styles.glyphText, { color: toneColors[tone] }]}>
        {glyph}
      </Text>
    </View>
  );
}

/** A row that leads somewhere. A tone colours its title and edge; children are further lines under the subtitle. */
export function OrvaRow({
  glyph,
  title,
  subtitle,
  tone = 'plain',
  emphasised = false,
  disabled = false,
  onPress,
  children,
}: {
  glyph: string;
  title: string;
  subtitle: string;
  tone?: OrvaTone;
  /** Something new waits behind the row. */
  emphasised?: boolean;
  disabled?: boolean;
  onPress: () => void;
  children?: ReactNode;
}) {
  const color = tone === 'plain' ? null : toneColors[tone];
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={() => onPress()}
      style={({ pressed }) => [
        styles.row,
        color && { borderColor: `${color}66` },
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      <OrvaGlyph glyph={glyph} tone={tone === 'plain' ? 'success' : tone} />
      <View style={styles.texts}>
        <Text style={[orvaText.title, color && { color }, emphasised && styles.emphasised]}>{title}</Text>
        <Text style={[orvaText.detail, emphasised && styles.emphasised]}>{subtitle}</Text>
        {children}
      </View>
      <Text aria-hidden allowFontScaling={false} style={styles.chevron}>
        ›
      </Text>
    </Pressable>
  );
}

/** A label and its value side by side; the value can be copied. */
export function OrvaValueRow({ label, value }: { label: string; value: string }) {
  return (
    <View style={styles.valueRow}>
      <Text style={[orvaText.detail, styles.label]}>{label}</Text>
      <Text selectable style={[orvaText.body, styles.value]}>
        {value}
      </Text>
    </View>
  );
}

export function OrvaBadge({ text, tone = 'plain' }: { text: string; tone?: OrvaTone }) {
  return (
    <View style={[styles.badge, { backgroundColor: `${toneColors[tone]}1F` }]}>
      <Text style={[orvaText.label, { color: toneColors[tone] }]}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { padding: 16, gap: 8 },
  glyph: { width: 42, height: 42, alignItems: 'center', justifyContent: 'center', borderRadius: orvaTheme.radius.sm },
  glyphText: { fontSize: 18, fontWeight: '800' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: orvaTheme.radius.lg,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surface,
  },
  pressed: { backgroundColor: orvaTheme.surfacePressed },
  disabled: { opacity: 0.55 },
  texts: { flex: 1, gap: 2 },
  emphasised: { color: orvaTheme.accentStrong, fontWeight: '800' },
  chevron: { color: orvaTheme.textSecondary, fontSize: 24 },
  valueRow: { flexDirection: 'row', alignItems: 'baseline', gap: 12 },
  label: { flex: 1 },
  value: { maxWidth: '62%', fontWeight: '700', textAlign: 'right' },
  badge: {
    alignSelf: 'flex-start',
    flexShrink: 1,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: orvaTheme.radius.sm,
  },
});
