import { StyleSheet } from 'react-native';
import { orvaTheme } from '../visual_kit/theme';

/** What the cards about rides and their money have in common. */
export const paper = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  grow: { flex: 1 },
  box: { gap: 4, padding: 12, borderRadius: orvaTheme.radius.sm, backgroundColor: orvaTheme.surfaceSoft },
  kicker: { color: orvaTheme.accent, fontSize: 12, lineHeight: 16, fontWeight: '800' },
  heading: { color: orvaTheme.text, fontSize: 24, lineHeight: 30, fontWeight: '900' },
  amount: { color: orvaTheme.text, fontSize: 30, lineHeight: 36, fontWeight: '900' },
  warning: { color: orvaTheme.warning, fontSize: 13, lineHeight: 18, fontWeight: '700' },
  failure: { color: orvaTheme.danger, fontSize: 13, lineHeight: 18, fontWeight: '700' },
  centred: { textAlign: 'center' },
  pressed: { opacity: 0.75 },
});
