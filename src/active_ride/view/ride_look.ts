import { StyleSheet, type ViewStyle } from 'react-native';
import { orvaTheme, rideColors } from '../../visual_kit/theme';

/**
 * A place over the map whose empty parts let touches through. Android draws by elevation; a view without a fill casts
 * no shadow for it.
 */
export const layer = (zIndex: number) =>
  ({ position: 'absolute', zIndex, elevation: zIndex, pointerEvents: 'box-none' }) satisfies ViewStyle;

export const rideLook = StyleSheet.create({
  /** Floats over the map. */
  card: {
    padding: 14,
    gap: 4,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
    borderColor: orvaTheme.borderStrong,
    backgroundColor: rideColors.surface,
    ...orvaTheme.shadow.card,
  },
  /** Lies in the sheet. */
  panel: {
    padding: 12,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: '#121D2E',
  },
  title: { color: orvaTheme.text, fontSize: 16, lineHeight: 21, fontWeight: '800' },
  body: { color: orvaTheme.textSoft, fontSize: 14, lineHeight: 19 },
  accent: { color: orvaTheme.accentStrong, fontSize: 14, lineHeight: 19, fontWeight: '700' },
  caption: {
    color: orvaTheme.textSecondary,
    fontSize: 12,
    lineHeight: 16,
    fontWeight: '800',
    textTransform: 'uppercase',
  },
  field: {
    minWidth: 0,
    minHeight: 44,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: rideColors.edge,
    color: orvaTheme.text,
    fontSize: 16,
  },
  row: { flexDirection: 'row', gap: 8 },
  /** For buttons in very large text, which don't fit side by side. */
  wrappingRow: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  share: { flex: 1 },
});
