/*
 * Offers work to the workbench's courier or shopper and records the answer. An offer starts as
 * OFFERED through the executor_offer operation and leaves that state once, to ACCEPTED, DECLINED
 * or EXPIRED. No timer runs: listing and deciding both close overdue offers first. COURIER and
 * COMPETING offers have their routes here, while PERSONAL ones are reached through the exported
 * functions.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { fieldsOf } from '../../../../src/toolkit/lenient_values';
import { passengerOf } from '../../../accounts/sessions';
import type { World } from '../../../world';
import { SAMPLE_WORK } from '../../ground/sample_work';
import { workbenchPersonId } from '../../ground/workbench_people';
import { conflict, missing, paramOf, requireSame } from '../../order_life/requests';
import { BAHOR } from '../businesses';

/**
 * Five minutes, or 300,000 milliseconds, counted from the moment the offer is made.
 */
const DECISION_MS = 5 * 60_000;

/** A market shopper has an offer alone, or the first of several to accept gets the work. */
const KINDS = ['COURIER', 'PERSONAL', 'COMPETING'] as const;
type Kind = (typeof KINDS)[number];

type ExecutorOffer = {
  id: string;
  kind: Kind;
  generation: number;
  state: 'OFFERED' | 'ACCEPTED' | 'DECLINED' | 'EXPIRED';
  deadline: number;
};

const create = (): ExecutorOffer[] => [];
const executorOffers = (world: World) => world.part(create);

/**
 * The person follows from the kind and is not stored. PERSONAL and COMPETING offers both go to the
 * shopper, so ownOffers has to filter by kind as well as by person.
 */
const executorOf = ({ kind }: ExecutorOffer) => workbenchPersonId(kind === 'COURIER' ? 'courier' : 'shopper');

function makeOffer(world: World, kind: Kind): void {
  const now = world.clock.now();
  executorOffers(world).push({
    id: world.random.uuid(),
    kind,
    generation: 1,
    state: 'OFFERED',
    deadline: now + DECISION_MS,
  });
}

function expireDue(world: World): void {
  // The deadline itself is already too late. Offers that were answered in time keep their state.
  for (const offer of executorOffers(world))
    if (offer.state === 'OFFERED' && offer.deadline <= world.clock.now()) offer.state = 'EXPIRED';
}

/**
 * The amounts are fixed samples; only the family of terms depends on the kind. Couriers get
 * delivery and stops, shoppers collection and seller_count.
 */
function termsOf(kind: Kind) {
  const stalls = BAHOR.venue.stalls.slice(0, 2).map(([, label]) => label);
  const common = {
    currency: BAHOR.venue.town.currency.code,
    venue_name: BAHOR.venue.name,
    point_labels: stalls,
    line_count: 4,
    package_count: 2,
    weight_kg: '6.5',
    goods_payment: { all_seller_confirmed: true, portions: [] },
  };
  if (kind !== 'COURIER') {
    return { ...common, executor: 'ZEMRA', earnings: '9.50', collection: '9.50', seller_count: stalls.length };
  }
  return { ...common, executor: kind, earnings: '15.00', delivery: '15.00', stops: 2, venue_count: 1 };
}

function offerWire(world: World, offer: ExecutorOffer) {
  const { id, kind, generation, state, deadline } = offer;
  // Answered and expired offers stay in the list, but with can_accept and can_decline false.
  const isOpen = state === 'OFFERED';
  return {
    id,
    generation,
    state,
    family: kind === 'COURIER' ? undefined : 'ZEMRA',
    executor_family: kind === 'COURIER' ? kind : undefined,
    competition: kind === 'COMPETING',
    actor_user_id: executorOf(offer),
    is_current_generation: true,
    can_accept: isOpen,
    can_decline: isOpen,
    blockers: [],
    server_now: world.clock.iso(),
    deadline: new Date(deadline).toISOString(),
    executor_detail: termsOf(kind),
  };
}

const ownOffers = (world: World, request: FastifyRequest, kind: Kind): ExecutorOffer[] => {
  const { id } = passengerOf(world, request);
  return executorOffers(world).filter((offer) => offer.kind === kind && executorOf(offer) === id);
};

export function executorOffersWire(world: World, request: FastifyRequest, kind: Kind) {
  expireDue(world);
  return ownOffers(world, request, kind).map((offer) => offerWire(world, offer));
}

/** Undefined for an offer of another kind. */
export function decideExecutorOffer(world: World, request: FastifyRequest, kind: Kind, state: 'ACCEPTED' | 'DECLINED') {
  // Without this a late answer would still find the offer OFFERED and be let through.
  expireDue(world);
  const offer = ownOffers(world, request, kind).find(({ id }) => id === paramOf(request, 'offer'));
  // Also the result for an unknown id or another person's offer. Returning instead of throwing
  // lets the caller look among other offers under the same path.
  if (!offer) return undefined;
  requireSame(fieldsOf(request.body), { generation: offer.generation }, 'WORK_OFFER_GENERATION_STALE');
  // A second answer ends here, even if it repeats the first.
  if (offer.state !== 'OFFERED') throw conflict('WORK_OFFER_NOT_OPEN');
  offer.state = state;
  return offerWire(world, offer);
}

export function registerExecutorOffers(app: FastifyInstance, world: World): void {
  const found = <Wire>(wire: Wire | undefined): Wire => {
    if (!wire) throw missing('WORK_OFFER_NOT_FOUND');
    return wire;
  };
  // The constant tuples keep the literal types that the kind and state parameters demand. The
  // loops register six routes: a list, an accept and a decline for each path.
  for (const [path, kind] of [
    ['/api/kelvo/courier/offers', 'COURIER'],
    ['/api/kelvo/zemra/competing-offers', 'COMPETING'],
  ] as const) {
    app.get(path, async (request) => executorOffersWire(world, request, kind));
    for (const [action, state] of [
      ['accept', 'ACCEPTED'],
      ['decline', 'DECLINED'],
    ] as const) {
      app.post(`${path}/:offer/${action}`, async (request) => {
        const { context_generation } = fieldsOf(request.body);
        // Checked before the offer is looked up, so a courier with a stale context gets this
        // conflict even for an unknown id.
        if (kind === 'COURIER' && context_generation !== SAMPLE_WORK.context) throw conflict('COURIER_CONTEXT_STALE');
        return found(decideExecutorOffer(world, request, kind, state));
      });
    }
  }
  // Echoes the stage and keeps no receipt of it, unlike the visibility route for portion work
  // offers.
  app.post('/api/kelvo/courier/offers/:offer/visibility', async (request) => {
    const { stage } = fieldsOf(request.body);
    return { stage };
  });

  // A kind that is not in KINDS falls back to COURIER.
  world.operations.add(
    'executor_offer',
    `The workbench's courier or market shopper is offered work; "kind" is one of ${KINDS.join(', ')}`,
    { kind: 'COURIER' },
    ({ kind }) => makeOffer(world, KINDS.find((one) => one === kind) ?? 'COURIER'),
  );
}
