/*
 * Serves businesses, their trading points and a person's memberships over HTTP, with the functions
 * that put these records into wire form. Each handler finds the signed-in person through the
 * session, then reads or changes the shared Businesses object. What a person sees follows from
 * their memberships: an active grant opens a business, an invitation lets its business be viewed,
 * and accepting the invitation makes the membership active.
 */
import type { FastifyInstance } from 'fastify';
import { fieldsOf, textOf } from '../../../src/toolkit/lenient_values';
import { people } from '../../accounts/people';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { SHOPPING_TOWNS } from '../goods/venues';
import { requireRevision } from '../ground/revisions';
import { conflict, missing, paramOf } from '../order_life/requests';
import { accessOf, type Business, businesses, type Membership, type Point, pickupOf } from './businesses';

export const businessWire = ({ id, revision, ownerId, name, description, town, verified }: Business) => ({
  id,
  current_revision: revision,
  owner_user_id: ownerId,
  name,
  description,
  status: 'ACTIVE',
  verification_status: verified ? 'APPROVED' : 'UNDER_REVIEW',
  country_code: town.countryCode,
  city_id: town.cityId,
});

export const pointWire = ({ id, businessId, label, venue }: Point) => ({
  id,
  business_id: businessId,
  label,
  market_id: venue.id,
  market_name: venue.name,
  pickup: pickupOf({ id, label }),
  status: 'ACTIVE',
  country_code: venue.town.countryCode,
  city_id: venue.town.cityId,
});

/**
 * The name is looked up at each call rather than stored in the membership. For a person who isn't
 * found it is undefined, and the field then drops out of the JSON.
 */
export const membershipWire = (world: World, membership: Membership) => ({
  id: membership.id,
  current_revision: membership.revision,
  business_id: membership.businessId,
  user_id: membership.personId,
  display_name: people(world).get(membership.personId)?.fullName,
  role: membership.role,
  status: membership.status,
  permissions: membership.permissions,
  trading_point_id: membership.pointId,
  grant_scope: membership.scope,
});

export function registerBusinesses(app: FastifyInstance, world: World): void {
  const all = businesses(world);

  app.get('/api/kelvo/businesses', async (request) => {
    const person = passengerOf(world, request);
    // Goes by active grants within their time, so a business that has merely invited the person
    // isn't in this list, though it can be opened by its id.
    return [...all.all.values()].filter(({ id }) => all.grantOf(person.id, id)).map(businessWire);
  });

  app.post('/api/kelvo/businesses', async (request) => {
    const ownerId = passengerOf(world, request).id;
    const body = fieldsOf(request.body);
    const town = SHOPPING_TOWNS.find(({ cityId }) => cityId === body.city_id);
    const name = textOf(body.name).trim();
    // A name of spaces alone is trimmed to nothing and refused, as is a city that isn't among the
    // shopping towns.
    if (!name || !town) throw new Refusal(422, { code: 'BUSINESS_FACTS_REQUIRED' });
    const description = textOf(body.description) || null;
    // Adding also creates the owner's membership, without which the new business wouldn't show in
    // its owner's own list. It starts unverified.
    return businessWire(all.add({ id: world.random.uuid(), ownerId, name, description, town, verified: false }));
  });

  // Whoever is invited may see by whom.
  app.get('/api/kelvo/businesses/:business', async (request) => {
    const business = all.all.get(paramOf(request, 'business'));
    const { id } = passengerOf(world, request);
    // An invitation isn't an active grant, so accessOf alone would turn the invited person away.
    // The id is compared with the found business, so an unknown one matches no membership and
    // falls through to accessOf, which reports it missing.
    const isInvited = [...all.memberships.values()].some(
      ({ personId, businessId, status }) => personId === id && businessId === business?.id && status === 'INVITED',
    );
    return businessWire(business && isInvited ? business : accessOf(world, request, 'business_view').business);
  });

  app.get('/api/kelvo/businesses/:business/trading-points', async (request) => {
    const { business, grant } = accessOf(world, request, 'points_view');
    // A grant without a point shows all of the business's points, since each id is then compared
    // with itself. A grant for one point leaves just that one.
    return all
      .pointsOf(business.id)
      .filter(({ id }) => (grant.pointId ?? id) === id)
      .map(pointWire);
  });

  app.get('/api/kelvo/memberships', async (request) => {
    const person = passengerOf(world, request);
    // No filter by status: invitations have to appear here so that they can be accepted, and
    // revoked memberships are listed too.
    return [...all.memberships.values()]
      .filter(({ personId }) => personId === person.id)
      .map((one) => membershipWire(world, one));
  });

  app.post('/api/kelvo/memberships/:membership/accept', async (request) => {
    const membership = all.memberships.get(paramOf(request, 'membership'));
    // An unknown membership and somebody else's get the same answer, so the reply doesn't reveal
    // that the id exists.
    if (membership?.personId !== passengerOf(world, request).id) throw missing('MEMBERSHIP_NOT_FOUND');
    requireRevision(fieldsOf(request.body).expected_revision, membership.revision);
    // Accepting twice fails here, and a revoked membership can't be brought back this way.
    if (membership.status !== 'INVITED') throw conflict('MEMBERSHIP_NOT_INVITED');
    return membershipWire(
      world,
      all.reviseMember(membership, { status: 'ACTIVE' }, textOf(fieldsOf(request.body).reason)),
    );
  });
}
