import type { FastifyInstance } from 'fastify';
import type { World } from '../../world';
import { registerAgreement } from './agreement/agreement_routes';
import { registerDelivery } from './delivery/delivery_routes';
import { registerMoney } from './money/money_routes';
import { playOrders } from './moves';
import { addOrderOperations } from './order_operations';
import { registerRecipient } from './recipient/recipient_routes';

export function registerOrderLife(app: FastifyInstance, world: World): void {
  playOrders(world);
  addOrderOperations(world);
  for (const register of [registerAgreement, registerMoney, registerDelivery, registerRecipient]) register(app, world);
}
