/*
 * Holds the read-only blocks of a portion's page: instructions, a progress bar, a summary of the
 * preparation and the history. Most of them are built from one shared row with an icon, a title
 * and an optional note. None keeps state or reports anything back, so what they show follows from
 * their props. The summary is the one block that combines the saved portion with the unsaved
 * draft.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import type { OrvaIconName } from '../../../visual_kit/shop/icon_paths';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { businessDate } from '../../ui_kit/format/business_dates';
import { businessStyles } from '../../ui_kit/looks/business/business_styles';
import { portionText, preparationStepCopy, preparationSummaryCopy } from './portion_copy';
import { businessFulfillmentState } from './portion_display';
import type { FulfillmentHistoryEntry, SellerPortion } from './portion_records';
import { type PreparationDraft, packageLabels, preparationInput } from './preparation';

type InLanguage = { language: AppLanguage };

/**
 * An absent or empty note leaves out the second line of text. With isCard the row also takes the
 * card style, placed last so that it wins where the two styles overlap.
 */
function Row({ icon, title, note, isCard }: { icon: OrvaIconName; title: string; note?: string; isCard?: boolean }) {
  return (
    <View style={[styles.row, isCard && businessStyles.card]}>
      <OrvaIcon name={icon} size={24} />
      <View style={businessStyles.filling}>
        <OrvaText style={styles.title}>{title}</OrvaText>
        {note ? <OrvaText style={businessStyles.label}>{note}</OrvaText> : null}
      </View>
    </View>
  );
}

/**
 * The heading role lets screen readers announce the text as a heading and move between the blocks.
 */
const Heading = ({ text }: { text: string }) => (
  <OrvaText role="heading" style={[businessStyles.heading, styles.heading]}>
    {text}
  </OrvaText>
);

export function BusinessPortionInstructions({ language }: InLanguage) {
  return (
    <View>
      <Heading text={portionText(language, 'instructions')} />
      <Row icon="package" title={portionText(language, 'prepare')} />
      <Row icon="shield-check" title={portionText(language, 'handOver')} note={portionText(language, 'checkCode')} />
    </View>
  );
}

/**
 * The order here is the order on screen. The keys also select the captions, so they must be ones
 * that preparationStepCopy accepts.
 */
const STEPS = [
  ['products', orvaColors.success],
  ['check', orvaColors.accent],
  ['handover', orvaColors.border],
] as const;

/**
 * The bar is fixed: it takes no portion and shows the check step as the current one. It therefore
 * belongs only where the page is at that step.
 */
export function BusinessPreparationProgress({ language }: InLanguage) {
  return (
    <View style={styles.steps}>
      {STEPS.map(([step, backgroundColor]) => (
        <View key={step} style={businessStyles.filling}>
          <View style={[styles.bar, { backgroundColor }]} />
          <OrvaText style={[businessStyles.label, step === 'check' && styles.currentStep]}>
            {preparationStepCopy(language, step)}
          </OrvaText>
        </View>
      ))}
    </View>
  );
}

export function BusinessPreparationSummary({
  portion,
  draft,
  language,
}: InLanguage & { portion: SellerPortion; draft: PreparationDraft }) {
  // The key type is taken from preparationSummaryCopy itself, so a key that it doesn't know fails
  // to compile.
  const text = (key: Parameters<typeof preparationSummaryCopy>[1]) => preparationSummaryCopy(language, key);
  // Each line uses its draft if there is one, then the saved entry, then the suggestion. Labels
  // being typed therefore appear before they are saved. Lines without labels add nothing, and if
  // no line has any, the help text stands in.
  const labels = portion.lines.flatMap((line) => packageLabels(preparationInput(portion, draft, line)));
  return (
    <View>
      <Heading text={text('title')} />
      <Row isCard icon="shield-check" title={text('quality')} note={text('qualityHelp')} />
      <Row isCard icon="package" title={text('packaging')} note={labels.join(' · ') || text('packagingHelp')} />
    </View>
  );
}

/**
 * Entries appear in the order given, without sorting. An empty list renders nothing, not even a
 * heading, so the page has to supply its own.
 */
export function BusinessPortionHistory({
  items,
  language,
  t,
}: InLanguage & { items: readonly FulfillmentHistoryEntry[]; t: Translate }) {
  return items.map(({ revision, state, created_at }) => (
    <Row
      key={revision}
      icon="check"
      title={businessFulfillmentState(state, language, t)}
      note={businessDate(created_at, language)}
    />
  ));
}

const styles = StyleSheet.create({
  heading: { marginTop: 12, marginBottom: 2 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 8 },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '600' },
  steps: { flexDirection: 'row', gap: 8, marginVertical: 8 },
  bar: { height: 4, marginBottom: 6, borderRadius: 2 },
  currentStep: { fontWeight: '700', color: orvaColors.text },
});
