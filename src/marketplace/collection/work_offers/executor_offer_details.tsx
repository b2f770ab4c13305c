/*
 * Lays out the terms of a work offer for the person who would carry it out. The exported component
 * turns the offer into one bundle of terms and text helpers and hands it to the sections on
 * earnings, route, size and payment for the goods, in that order. The executor `ZEMRA` gets a
 * shopper's wording and rows; any other value, even a missing one, is treated as a courier.
 * Nothing here reads data or keeps state, and the sections put a text in place of many facts that
 * are absent.
 */
import { Fragment } from 'react';
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { executorOfferText } from '../../ui_kit/copy/executor_offer_text';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { workLabel } from '../../ui_kit/copy/work/work_labels';
import { dotted } from '../../ui_kit/format/dotted';
import { amount } from '../../ui_kit/format/reads';
import type { ExecutorOfferDetail } from './work_offer';

/**
 * Each field may be absent, because an offer without details is rendered as an empty object.
 */
type Terms = Partial<ExecutorOfferDetail>;
/**
 * Taken from the text function's own signature, so a key it doesn't accept fails to compile.
 */
type TextKey = Parameters<typeof executorOfferText>[1];
type Words = { text: (key: TextKey) => string; fact: (value: unknown) => string; t: Translate };
type Section = Words & { terms: Terms };
/**
 * The part that whole portions and single lines have in common, so one function can word both.
 */
type Payment = { state?: string | null; payment_action?: string | null };

/**
 * The order of the checks matters. A reported state outranks the payment action, and the action
 * outranks `NOT_PAID`: an unpaid portion with a separate settlement reads as `zemraHandoff`, not
 * `notPaid`. An unfamiliar state ends as `paymentCheck`, so it isn't presented as paid or unpaid.
 */
function paymentKey({ state, payment_action }: Payment): TextKey {
  if (state === 'SELLER_CONFIRMED_RECEIVED') return 'paid';
  if (state === 'BUYER_REPORTED_SENT') return 'sent';
  if (state === 'PROBLEM_REPORTED') return 'problem';
  if (payment_action === 'ZEMRA_HANDOFF_SEPARATE_SETTLEMENT') return 'zemraHandoff';
  return state === 'NOT_PAID' ? 'notPaid' : 'paymentCheck';
}

const placeName = (place: { venue_name?: string | null; point_label?: string | null }) =>
  dotted(place.venue_name, place.point_label);

/**
 * Drops empty entries before joining, so `['A', null, 'B']` becomes two lines, and a list with
 * nothing left renders no element at all.
 */
function Lines({ texts }: { texts: readonly (string | null | undefined)[] }) {
  const shown = texts.filter(Boolean).join('\n');
  return shown ? <OrvaText style={kitStyles.text}>{shown}</OrvaText> : null;
}

/**
 * Only an explicit false in `financial_consent_ready` shows the blocked notice; a missing flag
 * gives the ordinary gross one. The delivery amount is left out for a shopper, who sees the
 * conditions instead.
 */
function Earnings({ terms, text }: Section) {
  const isShopper = terms.executor === 'ZEMRA';
  const heading = text(isShopper ? 'zemra' : 'courier');
  const money = (value: unknown) => amount(value, terms.currency);
  // The loose comparison catches null and undefined but lets 0 through, so zero earnings appear as
  // an amount and not as unknown.
  const earnings = terms.earnings == null ? text('unknown') : money(terms.earnings);
  return (
    <>
      <View accessible role="group" aria-label={`${heading}: ${earnings}`}>
        <OrvaText style={kitStyles.heading}>{heading}</OrvaText>
        <OrvaText style={styles.earnings}>{earnings}</OrvaText>
      </View>
      <Notice text={text(terms.financial_consent_ready === false ? 'earningsBlocked' : 'gross')} />
      {terms.earnings_kind === 'GUARANTEED_MINIMUM' && <Notice text={text('minimum')} />}
      <OrvaText role="heading" style={kitStyles.heading}>
        {text(isShopper ? 'collect' : 'pickup')}
      </OrvaText>
      <Value literal title={text('collection')} value={money(terms.collection)} />
      {!isShopper && <Value literal title={text('delivery')} value={money(terms.delivery)} />}
      {terms.conditional_extra != null && (
        <Value literal title={text('extra')} value={money(terms.conditional_extra)} />
      )}
      {isShopper && <Notice text={text('conditions')} />}
      {Boolean(terms.variable_part) && <Notice text={text('variable')} />}
    </>
  );
}

