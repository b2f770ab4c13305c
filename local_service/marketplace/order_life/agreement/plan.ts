/*
 * Decides how an order may be paid and whether it is ready for a courier. The order's family
 * limits the routes that can be chosen, the chosen one becomes a plan, and the payer's consent
 * raises that plan's revision. Readiness is worked out afresh from the order at each call and
 * isn't stored, so it can't lag behind a change of portions, holds or plan.
 */
import type { World } from '../../../world';
import { inLanguage, namesOf } from '../../goods/products';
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

const INSTRUCTIONS = {
  CASH: namesOf(
    'Pay the courier in cash at the door.|Оплата курьеру наличными при получении.|Пардохт ба курйер бо пули нақд ҳангоми гирифтан.|Paga en efectivo al repartidor al recibir.|Kuryerga qabul qilishda naqd to‘lang.',
  ),
  PHONE_TRANSFER: namesOf(
    'Pay the courier by phone transfer.|Оплата курьеру переводом по номеру.|Пардохт ба курйер бо интиқол ба рақами телефон.|Paga al repartidor por transferencia a su teléfono.|Kuryerga telefon raqami orqali pul o‘tkazing.',
  ),
};

/** With the server's own words in the reader's language. */
export const routesFor = ({ town, routeRevision }: OrderLife, language: string) =>
  ROUTES.map((route) => ({
    ...route,
    revision: routeRevision,
    enabled: true,
    payer_country: town.countryCode,
    public_instructions: inLanguage(INSTRUCTIONS[route.method], language),
  }));

/**
 * False as well while no plan has been made.
 */
export const paysCash = (life: OrderLife): boolean =>
  ROUTES.find(({ id }) => id === life.plan?.routeId)?.method === 'CASH';

export function consentToPlan(world: World, life: OrderLife): void {
  if (!life.plan || life.plan.consented) throw conflict('PAYMENT_PLAN_REVISION_STALE');
  // The raised revision makes decisions that name the plan as it was before consent fail.
  life.plan = { ...life.plan, revision: life.plan.revision + 1, consented: true };
  orderLives(world).changed(life);
}

export function readinessOf(life: OrderLife) {
  // Holds count only until a courier is assigned. A route revision above 1 without a plan means
  // that the payment terms have changed and a route has to be chosen on the new ones.
  const blockers = [
    ...preparationBlockers(life),
    ...(life.assignment ? [] : life.holds),
    ...(life.routeRevision > 1 && !life.plan ? ['PAYMENT_ROUTE_REVISION_STALE'] : []),
  ];
  // Portions that aren't prepared keep the state PENDING without adding a blocker, so an empty
  // blocker list alone doesn't mean ready. An order without portions, bought wholly by market
  // shoppers, passes the last test, as every is true for an empty list.
  const ready = life.plan?.consented && blockers.length === 0 && life.portions.every(isPrepared);
  return { state: ready ? 'PREASSIGNMENT_MODE_READY' : 'PENDING', blockers };
}

export function planRecord(life: OrderLife, language: string) {
  const { plan } = life;
  // The plan's route is taken from this same list, so both carry the same words and the current
  // route revision.
  const routes = routesFor(life, language);
  return {
    plan: plan && {
      id: plan.id,
      state: plan.consented ? 'ACCEPTED' : 'PENDING_PAYER_CONSENT',
      current_revision: plan.revision,
      data: { route_id: plan.routeId, route: routes.find(({ id }) => id === plan.routeId) },
    },
    available_routes: routes,
    readiness: readinessOf(life),
  };
}
