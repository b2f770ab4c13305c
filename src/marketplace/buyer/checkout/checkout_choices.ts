/*
 * Decides whether a buyer may confirm the basket and builds the body that confirms it. Nothing is
 * stored here: `checkoutState` takes the facts and the choices, builds a key for each thing that
 * can be agreed to, and counts a consent when the stored string equals the key of the moment. The
 * keys must be worked out in order, since the last one takes in the results of the earlier
 * consents. `confirmationBody` runs the same derivation again, so what is sent rests on the facts
 * passed to it and not on an older result.
 */
import { basketBinding, required } from '../../ui_kit/format/bindings';
import { orderTotals } from '../../ui_kit/format/order_presentation';
import { type BuyerBasket, isMultiVenue, type LineSnapshot } from '../basket/basket_records';
import {
  initialRecipient,
  type RecipientEntry,
  recipientConfirmation,
  recipientValid,
} from '../recipient/recipient_entry';
import {
  type CheckoutProfile,
  type DeliveryAddress,
  type DestinationEntry,
  initialDestination,
  selectedAddressCurrent,
} from './destination';

export type ReceiptMethod = 'COURIER_DELIVERY' | 'BUYER_PICKUP';
export const SETTLEMENT_FAMILIES = ['A', 'B', 'C'] as const;
export type SettlementFamily = (typeof SETTLEMENT_FAMILIES)[number];

/** A consent is held as the key of what it was given for, and counts only while that is still the key. */
export type CheckoutChoices = {
  /**
   * The scope is the `basketScope` at the time of choosing, so a method picked for another basket
   * or actor reads as null later.
   */
  receiptChoice: { scope: string; method: ReceiptMethod | null };
  directPaymentChoice: { scope: string; points: readonly string[] };
  destination: DestinationEntry;
  recipient: RecipientEntry;
  settlement_family: SettlementFamily;
  findRewardConsent: string;
  procurementConsent: string;
  checkoutConsent: string;
};

/**
 * The null method keeps `canConfirm` false until the buyer has picked one, although the blocker
 * check treats it as courier delivery.
 */
export const initialChoices: CheckoutChoices = {
  receiptChoice: { scope: '', method: null },
  directPaymentChoice: { scope: '', points: [] },
  destination: initialDestination,
  recipient: initialRecipient,
  settlement_family: 'C',
  findRewardConsent: '',
  procurementConsent: '',
  checkoutConsent: '',
};

export type CheckoutFacts = {
  actor: string | null;
  generation: number | null;
  basket: BuyerBasket | null;
  profile: CheckoutProfile | null | undefined;
  /** Where the buyer is browsing. */
  country: string;
  city: string | null;
};

export type Goods = readonly { snapshot: LineSnapshot }[];

/** False only where both are known: a courier brings the goods of one city. */
export function isInTownOf(goods: Goods, { city_id }: Pick<DeliveryAddress, 'city_id'>): boolean {
  // The first item speaks for the whole list. An empty list has no city and gives true, as does an
  // address without one.
  const town = goods[0]?.snapshot.city_id;
  return !town || !city_id || city_id === town;
}

/** The first thing that stands in the way, as a position in `orderCopy`. */
export function checkoutBlocker(
  basket: BuyerBasket,
  profile: CheckoutFacts['profile'],
  destination: DestinationEntry,
  recipient: RecipientEntry,
  consent: boolean,
  findRewardAcknowledged: boolean,
  method: ReceiptMethod = 'COURIER_DELIVERY',
): number | null {
  const { validation } = basket;
  // The order of the checks decides what the buyer is asked first, and the codes don't follow it:
  // an unverified phone together with a missing address gives 33, not 32. Consent comes last, so
  // 36 means that all the other checks here have passed.
  if (basket.status !== 'EDITABLE') return 37;
  if (!profile?.phone?.verified) return 33;
  if (method === 'COURIER_DELIVERY' && !selectedAddressCurrent(profile, destination)) return 32;
  // At pickup the recipient has to be the buyer, which `withReceiptMethod` sets when that method
  // is chosen.
  if ((method === 'BUYER_PICKUP' && recipient.kind !== 'SELF') || !recipientValid(recipient)) return 34;
  if (!validation?.can_confirm_goods || (validation.find_reward && !findRewardAcknowledged)) return 35;
  return consent ? null : 36;
}

/** One snapshot for each seller's point that could be paid directly. */
function registeredSourcesOf(basket: BuyerBasket | null): Map<string, LineSnapshot> {
  // A later line of the same point replaces the earlier snapshot: lines from p1, p2 and p1 give
  // two entries, with p1 holding the third line.
  const points = new Map<string, LineSnapshot>();
  for (const { snapshot } of basket?.data.lines ?? []) {
    const { source_kind, trading_point_id } = snapshot;
    if (source_kind === 'REGISTERED_PREPARED_ITEM' && trading_point_id) points.set(trading_point_id, snapshot);
  }
  return points;
}

/**
 * JSON keeps the borders between the parts, so ('a', 'bc') and ('ab', 'c') differ. Within the list
 * undefined is written as null, so those two give the same key.
 */
const keyOf = (...parts: unknown[]) => JSON.stringify(parts);

