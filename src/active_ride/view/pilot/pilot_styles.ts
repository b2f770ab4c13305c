/*
 * Holds the look shared by the membership cards, their retry card and the funding notice, so a
 * change here shows in all of them.
 */
import { StyleSheet } from 'react-native';
import { orvaTheme } from '../../../visual_kit/theme';

export const pilotStyles = StyleSheet.create({
  card: { gap: 3, padding: 14, borderRadius: orvaTheme.radius.md, backgroundColor: '#E6F1FF' },
  title: { marginBottom: 2, color: '#0B2A55', fontSize: 16, lineHeight: 21, fontWeight: '800' },
  line: { color: '#1F3550', fontSize: 14, lineHeight: 19 },
  link: { color: '#0B57C2', fontSize: 15, lineHeight: 20, fontWeight: '800' },
  pressed: { opacity: 0.75 },
});
