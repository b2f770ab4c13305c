/*
 * Holds the colours and styles that the banner's card, its turn details and its metrics have in
 * common.
 */
import { StyleSheet } from 'react-native';

/**
 * Also colours the maneuver icons and the glyph of the voice button.
 */
export const BANNER_INK = '#FFFFFF';
/**
 * The wait timers use it too, as they are separate boxes beneath the card.
 */
export const BANNER_CARD = '#111214';

/** What the parts of the banner share. */
export const navigationBannerPresentation = StyleSheet.create({
  banner: {
    backgroundColor: BANNER_CARD,
    borderRadius: 18,
    paddingHorizontal: 12,
    paddingVertical: 10,
    gap: 8,
    boxShadow: '0px 6px 16px rgba(0, 0, 0, 0.3)',
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  maneuver: { width: 68, minHeight: 70, alignItems: 'center', justifyContent: 'center', gap: 2 },
  textColumn: { flex: 1, minWidth: 0, gap: 3 },
  distance: { color: BANNER_INK, fontSize: 16, fontWeight: '900', textAlign: 'center', alignSelf: 'stretch' },
  primary: { color: BANNER_INK, fontSize: 23, fontWeight: '700' },
  secondary: { color: 'rgba(255, 255, 255, 0.72)', fontSize: 14, fontWeight: '700' },
  strip: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: 'rgba(255, 255, 255, 0.2)', paddingTop: 8 },
});
