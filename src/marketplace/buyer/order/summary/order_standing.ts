/*
 * Turns an order into the words and positions that show where it stands: badge, heading, courier
 * facts and the segments of a bar. The functions start from the stage and bucket of the order and
 * pick their copy by whether it is a pickup. `sellersPrepared` and `isUndecided` are shared by the
 * heading, the standing and the segments, so these change together when the buyer still has to
 * decide about goods. The caller passes those pending decisions as `turns`.
 */
import type { AppLanguage } from '../../../../localisation/languages';
import { fieldsOf } from '../../../../toolkit/lenient_values';
import { copyTable } from '../../../ui_kit/copy/copy_table';
import { orderSurfaceText } from '../../../ui_kit/copy/order_surface_text';
import { pickupText } from '../../../ui_kit/copy/pickup_copy';
import { type OrderStage, orderBucket, orderStage } from '../../../ui_kit/format/order_presentation';
import { orderCopy } from '../../checkout/order_copy';
import type { BuyerOrder } from '../../checkout/order_record';
import { isPickup } from '../order_decisions';
import type { FollowedOrder } from '../order_reads';

/**
 * The five texts of a row keep one order: English, Russian, Tajik, Spanish, Uzbek. A new row has
 * to follow it.
 */
const standingText = copyTable({
  prepared: [
    'Sellers have prepared their goods',
    'Продавцы подготовили товары',
    'Фурӯшандагон молҳоро омода карданд',
    'Los vendedores prepararon sus productos',
    'Sotuvchilar tovarlarni tayyorladi',
  ],
  preparedShort: [
    'Ready at the sellers',
    'Готово у продавцов',
    'Назди фурӯшанда омода',
    'Listo con los vendedores',
    'Sotuvchida tayyor',
  ],
  searching: [
    'Searching for a courier.',
    'Ищем курьера.',
    'Курйер меҷӯем.',
    'Buscando un repartidor.',
    'Kuryer qidirilmoqda.',
  ],
  assigned: [
    'Courier assigned.',
    'Курьер назначен.',
    'Курйер таъин шуд.',
    'Repartidor asignado.',
    'Kuryer tayinlandi.',
  ],
  arrived: [
    'The courier has arrived.',
    'Курьер прибыл.',
    'Курйер расид.',
    'El repartidor llegó.',
    'Kuryer yetib keldi.',
  ],
});

export const sellerReadyText = (language: AppLanguage, short = false): string =>
  standingText(language, short ? 'preparedShort' : 'prepared');

/**
 * Holds for active deliveries at stage 1 alone. The strict comparison makes a flag that is absent
 * or not a boolean count as not prepared.
 */
export const sellersPrepared = (order: BuyerOrder, stage: OrderStage): boolean =>
  stage === 1 &&
  !isPickup(order) &&
  orderBucket(order) === 'active' &&
  fieldsOf(order.fulfillment).all_current_active_registered_portions_ready === true;

/**
 * Indexed by the stage number, so the order matters: stage 3 reads 'onTheWay'.
 */
const STAGES = ['agreed', 'preparing', 'handover', 'onTheWay', 'received'] as const;

/**
 * Pickups share the wording of deliveries at stages 0 and 4 and have their own between them: stage
 * 2 is 'handover' for a delivery but 'ready' for a pickup. The prepared case comes first, because
 * a delivery at stage 1 would otherwise get the plain 'preparing' text.
 */
export function stageLabel(order: BuyerOrder, language: AppLanguage, stage: OrderStage): string {
  if (sellersPrepared(order, stage)) return sellerReadyText(language, true);
  if (!isPickup(order) || stage === 0 || stage === 4) return orderCopy(language, STAGES[stage]);
  return pickupText(language, ({ 1: 'preparing', 2: 'ready', 3: 'handover' } as const)[stage]);
}

export const badge = (order: BuyerOrder, language: AppLanguage): string =>
  orderBucket(order) === 'cancelled'
    ? orderCopy(language, 'orderCancelled')
    : stageLabel(order, language, orderStage(order));

export const hasArrived = (order: FollowedOrder) =>
  order.delivery_summary?.physical_delivery_state === 'AT_DELIVERY_LOCATION';

/**
 * Arrival is tested apart from the assignment, so the list can hold "assigned" and "arrived"
 * together. An assigned state without an assignment reference adds nothing.
 */
