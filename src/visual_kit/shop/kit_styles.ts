import { StyleSheet } from 'react-native';
import { orvaColors } from './design_tokens';

/** The styles that the marketplace's pages share. */
export const s = StyleSheet.create({
  page: { flex: 1, backgroundColor: orvaColors.canvas },
  title: { fontSize: 26, lineHeight: 34, fontWeight: '700' },
  heading: { fontSize: 20, lineHeight: 27, fontWeight: '600' },
  card: {
    gap: 12,
    padding: 16,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: orvaColors.border,
    backgroundColor: orvaColors.surface,
  },
  text: { fontSize: 16, lineHeight: 23 },
  muted: { fontSize: 14, lineHeight: 20, color: orvaColors.muted },
  input: {
    minHeight: 50,
    paddingHorizontal: 14,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: orvaColors.border,
    backgroundColor: orvaColors.surface,
    color: orvaColors.text,
    fontSize: 16,
  },
  button: {
    minHeight: 52,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: orvaColors.accent,
    backgroundColor: orvaColors.accent,
  },
  secondary: { borderColor: orvaColors.border, backgroundColor: orvaColors.surface },
  buttonText: { fontSize: 16, lineHeight: 23, fontWeight: '600', textAlign: 'center' },
});
