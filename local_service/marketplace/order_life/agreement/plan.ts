import type { World } from '../../../world';
import { isPrepared, type OrderLife, orderLives } from '../life';
import { preparationBlockers } from '../recipient/roles';
import { conflict } from '../requests';

const ROUTES = [
  { id: 'route-a1', family: 'A', a_route: 'A1', method: 'PHONE_TRANSFER' },
  { id: 'route-a2', family: 'A', a_route: 'A2', method: 'PHONE_TRANSFER' },
  { id: 'route-b-cash', family: 'B', a_route: null, method: 'CASH' },
  { id: 'route-c-transfer', family: 'C', a_route: null, method: 'PHONE_TRANSFER' },
  { id: 'route-c-cash', family: 'C', a_route: null, method: 'CASH' },
] as const;

/** The server's own words, in the language that most people of the country read. */
const INSTRUCTIONS = {
  en: { CASH: 'Pay the courier in cash at the door.', PHONE_TRANSFER: 'Pay the courier by phone transfer.' },
  ru: { CASH: 'Оплата курьеру наличными при получении.', PHONE_TRANSFER: 'Оплата курьеру переводом по номеру.' },
};

export const routesFor = ({ town, routeRevision }: OrderLife) =>
  ROUTES.map((route) => ({
    ...route,
    revision: routeRevision,
    enabled: true,
    payer_country: town.countryCode,
    public_instructions: INSTRUCTIONS[town.countryCode === 'US' ? 'en' : 'ru'][route.method],
  }));

export const routeOfPlan = (life: OrderLife) => routesFor(life).find((route) => route.id === life.plan?.routeId);

export const paysCash = (life: OrderLife): boolean => routeOfPlan(life)?.method === 'CASH';

export function consentToPlan(world: World, life: OrderLife): void {
  if (!life.plan || life.plan.consented) throw conflict('PAYMENT_PLAN_REVISION_STALE');
  life.plan = { ...life.plan, revision: life.plan.revision + 1, consented: true };
  orderLives(world).changed(life);
}

export function readinessOf(life: OrderLife) {
  const blockers = [
    ...preparationBlockers(life),
    ...(life.assignment ? [] : life.holds),
    ...(life.routeRevision > 1 && !life.plan ? ['PAYMENT_ROUTE_REVISION_STALE'] : []),
  ];
  const ready = life.plan?.consented && blockers.length === 0 && life.portions.every(isPrepared);
  return { state: ready ? 'PREASSIGNMENT_MODE_READY' : 'PENDING', blockers };
}

export function planRecord(life: OrderLife) {
  const { plan } = life;
  return {
    plan: plan && {
      id: plan.id,
      state: plan.consented ? 'ACCEPTED' : 'PENDING_PAYER_CONSENT',
      current_revision: plan.revision,
      data: { route_id: plan.routeId, route: routeOfPlan(life) },
    },
    available_routes: routesFor(life),
    readiness: readinessOf(life),
  };
}
