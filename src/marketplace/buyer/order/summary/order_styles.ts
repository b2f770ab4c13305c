import { StyleSheet } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';

/** One type scale for the pages of an order. */
export const orderStyles = StyleSheet.create({
  page: { gap: 14, marginBottom: 8 },
  stack: { gap: 8 },
  title: { fontSize: 26, lineHeight: 33, fontWeight: '700' },
  heading: { fontSize: 16, lineHeight: 22, fontWeight: '700', flexShrink: 1 },
  body: { fontSize: 15, lineHeight: 22 },
  muted: { fontSize: 14, lineHeight: 20, color: orvaColors.muted },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  grow: { flex: 1 },
  card: {
    backgroundColor: orvaColors.surface,
    borderColor: orvaColors.border,
    borderWidth: 1,
    borderRadius: 16,
    padding: 14,
    gap: 6,
  },
  badge: {
    backgroundColor: orvaColors.soft,
    borderRadius: 10,
    paddingHorizontal: 10,
    paddingVertical: 4,
    fontSize: 13,
  },
  hidden: { display: 'none' },
});
