/*
 * Plugs personal pickups and seller handovers into the server. Order descriptions gain the pickup
 * progress, the played shopper and the workbench takeover are set up, and the HTTP routes are
 * registered, all on the same world, so routes and played moves act on the same tasks.
 */
import type { FastifyInstance } from 'fastify';
import type { World } from '../../world';
import { orders } from '../orders/orders';
import { registerFinalReceipt } from './final_receipt';
import { registerGoodsRecovery } from './goods_recovery';
import { registerPickupRoutes } from './pickup_routes';
import { playPickupSide } from './pickup_side';
import { pickupProgress } from './pickup_tasks';
import { offerPickupWork } from './pickup_work';
import { registerOwnPaymentCases } from './seller/payment_cases';
import { registerSellerHandover } from './seller/seller_handover_routes';

export function registerHandover(app: FastifyInstance, world: World): void {
  orders(world).describers.push(({ life }) => pickupProgress(world, life));
  playPickupSide(world);
  offerPickupWork(world);
  registerSellerHandover(app, world);
  registerOwnPaymentCases(app, world);
  for (const register of [registerPickupRoutes, registerFinalReceipt, registerGoodsRecovery]) register(app, world);
}
