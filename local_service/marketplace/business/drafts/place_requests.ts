/*
 * Lets a seller ask for a place in a market, either a vacant stall from the list or one described
 * in words, and turns an approved request into a point of the business. Vacant stalls are not
 * stored: they are worked out from the landmark rows, minus the stalls in the venue's data and the
 * points already registered. The list, save and place_review depend on that same points map, so an
 * approval takes the stall off the list for everyone.
 */
import type { FastifyInstance } from 'fastify';
import { type Fields, fieldsOf, listOf, textOf } from '../../../../src/toolkit/lenient_values';
import type { World } from '../../../world';
import { idOf, namesOf, onSigns } from '../../goods/products';
import { isMarket, VENUES, type Venue } from '../../goods/venues';
import { changes } from '../../ground/changes';
import { conflict, missing, paramOf } from '../../order_life/requests';
import { type Access, businesses } from '../businesses';
import { draftingAccess, forbidden, pageOf, refused, registerDrafts } from './draft_book';

type Place = { id: string; label: string; location_description: string | null };
type PlaceRequest = { venue: Venue; addressing: Fields; evidence: readonly unknown[]; place?: Place };

/**
 * Keyed by the part of a stall label before the dash. The keys are also the rows that vacantPlaces
 * offers, so a new key adds three stalls to each market.
 */
const LANDMARKS: Record<string, string> = {
  A: 'By the main entrance|У главного входа|Назди даромадгоҳи асосӣ|Junto a la entrada principal|Asosiy kirish yonida',
  B: 'Near the tea house|Рядом с чайханой|Назди чойхона|Cerca de la casa de té|Choyxona yonida',
  C: 'By the north entrance|У северного входа|Назди даромадгоҳи шимолӣ|Junto a la entrada norte|Shimoliy kirish yonida',
};

/**
 * Without an explicit id, the id comes from the venue and the label, which lets a stall listed
 * earlier be found again in save. "B-2" takes the text of row B; a label of an unknown row gets a
 * null description.
 */
export function placeAt(venue: Venue, label: string, id = idOf('point', venue.id, label)): Place {
  const landmark = LANDMARKS[label.split('-')[0] ?? ''];
  return { id, label, location_description: landmark ? onSigns(namesOf(landmark), venue.town) : null };
}

/** The stalls of a bazaar where nobody sells yet. */
function vacantPlaces(world: World, venue: Venue): Place[] {
  // Three rows of three stalls: A-1 to C-3, nine labels before the filters.
  const labels = Object.keys(LANDMARKS).flatMap((row) => [1, 2, 3].map((stall) => `${row}-${stall}`));
  return labels
    .filter((label) => !venue.stalls.some(([, taken]) => taken === label))
    .map((label) => placeAt(venue, label))
    .filter(({ id }) => !businesses(world).points.has(id));
}

function marketOf(id: unknown, { business, grant }: Access): Venue {
  // An unknown id, a market in another country and a venue that is no market all get the same
  // MARKET_NOT_FOUND answer.
  const venue = VENUES.find((one) => one.id === id && one.town.countryCode === business.town.countryCode);
  if (!venue || !isMarket(venue)) throw missing('MARKET_NOT_FOUND');
  // A grant without a market scope falls back to the id itself and passes.
  if ((grant.scope?.market_id ?? id) !== id) throw forbidden('MEMBERSHIP_MARKET_SCOPE_DENIED');
  return venue;
}

/** A place that the list lacks is named after what the seller said of it. */
function describedPlace(world: World, { addressing }: PlaceRequest): Place {
  const said = (...keys: string[]) => keys.map((key) => textOf(addressing[key])).filter(Boolean);
  // Row "4" and stall "12" give "4-12", and a row alone gives "4". Failing both, the first filled
  // one of pavilion, sector and landmark is used. An empty label means that the seller said
  // nothing usable, which submit checks for.
  const label = said('row', 'stall').join('-') || said('pavilion', 'sector', 'landmark')[0] || '';
  // The id is new on each call, so submit uses just the label, and the review must store the place
  // that it gets.
  return { id: world.random.uuid(), label, location_description: textOf(addressing.landmark) || null };
}

export function registerPlaceRequests(app: FastifyInstance, world: World): void {
  const book = registerDrafts<PlaceRequest>(app, world, {
    folder: 'market-place-requests',
    idName: 'request_id',
    access: (request) => draftingAccess(world, request, 'business_manage', 'PLACE_DRAFT'),
    shows: ({ data }, { grant }) => (grant.scope?.market_id ?? data.venue.id) === data.venue.id,
    wire: ({ data: { venue, addressing, evidence, place } }) => ({
      market_id: venue.id,
      data: { addressing, evidence, existing_point_id: place?.id ?? null, point_snapshot: place },
    }),
    editable: ['DRAFT', 'REJECTED'],
    save(request, access) {
      const body = fieldsOf(request.body);
      const venue = marketOf(body.market_id, access);
      // Looked up afresh at each save, since a stall may have been taken after it was listed.
      // Without existing_point_id the place stays undefined and the addressing has to describe it.
      const place = vacantPlaces(world, venue).find(({ id }) => id === body.existing_point_id);
      if (body.existing_point_id && !place) throw conflict('MARKET_PLACE_NOT_AVAILABLE');
      return { venue, place, addressing: fieldsOf(body.addressing), evidence: listOf(body.evidence) };
    },
    commands: {
      submit: {
        from: ['DRAFT'],
        to: 'SUBMITTED',
        run({ data }) {
          if (!data.place && !describedPlace(world, data).label) throw refused('LOCATION_EVIDENCE_REQUIRED');
        },
      },
      withdraw: { from: ['DRAFT', 'SUBMITTED', 'REJECTED'], to: 'WITHDRAWN' },
    },
  });

  app.get('/api/kelvo/businesses/:business/markets/:market/available-places', async (request) => {
    const venue = marketOf(
      paramOf(request, 'market'),
      draftingAccess(world, request, 'business_manage', 'PLACE_DRAFT'),
    );
    const term = textOf(fieldsOf(request.query).q).toLowerCase();
    // An empty term is contained in any text, so it returns the whole list.
    const found = vacantPlaces(world, venue).filter(({ label, location_description }) =>
      `${label} ${location_description}`.toLowerCase().includes(term),
    );
    return { market_id: venue.id, ...pageOf(found, request) };
  });

  world.operations.add(
    'place_review',
    "Decides the newest submitted request for a market place (or the one with this id); approved, it becomes the business's point",
    { approve: true, reason: 'Checked on site' },
    ({ id, approve = true, reason = approve ? 'Checked on site' : 'The place could not be found' }) => {
      const request = book.inState('SUBMITTED', id);
      if (!approve) return book.move(request, 'REJECTED', reason);
      const { data, businessId } = request;
      const place = data.place ?? describedPlace(world, data);
      const { points } = businesses(world);
      // Two submitted requests may name the same stall; the first approval registers it and the
      // second stops here, before anything is written.
      if (points.has(place.id)) throw conflict('MARKET_PLACE_NOT_AVAILABLE');
      // Kept on the request so that its record shows the id and snapshot of the point created,
      // also for a place described in words.
      data.place = place;
      points.set(place.id, { id: place.id, businessId, label: place.label, venue: data.venue });
      changes(world).mapChanged();
      return book.move(request, 'APPROVED', reason);
    },
  );
}
