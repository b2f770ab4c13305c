/*
 * Holds the measures, shared fragments and two style sheets of the work look. Plain objects carry
 * the repeated layouts, and the sheets spread them into their entries, so a change to a fragment
 * reaches the entries that spread it. Within an entry the later key wins, which is why the spreads
 * stand first and the entry's own values after them.
 */
import { StyleSheet } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';

export const workTokens = {
  radius: 16,
  fieldRadius: 12,
  spacing: 12,
  touch: 48,
  heading: 22,
  body: 15,
  small: 13,
} as const;

/**
 * Paints both the border and the fill of an accented panel, so the outline merges with the fill.
 */
export const HIGHLIGHT = '#FFF3BD';

/**
 * `as const` keeps 'row' and 'center' as literal types; widened to `string`, they would not fit
 * the style types of `StyleSheet.create`.
 */
const row = { flexDirection: 'row', alignItems: 'center' } as const;
const centred = { alignItems: 'center', justifyContent: 'center' } as const;
/**
 * Needs no `as const`, as its values are numbers and colours, which the style types take as they
 * are. It sets no direction or outer margin: `roleCard` spreads `row` for the first and adds its
 * own `marginBottom`.
 */
const panel = {
  borderWidth: 1,
  borderColor: orvaColors.border,
  borderRadius: 12,
  padding: 16,
  backgroundColor: orvaColors.surface,
};
/**
 * A minimum, not a fixed size: a disclosure's button starts at 48 by 48 and can grow with its
 * title.
 */
const target = { minWidth: workTokens.touch, minHeight: workTokens.touch };

/** The styles of the work look's components. */
export const workStyles = StyleSheet.create({
  header: { ...row, gap: 8, padding: 20, backgroundColor: orvaColors.canvas },
  pageTitle: { marginTop: 2, fontSize: 14, color: orvaColors.muted },
  iconButton: { ...target, ...centred },
  roleCard: { ...row, ...panel, minHeight: 96, gap: 12, marginBottom: 10 },
  roleIcon: { ...centred, width: 48, height: 48, borderRadius: 14, backgroundColor: orvaColors.soft },
  roleTitle: { marginBottom: 4, fontSize: 19, fontWeight: '700' },
  secondary: { flexShrink: 1, fontSize: 14, lineHeight: 20, color: orvaColors.muted },
  section: { marginVertical: 8 },
  sectionTitle: { marginBottom: 8, fontSize: 17, fontWeight: '700' },
  bottomNav: {
    minHeight: 74,
    flexDirection: 'row',
    flexShrink: 0,
    gap: 4,
    padding: 8,
    borderTopWidth: 1,
    borderColor: orvaColors.border,
    backgroundColor: orvaColors.surface,
  },
  navButton: { ...centred, flex: 1, minWidth: 48, minHeight: 56, gap: 3, borderRadius: 12 },
  navText: { fontSize: 12, lineHeight: 16, textAlign: 'center' },
  disclosure: { marginVertical: 4 },
  disclosureButton: { ...target, ...row, gap: 8 },
  metric: { flex: 1, minWidth: 110 },
  metricValue: { marginTop: 4, fontSize: 18, fontWeight: '700' },
  progress: { marginBottom: 10, padding: 12, borderRadius: 14, backgroundColor: orvaColors.soft },
  filling: { flex: 1, minWidth: 0 },
});

/** The styles of a work page. */
export const workPageStyles = StyleSheet.create({
  header: {
    minHeight: 94,
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 12,
    paddingHorizontal: 20,
    paddingTop: 16,
    paddingBottom: 20,
    backgroundColor: orvaColors.canvas,
  },
  back: { minWidth: 24, minHeight: 44, justifyContent: 'center' },
  title: { fontSize: 24, lineHeight: 34, fontWeight: '700' },
  subtitle: { marginTop: 4, fontSize: 13, lineHeight: 18, color: orvaColors.muted },
  primary: { paddingHorizontal: 20, paddingTop: 8, paddingBottom: 16, backgroundColor: orvaColors.canvas },
  row: { ...row, minHeight: 88, gap: 12, paddingVertical: 16, borderBottomWidth: 1, borderColor: orvaColors.border },
  rowIcon: { ...centred, width: 40, height: 40, borderRadius: 12, backgroundColor: '#EFF1EB' },
  rowTitle: { fontSize: 16, lineHeight: 23, fontWeight: '600' },
  detail: { flexShrink: 1, fontSize: 13, lineHeight: 19, color: orvaColors.muted },
  panel: { ...panel, marginVertical: 8 },
  accent: { borderColor: HIGHLIGHT, backgroundColor: HIGHLIGHT },
  section: { marginTop: 24, marginBottom: 8, fontSize: 18, lineHeight: 26, fontWeight: '700' },
  value: { ...row, justifyContent: 'space-between', gap: 12, paddingVertical: 6 },
});