function Route({ terms, text, fact, t }: Section) {
  // Goes from the venue to its points and pickup places, and ends with the handover point. That
  // last line is present even when both its label and address are empty, and then says unknown.
  const places = [
    terms.venue_name,
    ...(terms.point_labels ?? []),
    ...(terms.pickup_locations ?? []).map((place) => fact(placeName(place))),
    `${text('pickupPoint')}: ${fact(terms.pickup_label || terms.handoff_address)}`,
  ];
  // The exact address needs the `ASSIGNED` scope as well as a value. In any other scope this is
  // falsy, the line below drops out, and the courier sees just the delivery area.
  const address = terms.detail_scope === 'ASSIGNED' && terms.delivery_address;
  return (
    <>
      <Lines texts={places} />
      {terms.executor === 'ZEMRA' ? (
        <Value title={t('kelvo.stops')} value={fact(terms.seller_count)} />
      ) : (
        <>
          <Value literal title={text('deliveryArea')} value={fact(terms.delivery_area)} />
          <Notice text={text('privateAfterAccept')} />
          <Lines texts={[address ? `${t('kelvo.address')}: ${address}` : null]} />
          <Value title={t('kelvo.stops')} value={fact(terms.stops)} />
          <Value title={t('kelvo.courierUI.venueCount')} value={fact(terms.venue_count)} />
        </>
      )}
    </>
  );
}

function Size({ terms, text, fact, t, language }: Section & { language: AppLanguage }) {
  // The titles double as React keys, so two rows must not share one. An empty list of requirements
  // joins to an empty string, which `fact` shows as unknown, just like a missing list.
  const sizes: [string, unknown][] = [
    [text('lineCount'), terms.line_count],
    [t('kelvo.packages'), terms.package_count],
    [t('kelvo.weight'), terms.weight_kg],
    [t('kelvo.volume'), terms.volume],
    [t('kelvo.distance'), terms.distance_km],
    [t('kelvo.duration'), terms.duration_min],
    [t('kelvo.equipment'), terms.requirements?.map((code) => workLabel(code, language)).join(', ')],
  ];
  return (
    <>
      <Lines texts={terms.item_names ?? []} />
      {terms.executor === 'ZEMRA' && <Value title={text('plannedTime')} value={terms.estimated_operation_seconds} />}
      {sizes.map(([title, value]) => (
        <Value key={title} title={title} value={fact(value)} />
      ))}
    </>
  );
}

/**
 * A full confirmation by the sellers replaces the breakdown with a single notice. Otherwise a
 * general notice comes first, even when there are no portions to list.
 */
function GoodsPayment({ terms, text }: Section) {
  if (terms.goods_payment?.all_seller_confirmed) return <Notice text={text('paid')} />;
  // A portion in the `MIXED` state has no single answer, so it becomes a row with its name and
  // then one row per line. A mixed portion with two lines gives three rows; any other portion
  // gives one.
  const rows = (terms.goods_payment?.portions ?? []).flatMap((portion) => {
    const name = placeName(portion) || text('goods');
    if (portion.state !== 'MIXED') return [{ name, notice: text(paymentKey(portion)) }];
    return [
      { name, notice: null },
      ...portion.lines.map((line) => ({ name: line.name, notice: text(paymentKey(line)) })),
    ];
  });
  return (
    <>
      <Notice text={text(terms.payment_status === 'PARTIALLY_CONFIRMED' ? 'partialPaid' : 'paymentCheck')} />
      {rows.map(({ name, notice }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows have no ids and hold no state.
        <Fragment key={index}>
          <Lines texts={[name]} />
          {notice ? <Notice text={notice} /> : null}
        </Fragment>
      ))}
    </>
  );
}

type Props = { detail: ExecutorOfferDetail | null | undefined; language: AppLanguage; t: Translate };

/** What a courier or a market shopper agrees to. */
export function ExecutorOfferDetails({ detail, language, t }: Props) {
  const terms: Terms = detail ?? {};
  const text = (key: TextKey) => executorOfferText(language, key);
  // `fact` treats null, undefined and an empty string as unknown, while 0 becomes "0" and stays a
  // real value. Sections therefore needn't check for absence before calling it.
  const section = { terms, text, t, fact: (value: unknown) => String(value ?? '') || text('unknown') };
  return (
    <>
      <Earnings {...section} />
      <Route {...section} />
      <Size {...section} language={language} />
      <GoodsPayment {...section} />
      <Value literal title={t('kelvo.cashRequired')} value={amount(terms.purchase_cash_required, terms.currency)} />
      <Value literal title={t('kelvo.maximumExposure')} value={amount(terms.security_reserve, terms.currency)} />
      <Notice text={text('exclusions')} />
    </>
  );
}

const styles = StyleSheet.create({ earnings: { fontSize: 30, lineHeight: 40, fontWeight: '700' } });
