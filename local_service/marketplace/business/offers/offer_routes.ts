/*
 * Serves a seller's listings from draft to publication, with photos, freshness and moderation.
 * Seller changes to an existing offer run through command, which settles access, helper scope and
 * revision before the handler acts; new offers and duplicates go through draft. Both paths end in
 * revise, which raises the revision and updates what buyers see. Supplemental photos live in a map
 * made at registration, primary ones in the shared takenPhotos.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { z } from 'zod';
import { type Fields, fieldsOf, listOf, textOf } from '../../../../src/toolkit/lenient_values';
import { passengerOf } from '../../../accounts/sessions';
import { Refusal } from '../../../refusal';
import { sha256 } from '../../../sha256';
import type { World } from '../../../world';
import { sources } from '../../baskets/sources';
import { windowOf } from '../../goods/goods_routes';
import { isNamed } from '../../goods/listing';
import { shrunk, takenPhotos } from '../../goods/pictures';
import { VENUES } from '../../goods/venues';
import { conflict, missing, paramOf } from '../../order_life/requests';
import { type Access, accessOf, BAHOR, businesses } from '../businesses';
import { catalogue, DIMENSIONS, policyAskedFor } from './catalogue';
import { blockersOf, freshnessOf, isOrderable, type Offer, offers, offersOf, revise } from './offers';
import { registerPointTerms } from './point_terms';

const ROOT = '/api/kelvo/businesses/:business/offers';
const LARGEST_PHOTO = 2 * 1024 * 1024;
const ARRIVAL_MS = 7 * 86_400_000;

const invalid = (code: string) => new Refusal(422, { code });

/**
 * What a seller must state when saving. The price stays a string and needs a digit above zero and
 * at most six decimals: 0.50 passes, 0.00 and .5 don't.
 */
const factsSchema = z.object({
  listing: z.looseObject({ title: z.string().trim().min(1) }),
  unit_price: z.string().regex(/^(?=.*[1-9])\d+(\.\d{1,6})?$/),
  currency_code: z.string(),
  availability: z.enum(['AVAILABLE', 'UNAVAILABLE', 'SOLD_OUT']),
  attributes: z.unknown().optional(),
  batch_reference: z.string().nullish(),
  expiry_date: z.string().nullish(),
});

/**
 * A failed parse leaves facts undefined, which can't match the town's currency, so one check
 * covers both bad fields and a foreign currency.
 */
function factsOf(body: Fields, { business }: Access) {
  const facts = factsSchema.safeParse(body).data;
  if (facts?.currency_code !== business.town.currency.code) throw invalid('SELLER_LISTING_FIELDS_REQUIRED');
  return facts;
}

/** Saving says that price and availability hold now. */
const SAVED = { PRICE: 'CURRENT', AVAILABILITY: 'CURRENT' } as const;

/**
 * The limit applies to the decoded bytes, and exactly 2 MiB still passes. Buffer.from skips
 * characters outside base64 instead of throwing, so it is the hash that catches a damaged upload.
 */
function photoOf(body: Fields): Buffer {
  const photo = Buffer.from(textOf(body.content_base64), 'base64');
  if (photo.length > LARGEST_PHOTO) throw invalid('OFFER_IMAGE_TOO_LARGE');
  if (sha256(photo) !== body.sha256) throw invalid('OFFER_IMAGE_INVALID');
  return photo;
}

/** A temporary helper may do only what the grant's actions name. */
function requireAuthority({ grant: { scope } }: Access, helperAction = ''): void {
  // Grants without a scope, or with another mode, pass whatever the action.
  if (scope?.mode === 'ASSISTED_ONBOARDING' && !scope.actions.includes(helperAction)) {
    throw new Refusal(403, { code: 'HELPER_DRAFT_SCOPE_REQUIRED' });
  }
}

const placeOf = ({ businessId, pointId, draftMarketId }: Offer) => ({
  business_id: businessId,
  trading_point_id: pointId,
  draft_market_id: draftMarketId,
});

const offerWire = (offer: Offer) => ({
  ...placeOf(offer),
  id: offer.id,
  status: offer.status,
  current_revision: offer.revision,
  published_revision: offer.publishedRevision,
  current_policy: offer.policy,
  checklist: { name: offer.policy.name, blockers: blockersOf(offer) },
  policy_blockers: [],
  data: offer.data,
});