export function currentOrderFacts(order: FollowedOrder, language: AppLanguage): string[] {
  // A courier may stay named in an order that is over.
  if (isPickup(order) || orderBucket(order) === 'cancelled') return [];
  const state = order.delivery_summary?.assignment_state;
  return [
    ...(state === 'SEARCHING' ? [standingText(language, 'searching')] : []),
    ...(state === 'ASSIGNED' && order.assignment_reference ? [standingText(language, 'assigned')] : []),
    ...(hasArrived(order) ? [standingText(language, 'arrived')] : []),
  ];
}

/**
 * Kinds outside this list, such as `payGoods`, leave packed goods shown as ready.
 */
const GOODS_UNDECIDED = ['refusal', 'failedGoods', 'changedGoods', 'chooseShopper'];

/** While the buyer has to decide about goods, the order isn't ready, whatever the sellers have packed. */
const isUndecided = (order: BuyerOrder, turns: readonly string[]): boolean =>
  sellersPrepared(order, orderStage(order)) && turns.some((kind) => GOODS_UNDECIDED.includes(kind));

/**
 * The order of the checks is the rule. Arrival comes before the stage texts, or "courier has the
 * order" would hide it from stage 2 on. Undecided goods come before prepared ones, because
 * `isUndecided` is true only where `sellersPrepared` is true too and would never be reached after
 * it.
 */
export function orderHeading(
  order: FollowedOrder,
  language: AppLanguage,
  turns: readonly string[] = [],
): [heading: string, line?: string] {
  const stage = orderStage(order);
  if (orderBucket(order) === 'cancelled') return [badge(order, language), badge(order, language)];
  if (isPickup(order)) {
    const heading = stageLabel(order, language, stage);
    // Returning early at stage 4 leaves 0 to 3 as indexes into the four second lines.
    return stage === 4
      ? [heading]
      : [heading, pickupText(language, (['help', 'help', 'inspection', 'allGroups'] as const)[stage])];
  }
  if (stage === 4) return [orderCopy(language, 'received'), orderCopy(language, 'receiptConfirmed')];
  if (hasArrived(order)) return [standingText(language, 'arrived')];
  if (isUndecided(order, turns)) return [orderSurfaceText(language, 'preparing')];
  if (sellersPrepared(order, stage)) return [sellerReadyText(language)];
  if (stage === 1) return [orderSurfaceText(language, 'preparing'), orderSurfaceText(language, 'sellersCollect')];
  if (stage >= 2) return [orderSurfaceText(language, 'courierHasOrder'), orderSurfaceText(language, 'toReceiver')];
  return [orderCopy(language, 'agreed'), orderCopy(language, 'awaitsPreparation')];
}

/** Where the whole order stands; `badge` also names each seller's goods. */
export const standing = (order: BuyerOrder, language: AppLanguage, turns: readonly string[]): string =>
  isUndecided(order, turns) ? orderCopy(language, 'preparing') : badge(order, language);

export type Segment = { label: string; place: 'done' | 'current' | 'upcoming' };

/** "Handover" has no segment: a delivery stands at the one before it, a pickup at "Ready for pickup". */
export function stageSegments(order: FollowedOrder, language: AppLanguage, turns: readonly string[]): Segment[] {
  const stage = orderStage(order);
  // Changes only the label of the second segment; the position below comes from the stage alone.
  const isReady = sellersPrepared(order, stage) && !isUndecided(order, turns);
  const pickup = isPickup(order);
  // Five stages fall onto four segments. At stage 2 a delivery gets position 1, so "agreed" is
  // done and "on the way" is upcoming; a pickup gets position 2. Stage 4 gives position 3, which
  // makes "received" current rather than done. The -1 of a cancelled order matches no index and
  // lies below them all, so each segment is upcoming.
  const position = orderBucket(order) === 'cancelled' ? -1 : ([0, 1, pickup ? 2 : 1, 2, 3] as const)[stage];
  const middle = pickup
    ? [pickupText(language, 'preparing'), pickupText(language, 'ready')]
    : [isReady ? sellerReadyText(language, true) : orderCopy(language, 'preparing'), orderCopy(language, 'onTheWay')];
  return [orderCopy(language, 'agreed'), ...middle, orderCopy(language, 'received')].map((label, index) => ({
    label,
    place: index < position ? 'done' : index === position ? 'current' : 'upcoming',
  }));
}
