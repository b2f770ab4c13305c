/*
 * Serves the memberships of a business: listing, inviting, changing a grant, revoking and reading
 * history. The handlers reach the business through businessOf, which asks for the members_manage
 * permission, and membersOf narrows the shared memberships to it. New and changed grants pass
 * through grantIn before anything is written, and writes carry a reason taken from the body.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { membershipRecord } from '../../../src/marketplace/business/business_records';
import { staffGrant } from '../../../src/marketplace/business/staff/staff_grant';
import { type Fields, fieldsOf, textOf } from '../../../src/toolkit/lenient_values';
import { people } from '../../accounts/people';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { idOf } from '../goods/products';
import { requireRevision } from '../ground/revisions';
import { conflict, missing, paramOf } from '../order_life/requests';
import { membershipWire } from './business_routes';
import { accessOf, type Business, businesses, type Membership } from './businesses';

const MEMBERS = '/api/kelvo/businesses/:business/members';

const grantBody = membershipRecord.pick({ permissions: true, trading_point_id: true, grant_scope: true });

/** Each stall has a store room. */
const facilitiesOf = (world: World, business: Business) =>
  businesses(world)
    .pointsOf(business.id)
    .map(({ id, label }) => ({ id: idOf('facility', id), name: `Store room ${label}` }));

/**
 * Blank or whitespace-only reasons are refused; otherwise the text is returned untrimmed.
 */
function reasonOf(body: Fields): string {
  const reason = textOf(body.reason);
  if (!reason.trim()) throw new Refusal(422, { code: 'REASON_REQUIRED' });
  return reason;
}

/**
 * Checks go from shape to meaning: the schema, then the rules of staffGrant, then whether the
 * point and the facilities belong to this business. An absent point or scope becomes null.
 */
function grantIn(
  world: World,
  business: Business,
  body: Fields,
): Pick<Membership, 'permissions' | 'pointId' | 'scope'> {
  const asked = grantBody.safeParse(body).data;
  if (!asked) throw new Refusal(422, { code: 'MEMBERSHIP_GRANT_REQUIRED' });
  const { permissions, trading_point_id: pointId = null, grant_scope: scope = null } = asked;
  try {
    // Called just for what it throws; the result is dropped, and the error's message becomes the
    // code of the refusal.
    staffGrant(permissions, pointId, scope);
  } catch (broken) {
    throw new Refusal(422, { code: (broken as Error).message });
  }
  // A point of another business gets the same answer as one that doesn't exist.
  if (pointId && businesses(world).points.get(pointId)?.businessId !== business.id) throw missing('POINT_NOT_FOUND');
  const own = facilitiesOf(world, business).map(({ id }) => id);
  // One foreign facility id refuses the whole grant. A scope without facility_ids passes.
  if (scope?.facility_ids?.some((id) => !own.includes(id)))
    throw new Refusal(422, { code: 'MEMBERSHIP_FACILITY_SCOPE_DENIED' });
  return { permissions, pointId, scope };
}

export function registerMembers(app: FastifyInstance, world: World): void {
  const all = businesses(world);
  const businessOf = (request: FastifyRequest) => accessOf(world, request, 'members_manage').business;
  const membersOf = ({ id }: Business) => [...all.memberships.values()].filter(({ businessId }) => businessId === id);

  // Searches within the caller's business, so a member id from another business ends as not found.
  function memberOf(request: FastifyRequest): Membership {
    const member = membersOf(businessOf(request)).find(({ id }) => id === paramOf(request, 'member'));
    if (!member) throw missing('MEMBERSHIP_NOT_FOUND');
    return member;
  }

  function revise(request: FastifyRequest, change: Partial<Membership>) {
    const member = memberOf(request);
    const body = fieldsOf(request.body);
    // Both the PUT and the revoke route come through here, so neither can touch an owner's
    // membership.
    if (member.role === 'OWNER') throw new Refusal(403, { code: 'business_permission_denied' });
    requireRevision(body.expected_revision, member.revision);
    return membershipWire(world, all.reviseMember(member, change, reasonOf(body)));
  }

  app.get<{ Querystring: Record<string, string> }>(MEMBERS, async (request) => {
    const { offset = 0, limit = 100 } = request.query;
    // Query values arrive as strings, hence Number: offset 100 with limit 50 gives members 100 to
    // 149, counted from zero.
    return membersOf(businessOf(request))
      .slice(Number(offset), Number(offset) + Number(limit))
      .map((member) => membershipWire(world, member));
  });

  app.get(`${MEMBERS}/facility-options`, async (request) => ({
    items: facilitiesOf(world, businessOf(request)),
    next_after: null,
  }));

  app.get(`${MEMBERS}/:member/revisions`, async (request) => memberOf(request).history);

  app.post(MEMBERS, async (request) => {
    const business = businessOf(request);
    const body = fieldsOf(request.body);
    const invitation = { ...grantIn(world, business, body), status: 'INVITED' } as const;
    const person = people(world).get(textOf(body.user_id));
    if (!person) throw missing('USER_NOT_FOUND');
    const known = membersOf(business).find(({ personId }) => personId === person.id);
    // A revoked member is invited again on the old record instead of getting a second one, so a
    // person has one membership per business here. With another status the invitation is a
    // conflict.
    if (known && known.status !== 'REVOKED') throw conflict('MEMBERSHIP_EXISTS');
    const member = known
      ? all.reviseMember(known, invitation, reasonOf(body))
      : all.addMember({ ...invitation, businessId: business.id, personId: person.id }, reasonOf(body));
    return membershipWire(world, member);
  });

  // The person accepts a changed grant anew.
  app.put(`${MEMBERS}/:member`, async (request) =>
    revise(request, { ...grantIn(world, businessOf(request), fieldsOf(request.body)), status: 'INVITED' }),
  );

  app.post(`${MEMBERS}/:member/revoke`, async (request) => revise(request, { status: 'REVOKED' }));
}
