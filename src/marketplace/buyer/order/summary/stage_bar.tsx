/*
 * Draws the stages of an order as a row of coloured lines with labels, exposed to screen readers
 * as a list. `stageSegments` supplies a label and a place for each segment, and the place selects
 * the line colour and spoken word from `PLACES` and the text style from `styles`. A new place
 * therefore needs an entry in both.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { WholeWord } from '../../../../visual_kit/shop/whole_word';
import { refineCopy } from '../../checkout/order_copy';
import type { FollowedOrder } from '../order_reads';
import { stageSegments, standing } from './order_standing';

/**
 * `spoken` is a copy key that `refineCopy` translates, not the text read aloud.
 */
const PLACES = {
  done: { spoken: 'done', bar: orvaColors.success },
  current: { spoken: 'current', bar: orvaColors.accent },
  upcoming: { spoken: 'upcoming', bar: orvaColors.border },
} as const;

type Props = {
  order: FollowedOrder;
  language: AppLanguage;
  /** The kinds of what waits for the buyer. */
  turns?: readonly string[];
};

/**
 * `standing` and `stageSegments` get the same `turns`, so the name of the list agrees with the
 * segment drawn as current. Labels double as React keys and must differ within one bar.
 */
export function StageBar({ order, language, turns = [] }: Props) {
  return (
    <View role="list" aria-label={standing(order, language, turns)} style={styles.bar}>
      {stageSegments(order, language, turns).map(({ label, place }) => (
        <View
          key={label}
          accessible
          role="listitem"
          aria-label={`${label} · ${refineCopy(language, PLACES[place].spoken)}`}
          style={styles.segment}
        >
          <View style={[styles.line, { backgroundColor: PLACES[place].bar }]} />
          {/* The longest word among several, "фурӯшанда", just fits so on a small phone. */}
          <WholeWord maxFontSizeMultiplier={1.15} style={[styles.label, styles[place]]}>
            {label}
          </WholeWord>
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
  done: { color: orvaColors.text },
  current: { color: orvaColors.text, fontWeight: '700' },
  upcoming: { color: orvaColors.muted },
});
