import type { Locator, Page } from '@playwright/test';
import { addMessage, threadsOf } from '../local_service/communication/threads';
import { runningRideOf } from '../local_service/rides/driver/ride_operations';
import type { LocalService } from '../local_service/server';
import { expectAccessible } from './accessibility';
import { button, comeHome, maya, planTripToSchool, reopen } from './passenger';
import { expect, expectPlateInFoldedSheet, pressInSheet, rideSheet, test } from './ride';

const otherSide =
  ({ world }: LocalService) =>
  (name: string, values: object = {}) =>
    world.operations.run(name, { phone: maya, ...values });

async function seeAlsoAfterRestart(page: Page, text: string | RegExp): Promise<void> {
  await expect(page.getByText(text).first()).toBeVisible();
  await page.reload();
  await expect(page.getByText(text).first()).toBeVisible({ timeout: 30_000 });
  await expectAccessible(page);
}

async function dragDown(page: Page, from: Locator, px: number): Promise<void> {
  await from.hover();
  const { x = 0, y = 0, width = 0, height = 0 } = (await from.boundingBox()) ?? {};
  await page.mouse.down();
  for (const travel of [5, px / 2, px]) await page.mouse.move(x + width / 2, y + height / 2 + travel);
  await page.mouse.up();
}

test('a ride from the order to the rating, with a restart in each phase and the sockets cut', async ({
  page,
  service,
}) => {
  test.slow();
  const run = otherSide(service);
  run('rides', { automatic: false });
  await comeHome(page);
  await planTripToSchool(page);
  await button(page, 'Request').click();
  await seeAlsoAfterRestart(page, /^[23]:\d\d$/);
  await expect(rideSheet(page)).toBeHidden();
  await expect(button(page, 'Cancel ride')).toBeEnabled();

  run('ride_next');
  // A standing car spares a busy machine the drawing of the map.
  run('driver_is_late');
  await seeAlsoAfterRestart(page, /TR 01$/);
  await expect(rideSheet(page)).toContainText(/ETA: \d+ min/);

  run('ride_next');
  await expect(page.getByText(/Walk to your car|Your car is nearby/)).toBeAttached();
  run('cut_sockets');
  await seeAlsoAfterRestart(page, /Check the car plate before boarding: /);

  run('ride_next');
  await expect(button(page, 'SOS')).toBeEnabled();
  await page.reload();
  await expect(button(page, 'SOS')).toBeEnabled({ timeout: 30_000 });

  run('driver_step');
  await pressInSheet(page, 'I am no longer in the vehicle');
  await expect(button(page, 'I am no longer in the vehicle')).toBeHidden();
  await expect
    .poll(() => service.world.requests.filter(({ path }) => path.endsWith('/passenger-exit')))
    .toContainEqual(expect.objectContaining({ method: 'POST', status: 200 }));

  run('ride_next');
  await expect(page).toHaveTitle('Rate Driver');
});

test('the driver ends early from the other side, and the passenger is asked above the sheet', async ({
  page,
  context,
  service,
}) => {
  const run = otherSide(service);
  run('rides', { automatic: false });
  await comeHome(page);
  run('add_ride', { status: 'in_progress' });
  run('driver_is_late');
  await reopen(page);
  await expect(button(page, 'SOS')).toBeEnabled();

  // The sheet collapses by itself, once. A short drag from a button then presses nothing; a long one collapses it.
  await button(page, 'Expand bottom panel').click();
  await dragDown(page, button(page, 'Change'), 60);
  await dragDown(page, rideSheet(page).getByText(/^Destination: /), 260);
  await expect(button(page, 'Expand bottom panel')).toBeVisible();
  await expect(page.getByText('Choose new drop-off')).toBeHidden();

  run('ride_check', { channel: 'operational_stuck' });
  const check = page.getByTestId('ride-check');
  await expect(check).toBeVisible({ timeout: 30_000 });
  await expectPlateInFoldedSheet(page);
  const [thread] = threadsOf(service.world, runningRideOf(service.world, maya).personId);
  if (thread)
    addMessage(service.world, thread, 'admin', `Leave the car. ${'Keep away from it until we call. '.repeat(30)}`);
  const order = check.getByText(/^Leave the car/);
  await expect(order).toBeVisible({ timeout: 30_000 });
  // It begins at its first line, and all of it can be read.
  const top = async (part: Locator) => (await part.boundingBox())?.y ?? 0;
  const heading = check.getByRole('heading');
  await expect.poll(async () => (await top(order)) - (await top(heading))).toBeGreaterThan(0);
  expect((await order.boundingBox())?.height).toBeGreaterThan(300);
  const control = await context.newPage();
  await control.goto('/control');
  await expect(control.getByText('Ride: in_progress')).toBeVisible();
  await button(control, 'Driver ends early').click();
  await page.bringToFront();
  await expect(page.getByText(/^Did \w+ drop you off\?$/)).toBeVisible();
  await expectAccessible(page);
  await button(page, 'Not now').click();
  await expect(button(page, 'Not now')).toBeHidden();

  run('driver_ends_early', { seconds: 0 });
  await expect(page.getByText('Confirmation expired. Your ride continues.')).toBeVisible();

  run('driver_ends_early');
  await button(page, 'Expand bottom panel').click();
  // Nothing lies over the question, though the sheet is open.
  await page.getByText(/^Did \w+ drop you off\?$/).hover();
  await button(page, 'Yes, complete ride').click();
  await expect(page.getByText('Thanks for confirming the drop-off.')).toBeVisible();
  await expect(page).toHaveTitle('Rate Driver');
});
