/*
 * Draws a ride status as a small coloured pill, with the tone choosing a matching pair of text and
 * background colours.
 */
import { StyleSheet, Text, View } from 'react-native';
import { orvaText } from '../visual_kit/text_styles';
import { orvaTheme } from '../visual_kit/theme';
import type { StatusTone } from './ride_words';

/**
 * Text colour first, background second. The Record type makes the compiler demand a pair for each
 * tone.
 */
const TONES: Record<StatusTone, [ink: string, fill: string]> = {
  green: [orvaTheme.success, orvaTheme.accentSoft],
  red: [orvaTheme.dangerText, 'rgba(239,68,68,0.12)'],
  blue: ['#60A5FA', 'rgba(96,165,250,0.12)'],
  yellow: [orvaTheme.warning, 'rgba(247,201,72,0.12)'],
  grey: [orvaTheme.textSecondary, 'rgba(156,163,175,0.12)'],
};

/**
 * Capitalising is a matter of style, so the label text itself stays unchanged.
 */
export function StatusPill({ label, tone, capitalised }: { label: string; tone: StatusTone; capitalised?: boolean }) {
  const [color, backgroundColor] = TONES[tone];
  return (
    <View style={[styles.pill, { backgroundColor }]}>
      <Text style={[orvaText.label, { color }, capitalised && styles.capitalised]}>{label}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  pill: { alignSelf: 'flex-start', flexShrink: 1, paddingHorizontal: 10, paddingVertical: 5, borderRadius: 13 },
  capitalised: { textTransform: 'capitalize' },
});
