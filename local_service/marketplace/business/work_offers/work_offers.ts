/*
 * Keeps a list of work offers for order portions, to which makeOffer appends with a generation
 * that rises per portion and family. State changes here go through moveOffer, which also wakes the
 * person concerned. followOrders listens to order changes, withdraws open offers that no longer
 * fit and makes new ones to owners, while a timer expires those left undecided. mayPrepare and the
 * wire functions judge a portion by its latest offer.
 */
import type { World } from '../../../world';
import { changes } from '../../ground/changes';
import { type OrderLife, orderLives, type Portion } from '../../order_life/life';
import { preparationBlockers } from '../../order_life/recipient/roles';
import { businesses } from '../businesses';
import { takesWorkOffers } from '../fulfilment/portions';

/**
 * Five minutes. The deadline that is shown and the timer that enforces it both use this value in
 * makeOffer and must agree.
 */
const DECISION_MS = 5 * 60_000;

export type Family = 'SELLER' | 'MERCHANT_FULFILLMENT_STAFF';

export type WorkOffer = {
  id: string;
  family: Family;
  generation: number;
  state: 'OFFERED' | 'ACCEPTED' | 'DECLINED' | 'EXPIRED' | 'CANCELLED';
  personId: string;
  life: OrderLife;
  portion: Portion;
  /** Of the order, when the offer was made. */
  orderRevision: number;
  deadline: number;
  receipts: Set<string>;
  /** Counts the wakes. */
  revision: number;
};

const create = (): WorkOffer[] => [];
/** The oldest first. */
export const workOffers = (world: World) => world.part(create);

/**
 * Relies on the list being in the order of making, so that the last match has the highest
 * generation. Reordering the list would break this and the numbering in makeOffer.
 */
export const currentOffer = (world: World, portion: Portion, family: Family): WorkOffer | undefined =>
  workOffers(world)
    .filter((offer) => offer.portion === portion && offer.family === family)
    .at(-1);

/**
 * Does not check the old state; callers decide whether the move is allowed. The revision goes up
 * before the wake, which has to carry the new number.
 */
export function moveOffer(world: World, offer: WorkOffer, state: WorkOffer['state']): void {
  offer.state = state;
  offer.revision += 1;
  changes(world).wake(offer.personId, offer.id, offer.revision);
}

export function expire(world: World, offer: WorkOffer): void {
  // The timer keeps running when an offer is settled early, so it may find one that is accepted,
  // declined or cancelled, and that one must stay as it is.
  if (offer.state !== 'OFFERED') return;
  moveOffer(world, offer, 'EXPIRED');
  // The offer is EXPIRED before the order is reported as changed, so followOrders does not replace
  // it while the portion is pending.
  orderLives(world).changed(offer.life);
}

export function makeOffer(world: World, life: OrderLife, portion: Portion, family: Family, personId: string) {
  const offer: WorkOffer = {
    id: world.random.uuid(),
    family,
    generation: (currentOffer(world, portion, family)?.generation ?? 0) + 1,
    state: 'OFFERED',
    personId,
    life,
    portion,
    orderRevision: life.revision,
    deadline: world.clock.now() + DECISION_MS,
    receipts: new Set(),
    revision: 0,
  };
  workOffers(world).push(offer);
  // The state is already OFFERED; the call is made for its effects, raising the revision from 0 to
  // 1 and waking the person. The push comes first so that the offer can be found by then.
  moveOffer(world, offer, 'OFFERED');
  world.clock.after(DECISION_MS, () => expire(world, offer));
  return offer;
}

/** Whether the work that this family is offered is still to be taken. */
export const awaitsWork = (life: OrderLife, portion: Portion, family: Family): boolean =>
  !life.cancelled &&
  life.portions.includes(portion) &&
  (family === 'SELLER' ? ['PENDING'] : ['ACCEPTED', 'PREPARING']).includes(portion.status);

