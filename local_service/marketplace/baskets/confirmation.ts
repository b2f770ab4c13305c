/*
 * Turns a basket into an order after checking the request against the present state. The choices
 * of settlement and receipt come first, then the buyer's proved phone, the basket's validation and
 * the procurement budget; after that the agreement is rebuilt from the basket and compared with
 * the body. Destination and recipient are worked out while the arguments for placeOrder are built,
 * so a refusal there comes before any order is made.
 */
import { isDeepStrictEqual } from 'node:util';
import { initialRecipient, recipientValid } from '../../../src/marketplace/buyer/recipient/recipient_entry';
import { type Fields, fieldsOf, listOf, numberOrNull, textOf } from '../../../src/toolkit/lenient_values';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import type { PlacedOrder } from '../order_life/life';
import { conflict, requireSame } from '../order_life/requests';
import { type Order, placeOrder } from '../orders/orders';
import { isPhoneProved, profiles } from '../profiles/profiles';
import { type Basket, basketTotals, findReward, procurementPreview, validationOf } from './baskets';

const invalid = (code: string) => new Refusal(422, { code });

/** The point is taken from the profile's own copy of the address, not from the request. */
function destinationOf(world: World, basket: Basket, delivery: Fields): PlacedOrder['destination'] {
  // A missing profile or address list has to end as an empty list here, so that the search finds
  // nothing and the conflict below answers.
  const saved = listOf(profiles(world).get(basket.buyerId)?.data.saved_addresses)
    .map(fieldsOf)
    .find(({ id }) => id === delivery.saved_address_id);
  // The whole address is compared, not just its id: if the buyer has since edited any field of the
  // saved address, the copy in the request no longer matches and is refused.
  if (!saved || !isDeepStrictEqual(saved, delivery.destination)) throw conflict('SAVED_ADDRESS_NOT_CURRENT');
  const [lat, lon] = [numberOrNull(saved.lat), numberOrNull(saved.lon)];
  if (lat === null || lon === null) throw invalid('DESTINATION_REQUIRED');
  if (saved.city_id !== basket.town.cityId) throw conflict('DELIVERY_CITY_MISMATCH');
  return { lat, lon, address: textOf(delivery.address), instructions: textOf(delivery.instructions) };
}

/**
 * Null stands for the buyer receiving the goods in person. It takes both the word SELF and the
 * absence of details; with details present, they are checked as a third party's even beside SELF.
 */
function recipientOf(body: Fields, isPickup: boolean): PlacedOrder['recipient'] {
  if (fieldsOf(body.delivery).recipient === 'SELF' && !body.recipient_details) return null;
  const details = fieldsOf(body.recipient_details);
  const texts = { name: textOf(details.name), phone: textOf(details.phone), timing: textOf(details.timing_context) };
  // A pickup can't name somebody else, so any pickup that gets this far is refused, however
  // complete the details are.
  if (isPickup || !recipientValid({ ...initialRecipient, ...texts, kind: 'THIRD_PARTY' })) {
    throw invalid('KELVO_RECIPIENT_DETAILS_REQUIRED');
  }
  return { name: texts.name, timing: texts.timing, pays: details.payer === 'RECIPIENT' };
}

/** Makes the order, when the buyer has agreed to exactly what the basket holds now. */
export function confirmBasket(world: World, basket: Basket, body: Fields): Order {
  const { settlement_family: family, receipt_method: method } = body;
  if (family !== 'A' && family !== 'B' && family !== 'C') throw invalid('SETTLEMENT_FAMILY_INVALID');
  if (method !== 'COURIER_DELIVERY' && method !== 'BUYER_PICKUP') throw invalid('RECEIPT_METHOD_INVALID');
  const profile = profiles(world).get(basket.buyerId);
  if (!profile || !isPhoneProved(profile)) throw conflict('PHONE_POSSESSION_REQUIRED');
  // Computed anew at this moment, so an offer that changed after the buyer last saw the basket
  // stops the order. It also refuses an empty basket and one that already has an order.
  if (!validationOf(world, basket).can_confirm_goods) throw conflict('BASKET_REVALIDATION_REQUIRED');
  const reward = findReward(basket);
  const procurement = procurementPreview(basket, method);
  if (procurement?.blockers[0]) throw conflict(procurement.blockers[0]);
  // Reward and procurement keys are added only when they apply, since spreading null adds nothing.
  // A plain basket therefore asks for three values, one with a search for five, and one with a
  // search and a procurement budget for seven.
  const agreed = {
    terms_version: 'MULTI_VENUE_GOODS_AGREEMENT_V2',
    maximum_goods_exposure: basketTotals(basket).maximum_goods_exposure,
    acknowledge_pending_conditions: true,
    ...(reward && { maximum_find_reward_exposure: reward.maximum_exposure, acknowledge_find_reward_exposure: true }),
    ...(procurement && { procurement_terms_hash: procurement.terms_hash, acknowledge_procurement_terms: true }),
  };
  requireSame(body, agreed, 'BASKET_REVISION_STALE');
  const isPickup = method === 'BUYER_PICKUP';
  return placeOrder(
    world,
    basket,
    {
      family,
      directPointIds: listOf(body.direct_payment_point_ids).map(textOf),
      destination: isPickup ? null : destinationOf(world, basket, fieldsOf(body.delivery)),
      recipient: recipientOf(body, isPickup),
    },
    { delivery: body.delivery, recipient_details: body.recipient_details, procurement_agreement: procurement?.terms },
  );
}
