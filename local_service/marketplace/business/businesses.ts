/*
 * Keeps businesses, their trading points and their memberships, and decides who may do what in
 * them. The world holds one Businesses object, which starts with a seeded business, its owner and
 * a preparer. Membership changes go through reviseMember, which raises the revision, records the
 * step and wakes the people concerned. For a request, accessTo joins the signed-in person, the
 * business and the running grant, and refuses when one is lacking; the two functions after it take
 * the ids from the route's path.
 */
import type { FastifyRequest } from 'fastify';
import type { GrantScope } from '../../../src/marketplace/business/business_records';
import type { Person } from '../../accounts/people';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { TownCountry } from '../../town/countries';
import type { World } from '../../world';
import { idOf } from '../goods/products';
import { sellingPoint, VENUES, type Venue } from '../goods/venues';
import { changes } from '../ground/changes';
import { workbenchPersonId } from '../ground/workbench_people';
import { missing, paramOf } from '../order_life/requests';

export type Business = {
  id: string;
  revision: number;
  ownerId: string;
  name: string;
  description: string | null;
  town: TownCountry;
  verified: boolean;
};

export type Point = { id: string; businessId: string; label: string; venue: Venue };

export const pickupOf = ({ id, label }: Pick<Point, 'id' | 'label'>) => ({ id: idOf('pickup', id), label });

export type Membership = {
  id: string;
  revision: number;
  businessId: string;
  personId: string;
  role: 'OWNER' | 'MEMBER';
  status: 'INVITED' | 'ACTIVE' | 'REVOKED';
  permissions: string[];
  /**
   * Null leaves the grant open to all of the business's points.
   */
  pointId: string | null;
  /**
   * Null sets no time limit on the grant.
   */
  scope: GrantScope | null;
  history: Array<{ revision: number; status: string; reason: string | null }>;
};

const BAZAAR = VENUES.find(({ town }) => town.countryCode === 'TJ') as Venue;
/**
 * Runs when the module is loaded, so the bazaar must be among the venues by then.
 */
const stalls = BAZAAR.stalls.filter(([seller]) => seller === 'Bahor').map((stall) => sellingPoint(BAZAAR, stall));

/** The business that is there from the start: two stalls of the bazaar, whose goods the buyers see. */
export const BAHOR = { id: stalls[0]?.businessId ?? '', pointIds: stalls.map(({ id }) => id), venue: BAZAAR };

export class Businesses {
  readonly all = new Map<string, Business>();
  readonly points = new Map<string, Point>();
  readonly memberships = new Map<string, Membership>();

  constructor(private readonly world: World) {}

  /**
   * The business is stored before its owner is added, because reviseMember looks it up to learn
   * whom to wake. The owner's role carries all permissions, so the list of them stays empty.
   */
  add(business: Omit<Business, 'revision'>): Business {
    const added = { ...business, revision: 1 };
    this.all.set(added.id, added);
    this.addMember({ businessId: added.id, personId: added.ownerId, role: 'OWNER' });
    return added;
  }

  addMember(
    known: Pick<Membership, 'businessId' | 'personId'> & Partial<Membership>,
    reason: string | null = null,
  ): Membership {
    const blank = { revision: 0, role: 'MEMBER', status: 'ACTIVE', pointId: null, scope: null } as const;
    // What the caller knows is spread last and wins over the defaults. The two arrays are made
    // anew for each member; shared ones would mix the members' histories.
    const membership = { ...blank, id: this.world.random.uuid(), permissions: [], history: [], ...known };
    this.memberships.set(membership.id, membership);
    // Starting from revision 0, this empty change brings a new member to revision 1 and writes the
    // first history entry, so creation and later changes take the same path.
    return this.reviseMember(membership, {}, reason);
  }

