/*
 * Serves a passenger's shopping basket over HTTP: choosing a venue, editing lines, previewing the
 * route and confirming the order. A client first binds its basket to a venue, then sends the
 * generation and revision it last saw with each edit. An edit checks these, changes the basket in
 * place, raises the revision and wakes whoever waits for changes. Lines are priced again from the
 * current sources when they are added, altered or revalidated.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { quantityString, quantityValue } from '../../../src/marketplace/buyer/basket/quantities';
import { encodePolyline6 } from '../../../src/platform/offline_routing/trip';
import { type Fields, fieldsOf, numberOrNull, textOf } from '../../../src/toolkit/lenient_values';
import { passengerOf } from '../../accounts/sessions';
import { routeThroughTown } from '../../town/streets';
import type { World } from '../../world';
import { changes } from '../ground/changes';
import { sumOf } from '../order_life/life';
import { conflict, missing, paramOf, requireSame } from '../order_life/requests';
import { orderRecord } from '../orders/orders';
import { type Basket, basketRecord, baskets, currentBasket, openBasket } from './baskets';
import { confirmBasket } from './confirmation';
import { type Line, pricedLine, venueRecord, venuesOf } from './lines';
import { findSource, sources } from './sources';

const BASKET = '/api/kelvo/baskets/:basket';

/**
 * Finds or opens the basket in which the buyer will shop at the venue. Lines from earlier venues
 * stay, so one basket can span several venues of a town.
 */
function bindToVenue(world: World, buyerId: string, body: Fields): Basket {
  const venue = findSource(world, (source) => source.venue.id === body.market_id)?.venue;
  if (!venue) throw missing('VENUE_CURRENTLY_UNAVAILABLE');
  const held = currentBasket(world, buyerId);
  // A buyer without a basket is expected to state null for both.
  const seen = { expected_generation: held?.contextGeneration ?? null, expected_revision: held?.revision ?? null };
  requireSame(body, seen, 'BASKET_REVISION_STALE');
  const isOpen = held && !held.orderId;
  const isSameTown = held?.town.cityId === venue.town.cityId;
  // Lines from another town are not dropped silently. An empty basket, or one that already became
  // an order, simply gives way to a new one.
  if (isOpen && !isSameTown && held.lines.length > 0) throw conflict('KELVO_LEGACY_BASKET_PRESERVED');
  const basket = isOpen && isSameTown ? held : openBasket(world, buyerId, venue.town);
  // Choosing the same venue again leaves generation and revision alone, so what the client holds
  // stays current.
  if (basket.browse.venueId !== venue.id) {
    basket.browse = { venueId: venue.id, generation: basket.browse.generation + 1 };
    basket.revision += 1;
  }
  return basket;
}

/**
 * Adds either a product to be looked for at the venue or a known offer of that venue. Everything
 * that can be refused is checked before the lines change.
 */
function addLine(world: World, basket: Basket, body: Fields): void {
  const { venueId, generation } = basket.browse;
  // Guards against a client that still shows the goods of a venue browsed earlier.
  requireSame(body, { browse_generation: generation, source_venue_id: venueId }, 'KELVO_DISCOVERY_CONTEXT_CHANGED');
  if (body.source_type === 'FIND_FOR_ME') {
    // The product may come from any venue's source; the line takes its details but is tied to the
    // venue being browsed, with no point there.
    const product = findSource(world, ({ productId }) => productId === body.product_id);
    const venue = findSource(world, (source) => source.venue.id === venueId)?.venue;
    if (!product || !venue) throw missing('OFFER_NOT_ELIGIBLE');
    // A decimal comma is accepted: 12,50 becomes 12.50.
    const find = {
      maximumUnitPrice: textOf(body.maximum_unit_price).trim().replace(',', '.'),
      requirements: body.requirements,
    };
    basket.lines.push(
      pricedLine(world.random.uuid(), { ...product, venue, point: null }, body.requested_quantity, find),
    );
    return;
  }
  const source = sources(world).get(textOf(body.offer_id ?? body.observation_id));
  if (!source?.orderable || source.venue.id !== venueId) throw conflict('OFFER_NOT_ELIGIBLE');
  // An offer that has changed since the client saw it is refused, so nobody adds goods on outdated
  // terms.
  if (source.revision !== (body.offer_revision ?? body.source_revision)) throw conflict('OFFER_REVISION_STALE');
  const added = pricedLine(world.random.uuid(), source, body.requested_quantity);
  // Lines to be looked for carry their own price limit and requirements, so they are never merged
  // with an offer.
  const same = basket.lines.find((line) => !line.find && line.source.id === source.id);
  if (!same) basket.lines.push(added);
  else {
    // Adding 2 to a line of 3 gives one line of 5, priced anew as a whole. It keeps its id and its
    // place in the list.
    const sum = (quantityValue(same.quantity) ?? 0n) + (quantityValue(added.quantity) ?? 0n);
    Object.assign(same, pricedLine(same.id, source, quantityString(sum)));
  }
}

/** At today's price; a line whose goods are gone stays as it is, with its blocker. */
function repriced(world: World, line: Line, quantity: unknown = line.quantity): Line {
  // A line to be looked for has no current offer to compare with, so it keeps its stored source.
  const now = line.find ? undefined : sources(world).get(line.source.id);
  return pricedLine(line.id, now?.orderable ? now : line.source, quantity, line.find);
}

