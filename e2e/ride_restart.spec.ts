/*
 * Plays one ride through a lost connection, with the test moving the local service by operations
 * while it watches the page. The accepted ride has to reach the phone's disk before the network
 * goes, because the reload that follows happens offline. Once the network is back, the page has to
 * catch up with steps it didn't see.
 */
import { expectAccessible } from './accessibility';
import { button, comeHome, maya, type PhoneWindow, planTripToSchool } from './passenger';
import { fileOnDisk } from './phone_disk';
import { expect, rideSheet, test } from './ride';

test('after a restart without a network the ride is still known, and catches up with the server', async ({
  page,
  service,
}) => {
  const run = (name: string, values: object = {}) => service.world.operations.run(name, { phone: maya, ...values });
  const network = (to: 'on' | 'off') =>
    page.evaluate((to) => (window as unknown as PhoneWindow).phone.network[to](), to);
  // The test moves the ride on by ride_next itself, so that each state comes at a known point.
  run('rides', { automatic: false });
  await comeHome(page);
  await planTripToSchool(page);
  await button(page, 'Request').click();
  await expect(page.getByText('Finding nearby drivers')).toBeVisible();
  run('ride_next');
  run('driver_is_late');
  // Waits for the disk, not for the screen: a reload before the accepted snapshot is written could
  // find an older state.
  await expect
    .poll(() => fileOnDisk(page, '/active-ride-snapshots/'), { timeout: 30_000 })
    .toContain('"status":"accepted"');

  await network('off');
  await page.reload();
  await expect(rideSheet(page)).toContainText(/TR 01/, { timeout: 30_000 });
  await expect(rideSheet(page)).toContainText('Reconnecting...');
  await expect(page.getByText('Finding nearby drivers')).toBeHidden();
  await expectAccessible(page);

  // The names only count the steps, as ride_next gets none of them. The page last knew "accepted"
  // and has to end at the rating.
  for (const _ of ['arrived', 'aboard', 'completed']) run('ride_next');
  await network('on');
  await expect(page).toHaveTitle('Rate Driver', { timeout: 30_000 });
});
