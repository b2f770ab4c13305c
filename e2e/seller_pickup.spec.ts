/*
 * Takes one order from a doubtful transfer to the handover, with the seller's side played in the
 * browser. The starting state is made directly on the service's objects, and the workbench is
 * opened after that. The page has to confirm the receipt before handOverByCode runs, since that
 * function has no step for a direct transfer.
 */
import { readyAtCounter } from '../local_service/marketplace/handover/seller/counter_order';
import { orderLives, type Payment } from '../local_service/marketplace/order_life/life';
import { moveDispute, openDispute } from '../local_service/marketplace/order_life/money/disputes';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { pressUntil } from './buyer';
import { openWorkbench } from './open_workbench';
import { handOverByCode } from './seller_pickup';

test('a seller confirms a transfer that was in doubt, and hands the goods over by code', async ({ page, service }) => {
  const { world } = service;
  const { life } = readyAtCounter(world, { family: 'C' });
  const payment = life.payments[0] as Payment;
  // openDispute is an argument, so it runs first, and its result is what moveDispute moves on. The
  // call of changed comes after both, when the life has its final state.
  moveDispute(
    world,
    life,
    openDispute(world, life, 'PRE_SENT_PAYMENT', payment),
    'TRANSFER_ESTABLISHED_WITHOUT_PRIOR_SENT',
  );
  orderLives(world).changed(life);
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  await openWorkbench(page, service, { page: 'seller', as: 'owner', tab: 'portions', language: 'en' });
  await page.getByText('In progress', { exact: true }).click();
  await pressUntil(button('Open order'), button('Release this order'));

  // Stale goods take the release button away. They are made fresh again because handOverByCode
  // starts from that button.
  world.operations.run('counter_goods_stale');
  await expect(page.getByText('Take a new product photo. Update the batch information.')).toBeVisible();
  await expect(button('Release this order')).toBeHidden();
  world.operations.run('counter_goods_stale', { stale: false });

  // Without an argument the switch is found in either position, with true only once it is on. That
  // gives pressUntil both its target and its goal.
  const checked = (isOn?: boolean) =>
    page.getByRole('switch', { name: 'I checked the actual transfer or receipt.', checked: isOn });
  await page.getByLabel('Reason', { exact: true }).last().fill('It is on the statement');
  await pressUntil(checked(), checked(true));
  await expectAccessible(page);
  // Each try reads the state again, so a receipt that has already been confirmed isn't pressed a
  // second time while the button is still on the page.
  await expect(async () => {
    if (payment.state !== 'RECEIVED') await button('Confirm receipt').click({ timeout: 3000 });
    await expect(button('Confirm receipt')).toBeHidden({ timeout: 3000 });
  }).toPass();
  expect(payment.state).toBe('RECEIVED');

  await handOverByCode(page, service);
  await expect(page.getByText('Transfer confirmed.')).toBeVisible();
  expect(life.assignment?.state).toBe('DEPARTED_MARKET');
});
