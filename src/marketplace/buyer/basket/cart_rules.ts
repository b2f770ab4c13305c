/*
 * Holds the cart's rules apart from its drawing: how lines fall into groups, what the groups and
 * goods are called, which lines stand in the way of an order, and what the header says. These are
 * pure functions of the basket and the language. Grouping and the header's count both start from
 * `originOf`, so a change there moves both. Blockers come from the server's validation and are
 * joined to lines by id.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { venueName } from '../../discovery/places/commerce_search';
import { textIn } from '../../texts/language_tuple';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { compactBuyerLabel, hasDemoLabel } from '../../ui_kit/format/labels';
import { lineSourcePlace } from '../../ui_kit/format/order_presentation';
import { publicProductName } from '../../ui_kit/format/product_name';
import { checkoutText } from '../checkout/order_copy';
import type { BasketLine, BuyerBasket } from './basket_records';

const isObserved = ({ snapshot }: BasketLine) => snapshot.source_type === 'ZEMRA_OBSERVED';

/**
 * The order matters, as the array is turned into a JSON key. Missing ids become null there, so
 * positions never shift.
 */
const originOf = ({ snapshot }: BasketLine) => [
  snapshot.market_id,
  snapshot.business_id,
  snapshot.trading_point_id,
  snapshot.source_type ?? snapshot.source_kind,
];

export type CartGroup = { key: string; first: BasketLine; lines: BasketLine[] };

/** One group for each trading point and for each observer, in the order of their first lines. */
export function cartGroups(lines: readonly BasketLine[]): CartGroup[] {
  const groups = new Map<string, CartGroup>();
  for (const line of lines) {
    const { source_type, source_kind, observer_id, observation_id } = line.snapshot;
    const isRegistered = source_type === 'REGISTERED_SELLER' || source_kind === 'REGISTERED_PREPARED_ITEM';
    // Registered goods group by origin alone. Others also need the same observer, or failing that
    // the same observation; a line with neither falls back to its own id and stands alone.
    const key = JSON.stringify([...originOf(line), isRegistered ? null : (observer_id ?? observation_id ?? line.id)]);
    // `first` is fixed by the line that opens the group. Setting an existing key again leaves its
    // place in the Map, which keeps the groups in basket order.
    const group = groups.get(key) ?? { key, first: line, lines: [] };
    group.lines.push(line);
    groups.set(key, group);
  }
  return [...groups.values()];
}

/** What stands under a group's name. The place tells two points of one seller apart. */
export function groupNotes(
  { first, lines }: CartGroup,
  all: readonly CartGroup[],
  details: boolean,
  language: AppLanguage,
): string[] {
  // The count includes the group itself, so more than 1 means another group bears the same seller
  // name. Two groups without a name also match.
  const isRepeated = all.filter((group) => group.first.snapshot.seller_name === first.snapshot.seller_name).length > 1;
  const isDemo = lines.some(({ snapshot }) =>
    [snapshot.name, snapshot.product_name, snapshot.seller_name, snapshot.point_label].some(hasDemoLabel),
  );
  const isDetailed = details || isRepeated;
  const place = isDetailed && !isObserved(first) ? lineSourcePlace(first, language) : '';
  return [
    ...(place ? [isDemo ? `${place} · DEMO` : place] : []),
    ...(isDemo && !(first.snapshot.point_label && isDetailed) ? ['DEMO'] : []),
  ];
}

export const lineName = ({ snapshot }: BasketLine, language: AppLanguage, t: Translate): string =>
  compactBuyerLabel(publicProductName(snapshot, language) || t('kelvo.product'), language, 'product');

/** The goods can still be bought, but at another price or on other terms than the line shows. */
export const hasChanged = (blocker: string): boolean => /REVISION|STALE|CHANGED/.test(blocker);

/** The lines that stand in the way of the order, each with its reasons. */
export function troubledLines({ data, validation }: BuyerBasket) {
  // Without a validation the Map is empty, so no line counts as troubled.
  const blockers = new Map(validation?.lines.map((line) => [line.line_id, line.blockers]));
  return data.lines
    .map((line) => ({ line, blockers: blockers.get(line.id) ?? [] }))
    .filter((troubled) => troubled.blockers.length > 0);
}

function inRussian(count: number, [one, few, many]: [string, string, string]): string {
  // Endings 10 to 19 must be caught before the last digit is looked at: 11 and 112 take `many`, as
  // do 5 and 20, while 21 takes `one` and 22 takes `few`.
  if (/(1\d|[05-9])$/.test(String(count))) return many;
  return count % 10 === 1 ? one : few;
}

/**
 * The Tajik and Uzbek words stay the same for any count; Russian, Spanish and English inflect
 * where given.
 */
function countWord(count: number, ofSources: boolean, language: AppLanguage): string {
  if (ofSources)
    return textIn(
      ['sources', inRussian(count, ['источник', 'источника', 'источников']), 'манбаъ', 'fuentes', 'manba'],
      language,
    );
  const [english, spanish] = count === 1 ? ['seller', 'vendedor'] : ['sellers', 'vendedores'];
  return textIn(
    [english, inRussian(count, ['продавец', 'продавца', 'продавцов']), 'фурӯшанда', spanish, 'sotuvchi'],
    language,
  );
}

export function buyerCartHeader(basket: BuyerBasket | null | undefined, language: AppLanguage): string | null {
  // A Set of names, so two venues called the same appear once; empty names are dropped.
  const venues = new Set(
    basket?.validation?.venue_groups.map(({ venue }) => venueName(venue, language)).filter(Boolean),
  );
  if (!basket || venues.size === 0) return null;
  const { lines } = basket.data;
  // Counts distinct origins with their observers, not lines. Unlike `cartGroups`, it has no
  // fallback to the observation or the line id.
  const count = new Set(lines.map((line) => JSON.stringify([...originOf(line), line.snapshot.observer_id]))).size;
  // A single observed line is enough to call them all sources rather than sellers.
  const sellers = `${count} ${countWord(count, lines.some(isObserved), language)}`;
  return [...venues, basket.status === 'CONFIRMED' ? checkoutText(language, 'agreedGoods') : sellers].join(' · ');
}
