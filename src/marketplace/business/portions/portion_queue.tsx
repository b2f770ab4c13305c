/*
 * Shows a business its portions under three filters, each portion as a card that can be opened.
 * The filter and the chosen card live in one state value, which stays null until the list is known
 * or the user presses something. From it each render derives the shown cards, the chosen one and
 * the main button that opens it. With nothing to show, a notice takes the place of the button and
 * an automatic read is mounted with the refresh callback. Opening goes through one local function,
 * so a card and the main button have the same effect.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { businessDate } from '../../ui_kit/format/business_dates';
import { publicProductName } from '../../ui_kit/format/product_name';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { businessStyles } from '../../ui_kit/looks/business/business_styles';
import { BusinessPill, BusinessPrimaryAction } from '../../ui_kit/looks/business_page/business_actions';
import { recoveryText } from '../../ui_kit/recovery/recovery_copy';
import { queueCopy } from './portion_copy';
import { businessFulfillmentState, businessOrderReference, exactTotal, quantityText } from './portion_display';
import { TotalRow } from './portion_products';
import type { PortionRow } from './portion_records';

const FILTERS = ['new', 'working', 'history'] as const;
type Filter = (typeof FILTERS)[number];

/**
 * Sorts by exclusion: a missing state, or one not named here, lands in history. A new state that
 * still needs work must be added here, or its orders would leave the working list.
 */
function filterOf({ fulfillment_state: state }: PortionRow): Filter {
  if (state === 'AGREED_PENDING_FULFILLMENT') return 'new';
  return state === 'ACCEPTED' || state === 'PREPARING' || state === 'READY' ? 'working' : 'history';
}

/** An order that was just accepted isn't new any more, and would seem lost. */
const firstFilter = (items: readonly PortionRow[]): Filter =>
  FILTERS.find((filter) => filter !== 'history' && items.some((portion) => filterOf(portion) === filter)) ?? 'new';

type Props = {
  items: readonly PortionRow[];
  /** The list has been read. */
  known: boolean;
  language: AppLanguage;
  t: Translate;
  disabled: boolean;
  /**
   * May give nothing for a point; the card then leaves out the line with the point.
   */
  pointLabel: (pointId: PortionRow['trading_point_id']) => string | null | undefined;
  onOpen: (portionId: string) => void;
  onRefresh: () => unknown;
};

function QueueCard({
  portion,
  isChosen,
  language,
  t,
  disabled,
  pointLabel,
  onOpen,
}: Props & { portion: PortionRow; isChosen: boolean }) {
  // The lines serve three purposes below: names for the heading, money for the total and one
  // quantity text each.
  const { lines, created_at } = portion;
  const reference = businessOrderReference(portion);
  const point = pointLabel(portion.trading_point_id);
  // Lines without a public name are dropped here. If none is left, the card's heading falls back
  // to the point and then to a general label.
  const names = lines.map((line) => publicProductName(line, language)).filter(Boolean);
  // A line's own currency wins and the portion's fills in for a missing or empty one. Lines that
  // all lack a currency therefore still agree on one, which exactTotal needs.
  const shares = lines.map((line) => ({ amount: line.total, currency: line.currency_code || portion.currency_code }));
  const total = exactTotal(shares, language);
  return (
    <Pressable
      role="button"
      aria-label={[queueCopy(language, 'open'), reference].filter(Boolean).join(' ')}
      accessibilityState={{ selected: isChosen }}
      disabled={disabled}
      onPress={() => onOpen(portion.id)}
      style={[businessStyles.card, styles.card, isChosen && styles.chosen]}
    >
      <OrvaText style={businessStyles.status}>
        {businessFulfillmentState(portion.fulfillment_state, language, t)}
      </OrvaText>
      <OrvaText style={styles.order}>{[t('kelvo.order'), reference].filter(Boolean).join(' ')}</OrvaText>
      {point ? <OrvaText style={businessStyles.label}>{point}</OrvaText> : null}
      {created_at ? <OrvaText style={businessStyles.label}>{businessDate(created_at, language)}</OrvaText> : null}
      <OrvaText style={styles.names}>{names.join(', ') || point || t('kelvo.sellerPortion')}</OrvaText>
      {lines.map(({ id, quantity, unit }) => (
        <OrvaText key={id} style={businessStyles.label}>
          {quantityText(quantity, unit, language)}
        </OrvaText>
      ))}
      {total ? <TotalRow title={t('kelvo.goodsSubtotal')} total={total} /> : null}
    </Pressable>
  );
}

