import type { World } from '../../../world';
import { assignCourier } from '../agreement/couriers';
import { type OrderLife, orderLives } from '../life';
import { stepOrder } from '../moves';
import { newestOrderOf } from '../order_operations';

/** For tests: a paused order whose goods are ready and whose courier has come for them. */
export function orderAtStall(world: World, phone: string, input = {}): OrderLife {
  world.operations.run('market_order', { phone, ...input });
  const life = newestOrderOf(world, phone);
  life.paused = true;
  life.willingness = 'AFFIRMED';
  life.consents.add('GOODS');
  while (stepOrder(world, life));
  life.search = { token: world.random.uuid(), state: 'SEARCHING', chosen: null, fallback: false };
  assignCourier(world, life);
  orderLives(world).changed(life);
  return life;
}
