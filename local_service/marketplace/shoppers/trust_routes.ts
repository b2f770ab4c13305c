import type { FastifyInstance, FastifyRequest } from 'fastify';
import { fieldsOf, textOf } from '../../../src/toolkit/lenient_values';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import type { Shopper } from '../order_life/life';
import { conflict, lifeOfRequest, ownLife, paramOf, requireSame } from '../order_life/requests';
import { collectionAt, isGathered } from './collections';

const MOST_TRUSTED = 3;
const LONGEST_REVIEW = 500;

/** What one buyer thinks of a market shopper who has collected for them. */
type Regard = {
  venueId: string;
  shopper: Shopper;
  trusted: boolean;
  trustRevision: number;
  rating: number | null;
  reviewRevision: number;
};

const create = () => new Map<string, Regard[]>();

function regardOf(world: World, buyerId: string, venueId: string, shopper: Shopper): Regard {
  const own = world.part(create).get(buyerId) ?? [];
  const known = own.find((regard) => regard.shopper.id === shopper.id);
  if (known) return known;
  const regard = { venueId, shopper, trusted: false, trustRevision: 0, rating: null, reviewRevision: 0 };
  world.part(create).set(buyerId, [...own, regard]);
  return regard;
}

export const trustedAt = (world: World, buyerId: string, venueId: unknown): Regard[] =>
  (world.part(create).get(buyerId) ?? []).filter((regard) => regard.trusted && regard.venueId === venueId);

function setTrust(regard: Regard, trusted: boolean) {
  Object.assign(regard, { trusted, trustRevision: regard.trustRevision + 1 });
  return { revision: regard.trustRevision };
}

export function registerTrust(app: FastifyInstance, world: World): void {
  /** The shopper of the path, who must have collected the order that the body names. */
  function qualified(request: FastifyRequest): Regard {
    const life = ownLife(world, request, ({ id }) => id === fieldsOf(request.body).order_id);
    const collection = collectionAt(life, paramOf(request, 'venue'));
    if (collection?.shopper.id !== paramOf(request, 'driver') || !isGathered(collection))
      throw conflict('QUALIFIED_COLLECTION_REQUIRED');
    return regardOf(world, life.buyerId, collection.venueId, collection.shopper);
  }

  app.get('/api/kelvo/orders/:order/venue-groups/:group/zemra-feedback', async (request) => {
    const life = lifeOfRequest(world, request);
    const venue = life.venues.find(({ groupId }) => groupId === paramOf(request, 'group'));
    const collection = venue && collectionAt(life, venue.id);
    if (!collection || !isGathered(collection)) return { qualified: false };
    const regard = regardOf(world, life.buyerId, collection.venueId, collection.shopper);
    return {
      qualified: true,
      driver_id: regard.shopper.id,
      trust_active: regard.trusted,
      trust_revision: regard.trustRevision,
      review_revision: regard.reviewRevision,
    };
  });

  app.get('/api/kelvo/zemra/trusted', async (request) => {
    const { venue_id } = fieldsOf(request.query);
    const relations = trustedAt(world, passengerOf(world, request).id, venue_id).map((regard) => ({
      relation_id: regard.shopper.id,
      driver_id: regard.shopper.id,
      public_name: regard.shopper.name,
      availability: 'FREE',
      can_select: true,
      revision: regard.trustRevision,
      statistics: { rating: regard.rating },
    }));
    return { venue_id, relations };
  });

  app.post('/api/kelvo/zemra/reviews/:venue/:driver', async (request) => {
    const body = fieldsOf(request.body);
    const regard = qualified(request);
    requireSame(body, { expected_revision: regard.reviewRevision }, 'REVISION_STALE');
    const rating = [1, 2, 3, 4, 5].find((stars) => stars === body.rating);
    if (!rating || textOf(body.review).length > LONGEST_REVIEW) throw new Refusal(422, { code: 'REVIEW_INVALID' });
    regard.rating = rating;
    return { revision: ++regard.reviewRevision };
  });

  app.post('/api/kelvo/zemra/trusted/:venue/:driver', async (request) => {
    const body = fieldsOf(request.body);
    const trusted = trustedAt(world, passengerOf(world, request).id, paramOf(request, 'venue'));
    const relationOf = (driver: unknown, revision: unknown) => {
      const regard = trusted.find(({ shopper, trustRevision }) => shopper.id === driver && trustRevision === revision);
      if (!regard) throw conflict('REVISION_STALE');
      return regard;
    };
    if (body.operation !== 'ADD')
      return setTrust(relationOf(paramOf(request, 'driver'), body.expected_revision), false);
    const regard = qualified(request);
    requireSame(body, { expected_revision: regard.trustRevision }, 'REVISION_STALE');
    if (body.replace_driver_id) setTrust(relationOf(body.replace_driver_id, body.replace_revision), false);
    else if (!regard.trusted && trusted.length >= MOST_TRUSTED) throw conflict('ZEMRA_TRUST_LIMIT_REACHED');
    return setTrust(regard, true);
  });
}