export function BusinessPortionQueue(props: Props) {
  const { items, known, language, t, disabled, onRefresh } = props;
  // Null means that no filter has been settled yet. A press on a filter before the list is known
  // also fills it, and the automatic choice is then skipped. Setting state during render is
  // allowed here because the check for null stops it from repeating.
  const [view, setView] = useState<{ filter: Filter; chosenId?: string } | null>(null);
  // Decided once: a list that changed by itself would move under the finger.
  if (!view && known) setView({ filter: firstFilter(items) });
  // Until the filter is settled, the view renders as new without storing that choice.
  const { filter, chosenId } = view ?? { filter: 'new' };
  const shown = items.filter((portion) => filterOf(portion) === filter);
  // The chosen id may be gone after a refresh, or may have moved to another filter. The first
  // shown card then takes over, and the result is undefined only when the filter has no cards.
  const chosen = shown.find(({ id }) => id === chosenId) ?? shown[0];
  // Counted over all items, so the number on the pill stays the same whichever filter is open.
  const newCount = items.filter((portion) => filterOf(portion) === 'new').length;
  // Goes into the intent string of the main action, which therefore changes with any id, revision
  // or state in the whole list, not only among the shown cards. The filter, the chosen id and the
  // disabled flag are added to it there.
  const listed = items.map(({ id, current_revision, fulfillment_state }) => [id, current_revision, fulfillment_state]);

  // Replaces the onOpen that the cards would otherwise get from the spread props; in QueueCard's
  // JSX it must stay after the spread. It marks the card as chosen first, then tells the page.
  function open(id: string): void {
    setView({ filter, chosenId: id });
    props.onOpen(id);
  }

  return (
    <View>
      <View role="radiogroup" style={businessStyles.menu}>
        {FILTERS.map((one) => (
          <BusinessPill key={one}>
            <Button
              title={queueCopy(language, one) + (one === 'new' && newCount > 0 ? ` · ${newCount}` : '')}
              checked={one === filter}
              onPress={() => setView({ filter: one })}
            />
          </BusinessPill>
        ))}
      </View>
      <OrvaText role="heading" style={[businessStyles.heading, styles.heading]}>
        {queueCopy(language, filter === 'history' ? 'history' : 'today')}
      </OrvaText>
      {shown.map((portion) => (
        <QueueCard key={portion.id} {...props} portion={portion} isChosen={portion === chosen} onOpen={open} />
      ))}
      {chosen ? (
        <BusinessPrimaryAction intent={JSON.stringify([listed, filter, chosen.id, disabled])}>
          <Button title={queueCopy(language, 'open')} disabled={disabled} onPress={() => open(chosen.id)} />
        </BusinessPrimaryAction>
      ) : (
        <View style={businessStyles.card}>
          <OrvaText style={businessStyles.notice}>
            {known ? t('kelvo.empty') : recoveryText(language, 'noDetails')}
          </OrvaText>
          <AutomaticRead onRead={onRefresh} blocked={disabled} />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  heading: { marginTop: 12, marginBottom: 4 },
  card: { gap: 2, backgroundColor: orvaColors.surface },
  chosen: { borderColor: orvaColors.text },
  order: { marginTop: 6, fontSize: 15, lineHeight: 21, fontWeight: '600' },
  names: { marginTop: 6, fontSize: 18, lineHeight: 25, fontWeight: '700' },
});
