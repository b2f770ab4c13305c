import { Refusal } from '../../../refusal';
import type { World } from '../../../world';
import type { Line } from '../../baskets/lines';
import { orders } from '../../orders/orders';
import { type OrderLife, orderLives } from '../life';
import { dropLine, takeLine } from './changed_goods';

const HOLD = 'BUYER_REFUSAL_DECISION_REQUIRED';

/** Work beyond the order. It counts once the courier and the payer have both agreed to the same amount. */
export type ExtraWork = {
  revision: number;
  counterGeneration: number;
  state: 'PROPOSED' | 'COUNTERED' | 'ACCEPTED' | 'COURIER_DECLINED' | 'EXPIRED' | 'COMPLETED';
  amount: number;
  /** The replacement that the work is for. */
  goods: Line | null;
};

export type RefusalCase = {
  id: string;
  revision: number;
  state: 'OPEN' | 'ACCEPTED_AS_IS' | 'REMOVED' | 'REPLACED' | 'EXTRA_WORK_ONLY';
  /** None where the courier only asks for extra work. */
  refused: { line: Line; reason: string; evidenceId: string } | null;
  work: ExtraWork | null;
  replacement: Line | null;
  /** What the buyer had already sent the seller for goods that left the order. */
  paidBefore: number;
};

/** By the reason of a refusal: whether the goods are there, and fit to be taken all the same. */
const MAY_BE_KEPT: Record<string, boolean> = {
  WRONG_PRODUCT: true,
  WRONG_VARIANT: true,
  QUANTITY_MISMATCH: true,
  PHOTO_MISMATCH: true,
  VISIBLE_DAMAGE: true,
  SUBSTITUTED_PRODUCT: true,
  OTHER: true,
  UNSAFE_PACKAGING: false,
  MISSING_PACKAGE: false,
  SELLER_NOT_AVAILABLE: false,
};

const byOrder = () => new Map<OrderLife, RefusalCase[]>();

/** The oldest first. */
export const refusalCases = (world: World, life: OrderLife): RefusalCase[] => world.part(byOrder).get(life) ?? [];

function updateHold(world: World, life: OrderLife): void {
  if (refusalCases(world, life).some(({ state }) => state === 'OPEN')) life.holds.add(HOLD);
  else life.holds.delete(HOLD);
}

export function addCase(world: World, life: OrderLife, refused: RefusalCase['refused']): RefusalCase {
  const state = refused ? 'OPEN' : 'EXTRA_WORK_ONLY';
  const id = world.random.uuid();
  const added: RefusalCase = { id, revision: 1, state, refused, work: null, replacement: null, paidBefore: 0 };
  world.part(byOrder).set(life, [...refusalCases(world, life), added]);
  updateHold(world, life);
  orderLives(world).changed(life);
  return added;
}

/** Whoever checks goods at a stall refuses a line through this. Nothing leaves the market until the buyer decides. */
export function refuseLine(world: World, life: OrderLife, lineId: unknown, reason: string): RefusalCase {
  if (life.cancelled || life.assignment?.state !== 'PREPARING') {
    throw new Refusal(409, 'This needs a courier who has taken the order and is still at the market.');
  }
  if (!Object.hasOwn(MAY_BE_KEPT, reason)) {
    throw new Refusal(422, `"reason" is one of ${Object.keys(MAY_BE_KEPT).join(', ')}.`);
  }
  const order = orders(world).all.find((one) => one.life === life);
  const line = order?.lines.find(({ id }) => id === lineId && life.lines.some((held) => held.id === id));
  const isRefused = refusalCases(world, life).some((one) => one.state === 'OPEN' && one.refused?.line === line);
  if (!line || isRefused) throw new Refusal(409, 'The order has no such line, or it is refused already.');
  return addCase(world, life, { line, reason, evidenceId: world.random.uuid() });
}

/** The payer agrees to one revision of the work. */
export const consentSubject = ({ id, work }: RefusalCase): string => `EXTRA_WORK:${id}:${work?.revision}`;

export const isConsented = (life: OrderLife, one: RefusalCase): boolean => life.consents.has(consentSubject(one));

export function optionsOf(life: OrderLife, one: RefusalCase): string[] {
  if (one.state !== 'OPEN' || !one.refused || (one.work?.goods && isConsented(life, one))) return [];
  // The last goods go with a cancellation, not with their line.
  return [
    ...(MAY_BE_KEPT[one.refused.reason] ? ['ACCEPT_AS_IS'] : []),
    ...(life.lines.length > 1 ? ['REMOVE'] : []),
    'REPLACE',
  ];
}

export function setWork(one: RefusalCase, change: Partial<ExtraWork>): void {
  const before = one.work ?? { revision: 0, counterGeneration: 0, state: 'PROPOSED', amount: 0, goods: null };
  one.work = { ...before, ...change, revision: before.revision + 1 };
}

export function closeCase(
  world: World,
  life: OrderLife,
  one: RefusalCase,
  state: 'ACCEPTED_AS_IS' | 'REMOVED' | 'REPLACED',
  replacement: Line | null = null,
): void {
  Object.assign(one, { state, replacement, revision: one.revision + 1 });
  if (one.work?.state !== 'COMPLETED') one.work = null;
  updateHold(world, life);
  if (state === 'ACCEPTED_AS_IS' || !one.refused) return;
  one.paidBefore = dropLine(world, life, one.refused.line);
  if (replacement) takeLine(world, life, replacement);
  orderLives(world).revised(life);
}
