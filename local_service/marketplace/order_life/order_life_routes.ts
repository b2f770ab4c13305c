/*
 * Starts everything that concerns an order after it was placed: its moves over time, the waking of
 * its buyer, its operations and its HTTP routes. All of them work on the same orders of one
 * `world`.
 */
import type { FastifyInstance } from 'fastify';
import type { World } from '../../world';
import { changes } from '../ground/changes';
import { registerAgreement } from './agreement/agreement_routes';
import { registerDelivery } from './delivery/delivery_routes';
import { orderLives } from './life';
import { registerMoney } from './money/money_routes';
import { playOrders } from './moves';
import { addOrderOperations } from './order_operations';
import { registerRecipient } from './recipient/recipient_routes';

/** Wakes are counted by themselves: most changes leave the order's revision as it is. */
function wakeBuyers(world: World): void {
  const counts = new Map<string, number>();
  orderLives(world).listen(({ id, buyerId }) => {
    // Each order counts from 1 in this closure's memory, so two changes at one order revision
    // still give different wakes.
    const count = (counts.get(id) ?? 0) + 1;
    counts.set(id, count);
    changes(world).wake(buyerId, id, count);
  });
}

export function registerOrderLife(app: FastifyInstance, world: World): void {
  playOrders(world);
  wakeBuyers(world);
  addOrderOperations(world);
  for (const register of [registerAgreement, registerMoney, registerDelivery, registerRecipient]) register(app, world);
}
