/*
 * Moves a delivery from state to state and builds the record that the app reads of it. Each move
 * restarts the state's clock and raises the assignment's revision, while a handover also notifies
 * the order's listeners. The record carries the same binding that a later decision has to echo, so
 * a client can act only on what it has last read.
 */
import { exactMoney } from '../../../rides/fares';
import { sha256 } from '../../../sha256';
import type { World } from '../../../world';
import { type AccessChange, type Assignment, type OrderLife, orderLives } from '../life';
import { doorMoney } from '../money/courier_money';
import { conflict } from '../requests';

/** The drive takes this long whatever its length, so that an order is through in minutes. */
export const DRIVE_MS = 60_000;

/**
 * The map measures both the drive and the wait from since, so a state set without this would show
 * the wrong progress. Listeners aren't told here; the caller does that.
 */
export function moveDelivery(world: World, assignment: Assignment, state: Assignment['state']): void {
  Object.assign(assignment, { state, since: world.clock.now(), revision: assignment.revision + 1 });
}

/** The courier has entered the receiver's code. */
export function handOver(world: World, life: OrderLife): void {
  const { assignment } = life;
  // A repeated handover fails here, so the confirmation id is given once.
  if (assignment?.state !== 'HANDOFF_PENDING') throw conflict('DELIVERY_NOT_AT_HANDOFF');
  assignment.confirmationId = world.random.uuid();
  moveDelivery(world, assignment, 'DELIVERED');
  orderLives(world).changed(life);
}

/**
 * The proposal closes at the deadline itself, not after it, and as soon as a choice has been made.
 */
export const isAccessOpen = (world: World, { access }: Assignment): boolean =>
  access !== null && access.choice === null && world.clock.now() < access.deadline;

/**
 * Refusing the stairs brings the stair fee to nothing, while the delivery amount stays as agreed
 * under either choice.
 */
export const accessAmounts = (life: OrderLife, access: AccessChange) => ({
  paid_stair_fee: exactMoney(access.fee),
  ground_level_stair_fee: exactMoney(0),
  delivery_service_unchanged: exactMoney(life.agreement?.quote.delivery ?? 0),
  currency: life.town.currency.code,
});

/** The parts that a decision about the delivery has to echo. */
export const deliveryBindingOf = (life: OrderLife, assignment: Assignment) => ({
  order_revision: life.revision,
  assignment_generation: assignment.generation,
  binding_sha256: sha256(`${assignment.id} ${life.revision}`),
  mission_id: assignment.missionId,
  route_generation: 1,
});

export function deliveryRecord(world: World, life: OrderLife, assignment: Assignment) {
  const { access, route, state } = assignment;
  // Distances are rounded to tenths of a kilometre, so 1234 m reads 1.2, and minutes are rounded
  // up, so 61 s reads 2. A proposal without a choice reads PENDING even when its deadline has
  // passed.
  return {
    ...deliveryBindingOf(life, assignment),
    assignment_id: assignment.id,
    revision: assignment.revision,
    protocol_revision: 2,
    state,
    physical_delivery_state: state,
    distance_km: Math.round(route.distanceM / 100) / 10,
    duration_min: Math.ceil(route.durationS / 60),
    server_now: world.clock.iso(),
    financial: doorMoney(life, assignment),
    physical_blockers: [...life.holds],
    recipient_confirmation_id: assignment.confirmationId,
    per_package_handoffs: state === 'DELIVERED' ? life.venues.map(({ groupId }) => ({ group_id: groupId })) : [],
    access_change: access && {
      id: access.id,
      observed_access: { floor: access.floor, required_stair_trips: access.trips },
      amounts: accessAmounts(life, access),
      payer_decision_deadline: new Date(access.deadline).toISOString(),
      payer_choice: access.choice,
      work_state: { PAID_STAIRS: 'ACCEPTED', GROUND_LEVEL: 'NOT_REQUIRED', OPEN: 'PENDING' }[access.choice ?? 'OPEN'],
    },
  };
}
