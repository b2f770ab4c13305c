import { StyleSheet } from 'react-native';
import { orvaColors, orvaMetrics } from './design_tokens';

const outlined = {
  borderWidth: 1,
  borderColor: orvaColors.border,
  borderRadius: 12,
  backgroundColor: orvaColors.surface,
};

/** The styles that the marketplace's pages share. */
export const kitStyles = StyleSheet.create({
  page: { flex: 1, backgroundColor: orvaColors.canvas },
  content: { paddingHorizontal: orvaMetrics.pageMargin, paddingTop: orvaMetrics.gap, paddingBottom: 24 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8, rowGap: 4 },
  title: { flexShrink: 1, fontSize: 24, lineHeight: 34, fontWeight: '700' },
  heading: { fontSize: 18, lineHeight: 26, fontWeight: '600' },
  card: { ...outlined, gap: 6, marginVertical: 6, padding: 14 },
  text: { flexShrink: 1, fontSize: 16, lineHeight: 23 },
  muted: { fontSize: 13, lineHeight: 19, color: orvaColors.muted },
  error: { fontSize: 14, lineHeight: 20, color: orvaColors.danger },
  notice: { marginVertical: 4, fontSize: 14, lineHeight: 20 },
  field: { gap: 4, marginVertical: 6 },
  input: {
    ...outlined,
    minHeight: orvaMetrics.field,
    paddingHorizontal: 14,
    paddingVertical: 8,
    color: orvaColors.text,
    fontSize: 16,
  },
  button: {
    ...outlined,
    maxWidth: '100%',
    minHeight: orvaMetrics.control,
    alignItems: 'center',
    justifyContent: 'center',
    marginVertical: 4,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderColor: orvaColors.accent,
    backgroundColor: orvaColors.accent,
  },
  secondary: outlined,
  buttonText: { fontSize: 16, lineHeight: 23, fontWeight: '600', textAlign: 'center' },
});
