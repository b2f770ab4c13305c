import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { FittingText } from '../../../../platform/fitting_text';
import { orvaColors as colors, orvaFont } from '../../../../visual_kit/shop/design_tokens';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { refineCopy } from '../../checkout/order_copy';
import type { FollowedOrder } from '../order_reads';
import { badge, stageSegments } from './order_standing';

const PLACES = {
  done: { spoken: 8, bar: colors.success },
  current: { spoken: 9, bar: colors.accent },
  upcoming: { spoken: 10, bar: colors.border },
} as const;

const faceOf = (place: keyof typeof PLACES) =>
  ({ fontFamily: orvaFont(place === 'current' ? 700 : 400), fontWeight: 'normal' }) as const;

export function StageBar({ order, language }: { order: FollowedOrder; language: AppLanguage }) {
  return (
    <View role="list" aria-label={badge(order, language)} style={styles.bar}>
      {stageSegments(order, language).map(({ label, place }) => (
        <View
          key={label}
          accessible
          role="listitem"
          aria-label={`${label} · ${refineCopy(language, PLACES[place].spoken)}`}
          style={styles.segment}
        >
          <View style={[styles.line, { backgroundColor: PLACES[place].bar }]} />
          {label.includes(' ') ? (
            <OrvaText style={[styles.label, styles[place]]}>{label}</OrvaText>
          ) : (
            // A quarter of a small phone is narrower than some words, which would break anywhere.
            <FittingText smallest={0.6} style={[styles.label, styles[place], faceOf(place)]}>
              {label}
            </FittingText>
          )}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', gap: 4 },
  segment: { flex: 1, gap: 6 },
  line: { height: 5, borderRadius: 3 },
  label: { fontSize: 11, lineHeight: 15 },
  done: { color: colors.text },
  current: { color: colors.text, fontWeight: '700' },
  upcoming: { color: colors.muted },
});
