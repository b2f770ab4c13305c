/*
 * Prices the delivery of an order to an address and turns an accepted price into the service
 * agreement. A quote is made for the destination the buyer asks for, while the order keeps its own
 * until acceptance. Accepting copies the quoted destination to the order and raises the order's
 * revision. The records then show the parts of the price together with the most the buyer may have
 * to pay.
 */
import { type Fields, fieldsOf } from '../../../../src/toolkit/lenient_values';
import { Refusal } from '../../../refusal';
import { exactMoney, fareOf } from '../../../rides/fares';
import { routeThroughTown, type StreetRoute } from '../../../town/streets';
import type { World } from '../../../world';
import { highestShopperFees } from '../../shoppers/collections';
import { type Access, goodsMaximum, goodsTotal, type OrderLife, orderLives, type Quote } from '../life';
import { conflict } from '../requests';

const HIGHEST_FLOOR = 100;
const MOST_TRIPS = 20;

/** From the last venue of the order to its door. */
export function deliveryRoute({ town, venues, destination }: OrderLife): StreetRoute {
  // An order that the buyer collects has no route. When it has no venues, the route starts at the
  // town's centre.
  if (!destination) throw conflict('ORDER_HAS_NO_DELIVERY');
  return routeThroughTown(town, venues.at(-1)?.position ?? town.center, destination);
}

/** Up to the second floor, and wherever a lift works, the goods are carried for nothing. */
export function stairFee({ town }: OrderLife, access: Access): number {
  if (access.suitable_working_elevator) return 0;
  // With a base fare of 10, the fifth floor in 2 trips costs 3 * 2 * 250 = 1500 hundredths.
  // Without the lower bound, a floor below the second would make the fee negative.
  return Math.max(0, access.floor - 2) * access.required_stair_trips * Math.round(town.fare.base * 25);
}

function accessOf({ floor, required_stair_trips: trips, suitable_working_elevator }: Fields): Access {
  const isWhole = (value: unknown, most: number): value is number =>
    Number.isInteger(value) && Number(value) >= 0 && Number(value) <= most;
  // Number texts such as "3" are refused too, since isInteger accepts only real numbers.
  if (!isWhole(floor, HIGHEST_FLOOR) || !isWhole(trips, MOST_TRIPS)) {
    throw new Refusal(422, { code: 'DESTINATION_ACCESS_INVALID' });
  }
  // Anything but a literal true counts as no working lift.
  return { floor, required_stair_trips: trips, suitable_working_elevator: suitable_working_elevator === true };
}

export function makeQuote(world: World, life: OrderLife, asked: unknown): Quote {
  const form = fieldsOf(asked);
  const { lat, lon, address, instructions } = form;
  const point = { lat: Number(lat), lon: Number(lon) };
  if (!life.destination) throw conflict('ORDER_HAS_NO_DELIVERY');
  if (life.agreement) throw conflict('SERVICE_ALREADY_AGREED');
  // Empty texts are tested by themselves because Number('') is 0 and would pass as a coordinate.
  // The sum tests both numbers at once: one that is NaN or infinite makes it so too.
  if (!address || lat === '' || lon === '' || !Number.isFinite(point.lat + point.lon)) {
    throw new Refusal(422, { code: 'DESTINATION_REQUIRED' });
  }
  const access = accessOf(form);
  const destination = { ...point, address: String(address), instructions: String(instructions ?? '') };
  // The route is priced on a copy of the order that carries the asked destination, so an
  // unaccepted quote moves nothing.
  const quote = {
    id: world.random.uuid(),
    generation: (life.quotes[0]?.generation ?? 0) + 1,
    destination: { ...destination, ...access },
    askedPoint: { lat, lon },
    delivery: fareOf(life.town, 'ECONOMY', deliveryRoute({ ...life, destination })),
    stairs: stairFee(life, access),
  };
  // Put in front because the next generation, the quote listing and acceptQuote all take the first
  // quote as the current one.
  life.quotes.unshift(quote);
  orderLives(world).changed(life);
  return quote;
}

export function acceptQuote(world: World, life: OrderLife, quote: Quote): void {
  // Compared as objects: the caller has to pass the stored quote, not a copy of it.
  if (life.agreement || quote !== life.quotes[0]) throw conflict('SERVICE_QUOTE_STALE');
  // When the recipient pays, the buyer's acceptance isn't enough; the recipient must have agreed
  // to this very quote.
  if (life.recipient?.pays && !life.consents.has(`QUOTE:${quote.id}`)) {
    throw conflict('RECIPIENT_PAYER_SERVICE_QUOTE_CONSENT_REQUIRED');
  }
  life.agreement = { quote, acceptedAt: world.clock.iso() };
  life.destination = quote.destination;
  // Unlike a new quote, an agreement raises the order's revision, which also makes open challenges
  // stale.
  orderLives(world).revised(life);
}

/**
 * The total counts the goods at their maximum and the shopper fees at their highest, so it can be
 * more than the sum of the amounts listed above it.
 */
export const quoteComponents = (life: OrderLife, { delivery, stairs }: Quote) => ({
  currency: life.town.currency.code,
  goods_subtotal_reference: exactMoney(goodsTotal(life)),
  goods_maximum_exposure: exactMoney(goodsMaximum(life)),
  delivery_service_amount: exactMoney(delivery),
  stair_fee: exactMoney(stairs),
  total_buyer_exposure: exactMoney(goodsMaximum(life) + highestShopperFees(life) + delivery + stairs),
});

/**
 * The asked point is spread last so that its lat and lon replace the parsed numbers.
 */
export const quoteData = (life: OrderLife, quote: Quote) => ({
  components: quoteComponents(life, quote),
  truth: { destination: { ...quote.destination, ...quote.askedPoint } },
});

/**
 * The status follows the order and not the quote. That holds for the newest quote, since only that
 * one can be accepted and none is made afterwards.
 */
export const quoteRecord = (life: OrderLife, quote: Quote) => ({
  id: quote.id,
  generation: quote.generation,
  validity_status: life.agreement ? 'ACCEPTED' : 'CURRENT_UNACCEPTED_REVALIDATION_REQUIRED',
  data: quoteData(life, quote),
});
