import { StyleSheet } from 'react-native';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';

/** The styles that the shopping pages share. */
export const shoppingStyles = StyleSheet.create({
  column: { gap: 10 },
  pills: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  touchRow: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8 },
  fill: { flex: 1, minWidth: 0 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 14 },
  tile: { width: '48%', flexGrow: 0 },
  wide: { width: '100%' },
  name: { fontSize: 15, lineHeight: 21, fontWeight: '600' },
  price: { flex: 1, minWidth: 84, fontSize: 14, lineHeight: 20, fontWeight: '700' },
  priceRow: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6, marginTop: 'auto' },
  add: {
    minWidth: 44,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: orvaColors.accent,
  },
  badge: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: orvaColors.pale,
  },
  listRow: {
    minHeight: 76,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderColor: orvaColors.border,
  },
  faded: { opacity: 0.45 },
});
