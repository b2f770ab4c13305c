import { requiredPerson } from '../../../accounts/people';
import type { World } from '../../../world';
import { workPoint } from '../../business/fulfilment/worked_points';
import type { Portion } from '../../order_life/life';
import { orderAtStall } from '../../order_life/refusals/order_at_stall';

/** For tests: a paused order that is ready at a stall of the workbench's business, with its courier in front of it. */
export function readyAtCounter(world: World, input = {}) {
  const phone = '+12695550100';
  requiredPerson(world, phone).countryCode = 'TJ';
  const life = orderAtStall(world, phone, { stall: 'B-5', ...input });
  const portion = life.portions[0] as Portion;
  workPoint(world, portion.point.id);
  return { life, portion };
}
