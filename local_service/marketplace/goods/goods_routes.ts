/*
 * Registers the HTTP routes for browsing towns, markets, offers, observations and the map, plus an
 * operation that changes an offer. Each request passes through askedIn, which calls passengerOf
 * and merges the request's fields into one record; a read function then answers from that record.
 * The lookups throw a refusal when nothing matches, so the code after them can rely on a venue or
 * source. The longer lists are built in listing.ts, the shorter ones are cut by windowOf.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Fields, fieldsOf, textOf } from '../../../src/toolkit/lenient_values';
import { passengerOf } from '../../accounts/sessions';
import type { World } from '../../world';
import { lineRecord, pricedLine } from '../baskets/lines';
import { findSource, type Source, sources } from '../baskets/sources';
import { conflict, missing } from '../order_life/requests';
import { isNamed, offersPage, placesPage, sourcesById, sourcesPage, VALID_MS } from './listing';
import { PICTURE, productPicture, takenPhotos } from './pictures';
import { mentions, productOf } from './products';
import { changeSource, publicSource, stockVenues } from './stock';
import { publicVenue, SHOPPING_TOWNS, shoppersOf, VENUES, type Venue } from './venues';

function venueOf(id: unknown): Venue {
  const venue = VENUES.find((one) => one.id === id);
  if (!venue) throw missing('VENUE_CURRENTLY_UNAVAILABLE');
  return venue;
}

function sourceOf(world: World, id: unknown): Source {
  const source = sources(world).get(textOf(id));
  if (!source) throw missing('OFFER_NOT_ELIGIBLE');
  return source;
}

/**
 * Answers with a photo a seller has taken or, failing that, with the picture drawn for the
 * product. The two have the same shape: width, height and a JPEG buffer.
 */
export function thumbnail(world: World, asked: Fields) {
  const source = sourceOf(world, asked.id);
  const product = productOf(source);
  const taken = takenPhotos(world).get(textOf(asked.photo_id));
  const shown = taken ?? (product && { ...PICTURE, picture: productPicture(product) });
  // The photo must be the one the source now names. Without this comparison, the id of another
  // source's photo would be answered with that photo, because the lookup above goes by photo id
  // alone.
  if (!shown || asked.photo_id !== source.terms.photo_evidence_id) throw missing('PHOTO_THUMBNAIL_UNAVAILABLE');
  // The caller has to name the revision it has seen. A missing one becomes NaN, which equals
  // nothing, and is refused like an old one.
  if (Number(asked.revision) !== source.revision) throw conflict('OFFER_REVISION_STALE');
  const { picture, ...size } = shown;
  return {
    ...size,
    source_type: source.type,
    source_id: source.id,
    source_revision: source.revision,
    photo_evidence_id: asked.photo_id,
    evidence_renewed: false,
    content_type: 'image/jpeg',
    byte_length: picture.length,
    content_base64: picture.toString('base64'),
    server_time: world.clock.iso(),
    valid_until: world.clock.iso(VALID_MS),
  };
}

/**
 * Pages by plain offset, 20 items unless a limit is given. Of 45 items, offset 20 gives items 20
 * to 39 and next_offset 40; offset 40 gives the last five and null.
 */
export function windowOf<Item>(all: Item[], asked: Fields) {
  const start = Number(asked.offset) || 0;
  const end = start + (Number(asked.limit) || 20);
  return { items: all.slice(start, end), next_offset: end < all.length ? end : null };
}

/**
 * Keys are route paths below /api/kelvo, and their :id parts arrive as fields of the record.
 * Handlers may throw refusals and return plain values; registerGoods wraps each in an async route.
 */
const READS: Record<string, (world: World, asked: Fields) => unknown> = {
  '/onboarding/cities': (_, asked) =>
    SHOPPING_TOWNS.filter((town) => town.countryCode === asked.country_code && mentions([town.cityCode], asked.q)).map(
      (town) => ({
        id: town.cityId,
        country_code: town.countryCode,
        city_code: town.cityCode,
        city_name: town.cityName,
        display_name: town.cityName,
      }),
    ),
  '/markets': (world, asked) =>
    windowOf(
      VENUES.filter(({ town }) =>
        asked.city_id ? town.cityId === asked.city_id : town.countryCode === asked.country_code,
      ).filter(({ names }) => mentions(Object.values(names), asked.q)),
      asked,
    ).items.map((venue) => publicVenue(world, venue)),
  '/markets/:id': (world, { id }) => publicVenue(world, venueOf(id)),
  '/offers': offersPage,
  '/offers/:id': (world, { id }) => publicSource(world, sourceOf(world, id)),
  '/offers/:id/quantity-preview': (world, { id, requested_quantity }) =>
    lineRecord(pricedLine('preview', sourceOf(world, id), requested_quantity)),
  '/offers/:id/primary-photo/thumbnail': thumbnail,
  '/zemra/observations/:id/photo/thumbnail': thumbnail,
  '/zemra/profiles': (_, asked) => windowOf(shoppersOf(venueOf(asked.venue_id)), asked).items,
  '/zemra/observations': (world, asked) => {
    // A source without a trading point is an observer's find, which offersPage leaves out for the
    // same reason.
    const finds = sourcesById(world).filter(
      (source) =>
        source.venue.id === asked.venue_id &&
        !source.point &&
        source.terms.observer_id === asked.observer_id &&
        isNamed(source, asked.query),
    );
    // The window is cut before publicSource runs, so only the sources on this page are converted.
    const { items, next_offset } = windowOf(finds, asked);
    return { results: items.map((source) => publicSource(world, source)), next_offset };
  },
};

export function registerGoods(app: FastifyInstance, world: World): void {
  // Runs before the routes are added, so they are not there to be asked before the venues are
  // stocked.
  stockVenues(world);
  const askedIn = (request: FastifyRequest): Fields => {
    // The result is not used; the call stands first so that a throw from it ends the request
    // before its fields are read.
    passengerOf(world, request);
    // Later spreads win: the path beats the body, and the body beats the query. For /offers/a?id=b
    // the id is a, so a query cannot redirect a route to another record.
    return { ...fieldsOf(request.query), ...fieldsOf(request.body), ...fieldsOf(request.params) };
  };

  for (const [path, read] of Object.entries(READS)) {
    app.get(`/api/kelvo${path}`, async (request) => read(world, askedIn(request)));
  }
  app.post('/api/kelvo/commerce-map/search', async (request) => placesPage(world, askedIn(request)));
  app.post('/api/kelvo/commerce-map/market-sources', async (request) => {
    const asked = askedIn(request);
    return sourcesPage(world, venueOf(asked.venue_id), asked);
  });

  world.operations.add(
    'market_offer_change',
    'A seller changes the price of an offer or sells out; the offer is named by its id, else the first of that product',
    { product: 'Apples', unit_price: '14.50', orderable: true },
    ({ id, product, unit_price, orderable }) => {
      const source = sourceOf(world, id ?? findSource(world, (one) => isNamed(one, product))?.id);
      changeSource(world, source, { unit_price, orderable });
      // Looked up again by id, so that the reply shows what is stored after the change even if the
      // change put a new object in place of the old.
      return publicSource(world, sourceOf(world, source.id));
    },
  );
}
