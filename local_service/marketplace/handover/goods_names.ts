import type { World } from '../../world';
import type { OrderLife } from '../order_life/life';
import { orders } from '../orders/orders';

export function goodsOf(world: World, life: OrderLife, lineId: string) {
  const order = orders(world).all.find((one) => one.life === life);
  const terms = order?.lines.find(({ id }) => id === lineId)?.source.terms;
  return { product: terms?.product_name ?? terms?.name, unit: terms?.unit };
}
