/*
 * Finds a line's product name and unit in its order's source terms, preferring product_name to
 * name, with undefined for what isn't found.
 */
import type { World } from '../../world';
import type { OrderLife } from '../order_life/life';
import { orderOf } from '../orders/orders';

export function goodsOf(world: World, life: OrderLife, lineId: string) {
  const terms = orderOf(world, life)?.lines.find(({ id }) => id === lineId)?.source.terms;
  return { product: terms?.product_name ?? terms?.name, unit: terms?.unit };
}