  /**
   * Changes the object in place, so the map and other holders see it at once. The new revision is
   * assigned last, so a revision inside the change can't override the count.
   */
  reviseMember(membership: Membership, change: Partial<Membership>, reason: string | null): Membership {
    const { id, revision, status, personId, businessId } = Object.assign(membership, change, {
      revision: membership.revision + 1,
    });
    membership.history.push({ revision, status, reason });
    // The set keeps an owner from being woken twice for their own membership. If the business
    // isn't found, the person stands in for the owner.
    for (const concerned of new Set([personId, this.all.get(businessId)?.ownerId ?? personId]))
      changes(this.world).wake(concerned, id, revision);
    return membership;
  }

  pointsOf(businessId: string): Point[] {
    return [...this.points.values()].filter((point) => point.businessId === businessId);
  }

  /** The person's active grant in this business, while its time runs. */
  grantOf(personId: string, businessId: string): Membership | undefined {
    const now = this.world.clock.now();
    // A missing bound parses to NaN, and comparisons with NaN are false, so negating the test
    // leaves that side open. The start is included and the end is not: at exactly valid_until the
    // grant is over.
    const isRunning = ({ valid_from, valid_until }: Partial<GrantScope>) =>
      !(Date.parse(valid_from ?? '') > now || Date.parse(valid_until ?? '') <= now);
    // With several running grants for the same person and business, the one added first is used;
    // their permissions aren't merged.
    return [...this.memberships.values()].find(
      (one) =>
        one.personId === personId &&
        one.businessId === businessId &&
        one.status === 'ACTIVE' &&
        isRunning(one.scope ?? {}),
    );
  }
}

function create(world: World): Businesses {
  const all = new Businesses(world);
  const businessId = BAHOR.id;
  all.add({
    id: businessId,
    ownerId: workbenchPersonId('owner'),
    name: 'Bahor',
    description: null,
    town: BAZAAR.town,
    verified: true,
  });
  for (const { id, label } of stalls) all.points.set(id, { id, businessId, label, venue: BAZAAR });
  const permissions = ['business_view', 'points_view', 'fulfillment_manage'];
  // Points aren't limited for this member, but the permissions are: unlike the owner, the preparer
  // gets just the listed ones.
  all.addMember({ businessId, personId: workbenchPersonId('preparer'), permissions });
  return all;
}

export const businesses = (world: World): Businesses => world.part(create);

export const grants = ({ role, permissions }: Membership, domain: string): boolean =>
  role === 'OWNER' || permissions.includes(domain);

export type Access = { person: Person; business: Business; grant: Membership };

/** Refuses whoever hasn't this permission, at the point if one is named. */
export function accessTo(
  world: World,
  request: FastifyRequest,
  businessId: string,
  domain: string,
  pointId?: string | null,
): Access {
  const person = passengerOf(world, request);
  const business = businesses(world).all.get(businessId);
  const grant = business && businesses(world).grantOf(person.id, business.id);
  if (!business) throw missing('BUSINESS_NOT_FOUND');
  // Both sides must name a point for this to matter. A grant for point A fails at point B, but
  // passes where the route names no point; such a route has to narrow its results itself.
  const isElsewhere = pointId && grant?.pointId && grant.pointId !== pointId;
  if (!grant || isElsewhere || !grants(grant, domain)) {
    throw new Refusal(403, { code: 'business_permission_denied' });
  }
  return { person, business, grant };
}

/** For a route with ":business" in its path. */
export const accessOf = (world: World, request: FastifyRequest, domain: string, pointId?: string | null): Access =>
  accessTo(world, request, paramOf(request, 'business'), domain, pointId);

/** For a route with ":business" and ":point" in its path. */
export function pointAccessOf(world: World, request: FastifyRequest, domain: string): Access & { point: Point } {
  const access = accessOf(world, request, domain, paramOf(request, 'point'));
  const point = businesses(world).points.get(paramOf(request, 'point'));
  // A point of another business is treated like one that doesn't exist. Access is settled first,
  // so a person without the permission learns nothing about the point.
  if (point?.businessId !== access.business.id) throw missing('POINT_NOT_FOUND');
  return { ...access, point };
}
