/*
 * Holds the shared measures and colours of the checkout, with the colours taken from the buyer
 * palette so that a change there reaches these styles too.
 */
import { StyleSheet } from 'react-native';
import { buyerColors } from '../../../visual_kit/shop/looks';

const { text, surface, border, muted, pale } = buyerColors;

/**
 * The pill is at least 34 high, and the `hitSlop` of 5 on each side in `CheckoutPill` brings its
 * touch area to 44, the minimum that `link` and `touch` have by themselves. Lowering one calls for
 * raising the other. `fill` gives text the width left beside a fixed icon, so that long
 * translations wrap.
 */
export const cp = StyleSheet.create({
  page: { gap: 20 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  pill: {
    minHeight: 34,
    maxWidth: '100%',
    justifyContent: 'center',
    paddingHorizontal: 13,
    paddingVertical: 6,
    borderRadius: 24,
    borderWidth: 1,
    borderColor: border,
    backgroundColor: surface,
  },
  pillText: { fontSize: 13, lineHeight: 19, color: text },
  heading: { fontSize: 16, lineHeight: 23, fontWeight: '600', color: text },
  muted: { fontSize: 13, lineHeight: 20, color: muted },
  body: { fontSize: 14, lineHeight: 21, color: text },
  action: {
    minHeight: 90,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    paddingVertical: 14,
    borderBottomWidth: 1,
    borderBottomColor: border,
  },
  icon: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: pale,
  },
  notice: { flexDirection: 'row', gap: 12, padding: 16, borderRadius: 12, backgroundColor: pale },
  consent: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 12 },
  checkbox: {
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 6,
    borderWidth: 1,
    borderColor: muted,
    backgroundColor: surface,
  },
  link: { minHeight: 44, justifyContent: 'center' },
  summary: { gap: 10, marginTop: 8 },
  fill: { flex: 1 },
  dimmed: { opacity: 0.4 },
  touch: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
