/*
 * Keeps the couriers that can be drawn, the relations of each buyer with trusted couriers, and the
 * step that turns a search into an assignment. The relations belong to the world, and callers
 * change the lists they are given directly.
 */
import type { World } from '../../../world';
import type { Courier, OrderLife } from '../life';
import { deliveryRoute } from './quotes';

export const COURIERS: readonly Courier[] = [
  { id: 'c0a71e20-5b1d-4c3e-8f10-000000000001', name: 'Farrukh Nazarov' },
  { id: 'c0a71e20-5b1d-4c3e-8f10-000000000002', name: 'Madina Saidova' },
  { id: 'c0a71e20-5b1d-4c3e-8f10-000000000003', name: 'Timur Aliev' },
  { id: 'c0a71e20-5b1d-4c3e-8f10-000000000004', name: 'Rustam Qodirov' },
];

export type Trust = { id: string; courier: Courier; revision: number; active: boolean };

const trustByBuyer = () => new Map<string, Trust[]>();

/** Ended relations stay, so that their revisions go on rising. */
export function trustOf(world: World, buyerId: string): Trust[] {
  const all = world.part(trustByBuyer);
  const own = all.get(buyerId) ?? [];
  // A fresh list is stored before it is returned; without this, whatever a caller pushes onto it
  // would be lost.
  all.set(buyerId, own);
  return own;
}

export function assignCourier({ random, clock }: World, life: OrderLife): void {
  // An order without a search is left alone. The caller has to know that nobody is assigned yet,
  // since a new assignment takes the place of the old.
  if (!life.search) return;
  life.search.state = 'ASSIGNED';
  life.assignment = {
    id: random.uuid(),
    generation: 1,
    missionId: random.uuid(),
    courier: life.search.chosen ?? random.pick(COURIERS),
    state: 'PREPARING',
    revision: 1,
    route: deliveryRoute(life),
    since: clock.now(),
    silentUntil: 0,
    access: null,
    confirmationId: null,
  };
}