/**
 * Obstacles come back as blockers in a normal answer rather than as errors, the wrong city before
 * missing coordinates.
 */
function routePreview(basket: Basket, destination: Fields) {
  const [lat, lon] = [numberOrNull(destination.lat), numberOrNull(destination.lon)];
  if (destination.city_id !== basket.town.cityId) return { blockers: ['DELIVERY_CITY_MISMATCH'] };
  if (lat === null || lon === null) return { blockers: ['DESTINATION_REQUIRED'] };
  const venues = venuesOf(basket.lines);
  // Each venue leads to the next and the last one to the destination: venues A and B give the legs
  // A to B and B to the destination.
  const legs = venues.map(({ position }, at) =>
    routeThroughTown(basket.town, position, venues[at + 1]?.position ?? { lat, lon }),
  );
  // Distance is rounded to a tenth of a kilometre, 1234 m to 1.2, and time goes up to the next
  // full minute, 61 s to 2.
  const route = {
    source: 'server',
    ordered_venues: venues.map(venueRecord),
    polyline: encodePolyline6(legs.flatMap((leg) => leg.line)),
    distance_km: Math.round(sumOf(legs.map((leg) => leg.distanceM)) / 100) / 10,
    duration_min: Math.ceil(sumOf(legs.map((leg) => leg.durationS)) / 60),
  };
  return { blockers: [], route, destination: { address: destination.address, latitude: lat, longitude: lon } };
}

export function registerBaskets(app: FastifyInstance, world: World): void {
  // Another passenger's basket gets the same answer as one that does not exist, so its id reveals
  // nothing.
  const own = (request: FastifyRequest): Basket => {
    const { id } = passengerOf(world, request);
    const basket = baskets(world).find((one) => one.id === paramOf(request, 'basket') && one.buyerId === id);
    if (!basket) throw missing('BASKET_NOT_FOUND');
    return basket;
  };
  // Only the buyer's current basket, not yet ordered and at the revision the client saw, may be
  // changed.
  const editable = (request: FastifyRequest): Basket => {
    const basket = own(request);
    const seen = { context_generation: basket.contextGeneration, expected_revision: basket.revision };
    requireSame(fieldsOf(request.body), seen, 'BASKET_REVISION_STALE');
    if (basket.orderId || basket !== currentBasket(world, basket.buyerId)) throw conflict('BASKET_REVISION_STALE');
    return basket;
  };
  // Call this after the change is complete, as it announces the revision the basket has at that
  // moment.
  const told = (basket: Basket) => {
    changes(world).wake(basket.buyerId, basket.id, basket.revision);
    return basketRecord(world, basket);
  };
  // Wraps a change so that checks come before it and the new revision after it. If the change
  // throws, the revision stays and nobody is woken, so a change must refuse before it alters
  // anything.
  const edit =
    (change: (basket: Basket, body: Fields, request: FastifyRequest) => void) => async (request: FastifyRequest) => {
      const basket = editable(request);
      change(basket, fieldsOf(request.body), request);
      basket.revision += 1;
      return told(basket);
    };
  const lineOf = (basket: Basket, request: FastifyRequest): Line => {
    const line = basket.lines.find(({ id }) => id === paramOf(request, 'line'));
    if (!line) throw missing('BASKET_LINE_NOT_FOUND');
    return line;
  };

  app.get('/api/kelvo/basket', async (request) => {
    const basket = currentBasket(world, passengerOf(world, request).id);
    return basket ? basketRecord(world, basket) : { id: null };
  });
  app.get(BASKET, async (request) => basketRecord(world, own(request)));
  app.post('/api/kelvo/basket/context', async (request) =>
    told(bindToVenue(world, passengerOf(world, request).id, fieldsOf(request.body))),
  );
  // Both paths share one handler; the source_type in the body decides which kind of line is added.
  for (const path of ['lines', 'sourced-lines']) {
    app.post(
      `${BASKET}/${path}`,
      edit((basket, body) => addLine(world, basket, body)),
    );
  }
  app.put(
    `${BASKET}/lines/:line`,
    edit((basket, body, request) => {
      const line = lineOf(basket, request);
      // The null matters: undefined would bring in the default of repriced and quietly keep the
      // old quantity.
      Object.assign(line, repriced(world, line, body.requested_quantity ?? null));
    }),
  );
  app.post(
    `${BASKET}/lines/:line/remove`,
    edit((basket, _, request) => {
      // lineOf throws for an unknown line, so indexOf cannot give -1 here, which would remove the
      // last line instead.
      basket.lines.splice(basket.lines.indexOf(lineOf(basket, request)), 1);
    }),
  );
  app.post(
    `${BASKET}/revalidate`,
    edit((basket) => {
      basket.lines = basket.lines.map((line) => repriced(world, line));
    }),
  );
  app.post(
    `${BASKET}/clear`,
    edit((basket) => {
      basket.lines = [];
      basket.procurement = null;
    }),
  );
  // A preview changes nothing, so it needs ownership but no matching revision.
  app.post(`${BASKET}/route-preview`, async (request) => routePreview(own(request), fieldsOf(request.body)));
  // Confirming demands the same checks as an edit, so the buyer orders exactly the basket last
  // seen.
  app.post(`${BASKET}/confirm`, async (request) =>
    orderRecord(world, confirmBasket(world, editable(request), fieldsOf(request.body))),
  );
}