/** What the buyer's choices amount to for the basket as it is now. */
export function checkoutState(facts: CheckoutFacts, choices: CheckoutChoices) {
  const { actor, generation, basket, profile } = facts;
  const { receiptChoice, directPaymentChoice, destination, recipient } = choices;
  // Leaves out the revision on purpose of lifetime: if an edit takes the basket from revision 4 to
  // 5, the receipt method stays chosen, while the keys built on `version` change and their
  // consents lapse.
  const basketScope = keyOf(actor, generation, basket?.id);
  const version = [basketScope, basket?.current_revision, orderTotals(basket), basket?.validation?.find_reward];
  const method = receiptChoice.scope === basketScope ? receiptChoice.method : null;

  const procurementPreview =
    method === 'BUYER_PICKUP' ? basket?.procurement_pickup_preview : basket?.procurement_preview;
  // Pickup and courier have their own previews, and the method is in the key too, so agreeing to
  // the terms of one doesn't count for the other.
  const procurementTermsKey = keyOf(version, procurementPreview?.terms_hash, method);
  const procurementAccepted = choices.procurementConsent === procurementTermsKey;
  const needsProcurement = Boolean(basket?.data.procurement_preferences || procurementPreview?.terms);
  // Acceptance isn't enough while the preview lists blockers. With no preview loaded the
  // comparison is undefined with 0, which is false, so needed terms stay open.
  const procurementAcknowledged =
    !needsProcurement || (procurementAccepted && procurementPreview?.blockers.length === 0);

  // Takes in the whole destination, so even a changed floor or comment ends the consent to a find
  // reward.
  const routeKey = keyOf(version, destination, facts.country, facts.city);
  const findRewardAcknowledged = choices.findRewardConsent === routeKey;

  const paymentScope = keyOf(basketScope, basket?.context_generation);
  const registeredSources = registeredSourcesOf(basket);
  // Points whose goods have left the basket are dropped here, while the stored choice keeps them.
  const directPoints =
    directPaymentChoice.scope === paymentScope
      ? directPaymentChoice.points.filter((id) => registeredSources.has(id))
      : [];

  // Both acknowledgements are part of this key, so giving or losing either one after the final
  // consent undoes it. The final consent therefore has to be given last.
  const checkoutKey = keyOf(
    version,
    destination,
    recipient,
    choices.settlement_family,
    directPaymentChoice,
    findRewardAcknowledged,
    procurementAcknowledged,
    method,
  );
  const consent = choices.checkoutConsent === checkoutKey;
  // A null method becomes undefined so that the courier default applies. Procurement has no code
  // of its own: the code can be null while `canConfirm` is still false.
  const checkoutBlockerCode = basket
    ? checkoutBlocker(basket, profile, destination, recipient, consent, findRewardAcknowledged, method ?? undefined)
    : 35;

  return {
    basketScope,
    method,
    procurementPreview,
    procurementTermsKey,
    procurementAccepted,
    /** What a route preview and the consent to a find reward hold for. */
    routeKey,
    findRewardAcknowledged,
    paymentScope,
    registeredSources,
    directPoints,
    checkoutKey,
    consent,
    checkoutBlockerCode,
    canConfirm: method !== null && procurementAcknowledged && checkoutBlockerCode === null,
  };
}
export type CheckoutState = ReturnType<typeof checkoutState>;

/**
 * Switching back to courier delivery leaves the recipient as SELF, because the earlier kind isn't
 * kept.
 */
export const withReceiptMethod = (choices: CheckoutChoices, scope: string, method: ReceiptMethod): CheckoutChoices => ({
  ...choices,
  receiptChoice: { scope, method },
  recipient: method === 'BUYER_PICKUP' ? { ...choices.recipient, kind: 'SELF' } : choices.recipient,
});

function deliveryOf(basket: BuyerBasket, method: ReceiptMethod, { destination: form, recipient }: CheckoutChoices) {
  // Pickup takes its country and city from the first line of the basket, so an address left in the
  // form has no effect on it.
  const place = method === 'BUYER_PICKUP' ? basket.data.lines[0]?.snapshot : form;
  const city = { country_code: required(place?.country_code), city_id: required(place?.city_id) };
  if (method === 'BUYER_PICKUP')
    return { ...city, address: 'BUYER_PICKUP_AT_CONFIRMED_COLLECTION_POINT', recipient: 'SELF' };
  return {
    ...city,
    address: form.address,
    instructions: form.instructions,
    saved_address_id: required(form.saved_address_id),
    destination: required(form.destination),
    recipient: recipient.kind,
  };
}

/** Throws, and so sends nothing, unless the buyer has agreed to all that it says. */
export function confirmationBody(facts: CheckoutFacts, choices: CheckoutChoices) {
  const state = checkoutState(facts, choices);
  const basket = required(facts.basket);
  // This is the gate: when `canConfirm` is false the method is replaced by null, which `required`
  // refuses.
  const method = required(state.canConfirm ? state.method : null);
  const reward = basket.validation?.find_reward;
  // Under family C the chosen points are left out of the body, even if some are still selected.
  const paysDirectly = choices.settlement_family !== 'C' && state.directPoints.length > 0;
  return {
    ...basketBinding(basket),
    ...(state.procurementAccepted && {
      procurement_terms_hash: required(state.procurementPreview?.terms_hash),
      acknowledge_procurement_terms: true,
    }),
    terms_version: isMultiVenue(basket) ? 'MULTI_VENUE_GOODS_AGREEMENT_V2' : 'REGISTERED_GOODS_AGREEMENT_V1',
    ...(reward && { maximum_find_reward_exposure: reward.maximum_exposure, acknowledge_find_reward_exposure: true }),
    maximum_goods_exposure: required(orderTotals(basket).maximum_goods_exposure),
    settlement_family: choices.settlement_family,
    receipt_method: method,
    ...(paysDirectly && { direct_payment_point_ids: state.directPoints }),
    ...recipientConfirmation(choices.recipient, isMultiVenue(basket)),
    delivery: deliveryOf(basket, method, choices),
    acknowledge_pending_conditions: true,
  };
}
