import type { FastifyRequest } from 'fastify';
import type { Fields } from '../../../../src/toolkit/lenient_values';
import { passengerOf } from '../../../accounts/sessions';
import type { World } from '../../../world';
import { changes } from '../../ground/changes';
import { linesOf, type OrderLife, orderLives, type PlacedLine, type Portion } from '../../order_life/life';
import { lifeOfRequest, missing, paramOf } from '../../order_life/requests';
import { packageLabel } from '../../shoppers/collection_wire';
import { type Access, accessTo, BAHOR, businesses, type Membership } from '../businesses';

export type Prepared = {
  actual_quantity: string;
  package_count: number | null;
  package_labels: string[];
  batch_reference: string | null;
  expiry_date: string | null;
};

/** A portion as its seller knows it. It outlives the portion's place in the order. */
export type Fulfilment = {
  life: OrderLife;
  portion: Portion;
  /** The last lines that it had. */
  lines: PlacedLine[];
  /** By line. */
  prepared: Record<string, Prepared>;
  rejection: string | null;
  /** Its length is the revision that a seller's decision names. */
  history: Array<{ revision: number; state: string; created_at: string }>;
};

const create = () => new Map<string, Fulfilment>();
/** By the portion's id, the oldest first. */
export const fulfilments = (world: World) => world.part(create);

const noDescribers = (): Array<(life: OrderLife, portion: Portion) => Fields> => [];
/** Other subjects add their fields to the portion's record here. */
export const portionDescribers = (world: World) => world.part(noDescribers);

/** Bahor's second stall accepts its orders on their page, so that both ways can be tried. */
export const takesWorkOffers = ({ point }: Portion): boolean => point.id !== BAHOR.pointIds[1];

export function stateOf({ life, portion, rejection }: Fulfilment): string {
  if (rejection !== null) return 'REJECTED';
  if (life.cancelled || linesOf(life, portion).length === 0) return 'CANCELLED';
  return portion.status === 'PENDING' ? 'AGREED_PENDING_FULFILLMENT' : portion.status;
}

export function addRevision(world: World, one: Fulfilment): void {
  one.history.push({ revision: one.history.length + 1, state: stateOf(one), created_at: world.clock.iso() });
}

/** As the seller labelled them; a played seller makes one package of each line. */
export const packagesOf = (world: World, life: OrderLife, portion: Portion) =>
  linesOf(life, portion).flatMap((line) => {
    const saved = fulfilments(world).get(portion.id)?.prepared[line.id]?.package_labels;
    const labels = saved?.length ? saved : [packageLabel(life.lines.indexOf(line))];
    return labels.map((label, at) => ({ id: at === 0 ? line.id : `${line.id}-${at + 1}`, label, line }));
  });

/** Who takes the money sees the portions too, and does nothing with the goods. */
export function readingDomain(grant: Membership | undefined): string {
  const isCashier = grant?.role === 'MEMBER' && !grant.permissions.includes('fulfillment_manage');
  return isCashier ? 'payments_manage' : 'fulfillment_manage';
}

export type PortionAccess = Access & { life: OrderLife; portion: Portion; fulfilment: Fulfilment };

/** Without `ids` the route has ":business" and ":portion" in its path. */
export function portionAccessOf(
  world: World,
  request: FastifyRequest,
  domain: string,
  ids: Fields = { business_id: paramOf(request, 'business'), portion_id: paramOf(request, 'portion') },
): PortionAccess {
  const fulfilment = fulfilments(world).get(String(ids.portion_id));
  const access = accessTo(world, request, String(ids.business_id), domain, fulfilment?.portion.point.id);
  if (fulfilment?.portion.point.businessId !== access.business.id) throw missing('PORTION_NOT_FOUND');
  return { ...access, life: fulfilment.life, portion: fulfilment.portion, fulfilment };
}

/** For a route with ":order" in its path that its buyer and its sellers read; a seller comes with their portions. */
export function orderForParty(world: World, request: FastifyRequest): { life: OrderLife; own: Portion[] | null } {
  const person = passengerOf(world, request);
  const mayRead = ({ point }: Portion) => {
    const grant = businesses(world).grantOf(person.id, point.businessId);
    const isAllowed = grant?.role === 'OWNER' || grant?.permissions.includes(readingDomain(grant));
    return isAllowed && (grant?.pointId ?? point.id) === point.id;
  };
  const sold = [...fulfilments(world).values()].filter(
    ({ life, portion }) => life.id === paramOf(request, 'order') && life.buyerId !== person.id && mayRead(portion),
  );
  return sold[0]
    ? { life: sold[0].life, own: sold.map(({ portion }) => portion) }
    : { life: lifeOfRequest(world, request), own: null };
}

/** Keeps the history of every portion, whoever moves it, and wakes its business. */
export function followPortions(world: World): void {
  const all = fulfilments(world);
  const wakes = new Map<string, number>();
  orderLives(world).listen((life) => {
    for (const portion of life.portions) {
      if (!all.has(portion.id))
        all.set(portion.id, { life, portion, lines: [], prepared: {}, rejection: null, history: [] });
    }
    for (const one of all.values()) {
      if (one.life !== life) continue;
      const { id, point } = one.portion;
      const lines = linesOf(life, one.portion);
      if (lines.length > 0 && one.rejection === null) one.lines = lines;
      if (one.history.at(-1)?.state !== stateOf(one)) addRevision(world, one);
      const count = (wakes.get(id) ?? 0) + 1;
      wakes.set(id, count);
      for (const { businessId, personId, status } of businesses(world).memberships.values()) {
        if (businessId === point.businessId && status === 'ACTIVE') changes(world).wake(personId, id, count);
      }
    }
  });
}
