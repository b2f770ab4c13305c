import type { World } from '../../../world';
import type { Line } from '../../baskets/lines';
import { orders } from '../../orders/orders';
import { linesOf, type OrderLife } from '../life';
import { openDispute } from '../money/disputes';
import { askPayment, coveredLines, isPaidDirectly, movePayment, paymentsOf } from '../money/payments';

/** A transfer that is still due shrinks; one that has gone out comes back by a return. Gives what had gone out. */
export function dropLine(world: World, life: OrderLife, { id, amount, source }: Line): number {
  const transfer = paymentsOf(life, 'C_SELLER').find((one) => coveredLines(life, one).some((line) => line.id === id));
  const wasPaid = transfer !== undefined && transfer.state !== 'DUE';
  life.lines = life.lines.filter((line) => line.id !== id);
  if (wasPaid) {
    openDispute(world, life, 'PARTICIPANT_RETURN', transfer).amount = amount;
  } else if (transfer) {
    transfer.amount -= amount;
    movePayment(transfer, 'DUE');
    if (transfer.amount === 0) life.payments = life.payments.filter((one) => one !== transfer);
  }
  const portion = life.portions.find(({ point }) => point.id === source.point?.id);
  if (portion) {
    portion.revision += 1;
    // It stays for the sake of its payments, but nobody waits for it.
    if (linesOf(life, portion).length === 0) portion.status = 'HANDED_OVER';
  }
  return wasPaid ? amount : 0;
}

/** New goods are prepared and paid for by themselves: no earlier transfer covers them. */
export function takeLine(world: World, life: OrderLife, line: Line): void {
  const { id, source, quantity, amount, maximum } = line;
  const { point, venue } = source;
  orders(world)
    .all.find((order) => order.life === life)
    ?.lines.push(line);
  life.lines.push({ id, venueId: venue.id, point, quantity, amount, maximum });
  const portion = life.portions.find((one) => one.point.id === point?.id);
  if (!portion) {
    if (point)
      life.portions.push({ id: world.random.uuid(), revision: 1, venueId: venue.id, point, status: 'PENDING' });
    return;
  }
  portion.revision += 1;
  // A seller who hasn't accepted yet will ask for all of it.
  if (portion.status === 'PENDING') return;
  portion.status = 'PREPARING';
  if (isPaidDirectly(life, portion)) askPayment(world, life, 'C_SELLER', amount, portion).lineId = id;
}