const isCalled = ({ policy, data }: Offer, words: unknown) =>
  isNamed({ productId: policy.id ?? '', terms: { listing: data.listing } }, words);

export function registerOffers(app: FastifyInstance, world: World): void {
  registerPointTerms(app, world);
  // Offers hold just the ids; the bytes stay here for the life of the app, even after a seller
  // drops a photo. The photo route therefore looks at the offer's ids before it serves one.
  const supplementalPhotos = new Map<string, Buffer>();

  function offerAccess(request: FastifyRequest) {
    const offer = offersOf(world, paramOf(request, 'business')).find(({ id }) => id === paramOf(request, 'offer'));
    // The offer is looked up first because its point is part of the access question. Its absence
    // is reported only afterwards, so a caller whom accessOf refuses doesn't learn whether the
    // offer exists.
    const access = accessOf(world, request, 'offers_manage', offer?.pointId);
    if (!offer) throw missing('OFFER_NOT_FOUND');
    return { offer, access };
  }

  function ownPoint(request: FastifyRequest, id: unknown) {
    const { business } = accessOf(world, request, 'offers_manage', textOf(id));
    const point = businesses(world).points.get(textOf(id));
    // An unknown point fails here as well, since undefined matches no business id.
    if (point?.businessId !== business.id) throw missing('POINT_NOT_FOUND');
    return point;
  }

  // Revision 0 is a starting value: revise raises it to 1 and writes the first history entry.
  // Being UNPUBLISHED, the draft stays out of the buyers' sources.
  function draft(
    of: Pick<Offer, 'businessId' | 'pointId' | 'draftMarketId' | 'policy'>,
    facts: z.infer<typeof factsSchema>,
  ) {
    const data = { ...facts, supplemental_photo_ids: [], moderation: { state: 'ACTIVE' } };
    const blank = { revision: 0, publishedRevision: null, photoId: null, labels: [], history: [] };
    // The order of the spreads matters. A duplicate passes a whole offer as "of", and what follows
    // must replace its id, status, photo, labels, freshness and history.
    return revise(world, { ...of, ...blank, id: world.random.uuid(), status: 'UNPUBLISHED', data, freshness: SAVED });
  }

  type Command = { offer: Offer; body: Fields; access: Access; request: FastifyRequest };
  // Registers one change to an offer: an empty path becomes a PUT on the offer itself, the others
  // a POST below it. The handlers run without awaiting, so no other request gets in between the
  // revision check and the write.
  function command(path: string, helperAction: string | undefined, act: (command: Command) => Offer) {
    app[path ? 'post' : 'put'](`${ROOT}/:offer${path}`, async (request) => {
      const { offer, access } = offerAccess(request);
      const body = fieldsOf(request.body);
      requireAuthority(access, helperAction);
      // The comparison is strict, so a missing revision conflicts, and so does the text "3"
      // against the number 3.
      if (body.expected_revision !== offer.revision) throw conflict('kelvo_revision_conflict');
      return offerWire(act({ offer, body, access, request }));
    });
  }

  app.get('/api/kelvo/catalog/:collection', async (request) => {
    passengerOf(world, request);
    // Path parameters are spread last, so a query can't replace the collection.
    const asked = { ...fieldsOf(request.query), ...fieldsOf(request.params) };
    return windowOf(catalogue(asked), asked).items;
  });

  app.get(ROOT, async (request) => {
    const asked = fieldsOf(request.query);
    const { business } = accessOf(world, request, 'offers_manage', textOf(asked.trading_point_id));
    // A place left out means null rather than any place: without trading_point_id, offers bound to
    // a point are filtered out. A status left out matches whatever the offer has.
    const found = offersOf(world, business.id).filter(
      (offer) =>
        offer.pointId === (asked.trading_point_id ?? null) &&
        offer.draftMarketId === (asked.draft_market_id ?? null) &&
        offer.status === (asked.status ?? offer.status) &&
        isCalled(offer, asked.q),
    );
    return windowOf(found, asked).items.map(offerWire);
  });

  app.post(ROOT, async (request) => {
    const body = fieldsOf(request.body);
    const access = accessOf(world, request, 'offers_manage');
    requireAuthority(access, 'CATALOG_DRAFT');
    // With a known market the offer starts without a point, and a point sent along is ignored. It
    // can't be published until /initial-place binds it to one.
    const market = VENUES.find(({ id }) => id === body.draft_market_id);
    const pointId = market ? null : ownPoint(request, body.trading_point_id).id;
    const place = { businessId: access.business.id, pointId, draftMarketId: market?.id ?? null };
    // The first goods come first, so that the new offer heads the list.
    offersOf(world, place.businessId);
    return offerWire(draft({ ...place, policy: policyAskedFor(body) }, factsOf(body, access)));
  });

  app.get(`${ROOT}/:offer`, async (request) => offerWire(offerAccess(request).offer));
  app.get(`${ROOT}/:offer/revisions`, async (request) => offerAccess(request).offer.history);
  app.get(`${ROOT}/:offer/preview`, async (request) => {
    const { offer } = offerAccess(request);
    return {
      ...placeOf(offer),
      revision: offer.revision,
      freshness: freshnessOf(offer),
      blockers: blockersOf(offer),
      active_today: isOrderable(offer),
    };
  });

  command('', 'CATALOG_DRAFT', ({ offer, body, access }) => {
    const kept = listOf(body.supplemental_photo_ids ?? offer.data.supplemental_photo_ids);
    // Photos can be dropped here but not added or reordered, because the filter walks the offer's
    // own ids. With a, b, c stored and c, a, x sent, a and c remain. Leaving the field out keeps
    // them all.
    const supplemental_photo_ids = offer.data.supplemental_photo_ids.filter((id) => kept.includes(id));
    const data = { ...offer.data, ...factsOf(body, access), supplemental_photo_ids };
    // Saving renews price and availability; photo, batch and expiry keep the state they had.
    return revise(world, offer, { data, freshness: { ...offer.freshness, ...SAVED } });
  });

  command('/state', undefined, ({ offer, body }) => {
    const status = z.enum(['PUBLISHED', 'PAUSED', 'ARCHIVED', 'UNPUBLISHED']).safeParse(body.status).data;
    if (!status) throw invalid('OFFER_STATE_INVALID');
    // The seller is told one reason at a time, in the order of blockersOf: the point, then
    // moderation, then freshness.
    const [blocker] = blockersOf(offer);
    // Buyers see paused offers too, so pausing an unpublished or archived one must meet the same
    // rules as publishing. Pausing a published one goes through despite blockers, as do archiving
    // and unpublishing.
    const comesIntoView = status === 'PUBLISHED' || (status === 'PAUSED' && offer.status !== 'PUBLISHED');
    if (comesIntoView && blocker) throw conflict(blocker);
    return revise(world, offer, { status });
  });

  command('/freshness', undefined, ({ offer, body }) => {
    const dimension = DIMENSIONS.find((one) => one === body.dimension);
    // A photo can't be confirmed by word alone; that takes a new picture through /primary-photo.
    // Unknown dimensions get the same refusal.
    if (!dimension || dimension === 'PHOTO') throw invalid('CURRENT_APP_CAMERA_REQUIRED');
    const arrival = { kind: 'NEW_ARRIVAL', at: world.clock.iso(), expires_at: world.clock.iso(ARRIVAL_MS) };
    // A confirmed arrival replaces the earlier labels with one that ends seven days from now.
    // Without the confirmation they stay as they were.
    const labels = body.confirm_new_arrival ? [arrival] : offer.labels;
    return revise(world, offer, { labels, freshness: { ...offer.freshness, [dimension]: 'CURRENT' } });
  });

  command('/primary-photo', 'PHOTO_DRAFT', ({ offer, body }) => {
    if (fieldsOf(body.app_capture).source !== 'CURRENT_APP_CAMERA') throw invalid('CURRENT_APP_CAMERA_REQUIRED');
    const photoId = world.random.uuid();
    // photoOf throws before anything is stored, so a refused upload leaves the offer and its old
    // photo as they were.
    takenPhotos(world).set(photoId, shrunk(photoOf(body), 256, 'OFFER_IMAGE_INVALID'));
    return revise(world, offer, { photoId, freshness: { ...offer.freshness, PHOTO: 'CURRENT' } });
  });

  command('/supplemental-photo', 'PHOTO_DRAFT', ({ offer, body }) => {
    const before = offer.data.supplemental_photo_ids;
    // With a limit of 3, an offer holding two photos takes a third, and the next is refused before
    // its bytes are decoded.
    if (before.length >= offer.policy.supplemental_photo_limit) throw conflict('SUPPLEMENTAL_PHOTO_LIMIT_REACHED');
    const id = world.random.uuid();
    // Stored as sent, without the shrinking that a primary photo gets.
    supplementalPhotos.set(id, photoOf(body));
    return revise(world, offer, { data: { ...offer.data, supplemental_photo_ids: [...before, id] } });
  });

  command('/duplicate', 'CATALOG_DRAFT', ({ offer, access }) => {
    // Goods taken in from a source have an empty listing, while factsOf demands a title, so the
    // policy's name fills in. A title the seller has given overrides it.
    const listing = { title: offer.policy.name, ...offer.data.listing };
    // Parsing the facts again strips the photo ids and the moderation state, so a copy of a
    // restricted offer starts as ACTIVE with no pictures.
    return draft(offer, factsOf({ ...offer.data, listing }, access));
  });

  command('/resubmit', undefined, ({ offer }) => {
    if (offer.data.moderation.state === 'ACTIVE') throw conflict('OFFER_NOT_RESTRICTED');
    // UNDER_REVIEW still keeps the offer from buyers, as would another state than ACTIVE;
    // market_listing_review can lift it.
    return revise(world, offer, { data: { ...offer.data, moderation: { state: 'UNDER_REVIEW' } } });
  });

  command('/initial-place', undefined, ({ offer, body, request }) => {
    // Access is asked anew for the chosen point, because the offer had none when command checked
    // it.
    const point = ownPoint(request, body.trading_point_id);
    if (offer.pointId) throw conflict('OFFER_INITIAL_PLACE_ALREADY_BOUND');
    if (point.venue.id !== offer.draftMarketId) throw conflict('EXACT_ASSOCIATED_TRADING_POINT_REQUIRED');
    // Clearing the market in the same revision leaves the offer with one place, the point.
    return revise(world, offer, { pointId: point.id, draftMarketId: null });
  });

  app.get('/api/kelvo/offers/:offer/supplemental-photos/:photo', async (request, reply) => {
    passengerOf(world, request);
    const [id, photoId] = [paramOf(request, 'offer'), paramOf(request, 'photo')];
    // Buyers get a photo while sources holds the offer and the offer still lists the photo. A
    // hidden offer, an unknown one and a dropped photo all end in the same refusal.
    const isShown = sources(world).has(id) && offers(world).get(id)?.data.supplemental_photo_ids.includes(photoId);
    const photo = isShown && supplementalPhotos.get(photoId);
    if (!photo) throw missing('PHOTO_NOT_FOUND');
    // 0x89 is the first byte of the PNG signature; other pictures are sent as JPEG.
    return reply.type(photo[0] === 0x89 ? 'image/png' : 'image/jpeg').send(photo);
  });

  function newestCalled(title: string): Offer {
    // Called for its effect: it takes this business's initial goods into offers, so that they can
    // be found by name. The search itself then covers the offers of other businesses too.
    offersOf(world, BAHOR.id);
    const offer = [...offers(world).values()].reverse().find((one) => isCalled(one, title));
    if (!offer) throw new Refusal(404, 'No listing has this name.');
    return offer;
  }

  world.operations.add(
    'market_listing_review',
    'A reviewer decides on the newest listing of this name: ACTIVE, UNDER_REVIEW, BLOCKED_BY_ADMIN or BLOCKED_BY_POLICY',
    { title: 'Apples', state: 'BLOCKED_BY_ADMIN' },
    ({ title, state }) => {
      const offer = newestCalled(title);
      return offerWire(revise(world, offer, { data: { ...offer.data, moderation: { state } } }));
    },
  );
  world.operations.add(
    'market_listing_ages',
    `A fact of the newest listing of this name is no longer fresh: ${DIMENSIONS.join(', ')}`,
    { title: 'Apples', dimension: 'PRICE' },
    ({ title, dimension }) => {
      const offer = newestCalled(title);
      // Ageing a dimension that the policy doesn't require still makes a revision but blocks
      // nothing.
      return offerWire(revise(world, offer, { freshness: { ...offer.freshness, [dimension]: 'EXPIRED' } }));
    },
  );
}
