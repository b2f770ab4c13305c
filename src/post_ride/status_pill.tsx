import { StyleSheet, Text, View } from 'react-native';
import { orvaText } from '../visual_kit/text_styles';
import type { StatusTone } from './ride_words';

const TONES: Record<StatusTone, [ink: string, fill: string]> = {
  green: ['#55E83A', 'rgba(85,232,58,0.12)'],
  red: ['#FCA5A5', 'rgba(239,68,68,0.12)'],
  blue: ['#60A5FA', 'rgba(96,165,250,0.12)'],
  yellow: ['#F7C948', 'rgba(247,201,72,0.12)'],
  grey: ['#91A0B2', 'rgba(156,163,175,0.12)'],
};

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