/** Offers each new portion of a worked point to its owner, and again when the order changes under an open offer. */
export function followOrders(world: World): void {
  orderLives(world).listen((life) => {
    // Withdrawals come before the loop over portions, which reads the resulting states. If
    // generation 1 was made at order revision 3 and the order is now at 4, it is cancelled here
    // and generation 2 is made below.
    for (const offer of workOffers(world)) {
      if (offer.life !== life || offer.state !== 'OFFERED') continue;
      // A staff offer outlives a change of revision and is withdrawn only once awaitsWork fails.
      const isOutdated = offer.family === 'SELLER' && offer.orderRevision !== life.revision;
      if (isOutdated || !awaitsWork(life, offer.portion, offer.family)) moveOffer(world, offer, 'CANCELLED');
    }
    for (const portion of life.portions) {
      const owner = businesses(world).all.get(portion.point.businessId)?.ownerId;
      const isWorked = takesWorkOffers(portion) && life.workedPoints.has(portion.point.id);
      // Having no offer counts as CANCELLED, so a first offer and a replacement take the same
      // branch. DECLINED and EXPIRED do not lead to a new offer of pending work.
      const state = currentOffer(world, portion, 'SELLER')?.state ?? 'CANCELLED';
      if (!owner || !isWorked || state === 'ACCEPTED') continue;
      const offer = () => makeOffer(world, life, portion, 'SELLER', owner);
      // Never runs together with the takeover below, since awaitsWork asks for a PENDING portion
      // in this family.
      if (state === 'CANCELLED' && awaitsWork(life, portion, 'SELLER')) offer();
      // The owner takes over what the played seller has accepted.
      if (portion.status !== 'PENDING') moveOffer(world, offer(), 'ACCEPTED');
    }
  });
}

const venueOf = (life: OrderLife, portion: Portion) => life.venues.find(({ id }) => id === portion.venueId);

/** At a market whoever took the business's offer prepares; in a shop, the employee who took their own. */
export function mayPrepare(world: World, life: OrderLife, portion: Portion, personId: string): boolean {
  if (!takesWorkOffers(portion)) return true;
  // Only the latest generation counts: an earlier accepted offer gives no right to prepare once a
  // newer one exists.
  const offer = currentOffer(
    world,
    portion,
    venueOf(life, portion)?.kind === 'MARKET' ? 'SELLER' : 'MERCHANT_FULFILLMENT_STAFF',
  );
  return offer?.state === 'ACCEPTED' && offer.personId === personId;
}

export function offerWire(world: World, offer: WorkOffer) {
  const { life, portion } = offer;
  const isOpen = offer.state === 'OFFERED';
  // Blockers stand in the way of accepting but not of declining, and a settled offer reports none.
  const blockers = isOpen ? preparationBlockers(life) : [];
  const venue = venueOf(life, portion);
  return {
    id: offer.id,
    family: offer.family,
    generation: offer.generation,
    state: offer.state,
    actor_user_id: offer.personId,
    is_current_generation: currentOffer(world, portion, offer.family) === offer,
    can_accept: isOpen && blockers.length === 0,
    can_decline: isOpen,
    blockers,
    server_now: world.clock.iso(),
    deadline: new Date(offer.deadline).toISOString(),
    order_id: life.id,
    group_id: venue?.groupId,
    venue_name: venue?.name,
    binding: {
      portion_id: portion.id,
      business_id: portion.point.businessId,
      order_revision: offer.orderRevision,
      venue_kind: venue?.kind,
    },
  };
}

/**
 * A family that has had no offer for this portion is reported as null.
 */
export function portionOffersWire(world: World, portion: Portion) {
  const wireOf = (family: Family) => {
    const offer = currentOffer(world, portion, family);
    return offer ? offerWire(world, offer) : null;
  };
  return { work_offer: wireOf('SELLER'), merchant_staff_offer: wireOf('MERCHANT_FULFILLMENT_STAFF') };
}
