import { StyleSheet } from 'react-native';
import { orvaTheme } from './theme';

/** The type of the passenger's pages and cards. */
export const orvaText = StyleSheet.create({
  /** Over a group of cards. */
  section: { color: orvaTheme.text, fontSize: 18, lineHeight: 24, fontWeight: '800' },
  /** A card's or a row's first line. */
  title: { color: orvaTheme.text, fontSize: 16, lineHeight: 21, fontWeight: '800' },
  body: { color: orvaTheme.text, fontSize: 14, lineHeight: 20 },
  detail: { color: orvaTheme.textSecondary, fontSize: 13, lineHeight: 18 },
  /** Over a field or a figure. */
  label: { color: orvaTheme.textSecondary, fontSize: 12, lineHeight: 16, fontWeight: '700' },
  accent: { color: orvaTheme.accent, fontSize: 14, lineHeight: 20, fontWeight: '800' },
});
