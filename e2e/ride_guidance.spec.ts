/*
 * Takes one ride from a driver on the way to the drop-off, and at each stage checks the banner
 * against what the phone has said aloud. The service moves the car by operations, while the page
 * moves the passenger and keeps the list of spoken texts.
 */
import type { Page } from '@playwright/test';
import { runningRideOf } from '../local_service/rides/driver/ride_operations';
import { expectAccessible } from './accessibility';
import { button, comeHome, maya, type PhoneWindow, reopen } from './passenger';
import { expect, expectPlateInFoldedSheet, rideSheet, test } from './ride';

/**
 * Gives all utterances in order, one to a line, or an empty string if nothing was said.
 */
const spoken = (page: Page) =>
  page.evaluate(() => (window as unknown as PhoneWindow).phone.speech.spoken.map(({ text }) => text).join('\n'));

test('banner, walk and voice follow a ride over a wrong turn to its drop-off', async ({ page, service: { world } }) => {
  const run = (name: string, values = {}) => world.operations.run(name, { phone: maya, ...values });
  const banner = page.getByTestId('ride-banner');

  run('rides', { automatic: false });
  await comeHome(page);
  run('add_ride', { status: 'accepted' });
  const { pickup } = runningRideOf(world, maya);
  run('driver_is_late');
  await reopen(page);
  await expect(banner).toContainText(/Arrives in 1 min\s*0\.2 mi to pickup/);
  await button(page, 'Enable voice guidance').click();

  run('ride_next');
  await expect(banner).toContainText(/Check the car plate before boarding: \w+/);
  await expect(banner).toContainText(/Free\d:\d\dPaid\d:\d\d/);
  // The timers run by themselves between the service's answers.
  await page.route('**/wait_passenger', (route) => route.abort());
  // The poll's expected value is read once, before polling starts; the check passes as soon as the
  // banner shows another time.
  const timers = async () => /Free\d:\d\dPaid\d:\d\d/.exec((await banner.textContent()) ?? '')?.[0];
  await expect.poll(timers).not.toBe(await timers());
  // 0.0004 degrees of latitude is about 44 metres, far enough from the pickup to need a walk.
  await page.evaluate((place) => (window as unknown as PhoneWindow).phone.position.moveTo(place), {
    lat: pickup.lat + 0.0004,
    lon: pickup.lon,
  });
  // The sheet has a time only once a route on foot is known.
  await expect(rideSheet(page)).toContainText(/ETA: \d min/, { timeout: 30_000 });
  await expectPlateInFoldedSheet(page);
  await expect(page.getByText(/^Walk to your car/)).toBeInViewport();
  await expect(page.getByTestId('driver-road-badge')).toBeHidden();
  await expectAccessible(page);
  // Voice guidance is on by now, yet nothing may be spoken before the ride starts.
  expect(await spoken(page)).toBe('');

  run('ride_next');
  await expect(banner).toContainText(/(Turn|Slight) (left|right)|Continue straight/);
  await expect(button(page, 'Mute voice guidance')).toBeVisible();

  run('driver_leaves_route', { metres: 0 });
  // Every failed try drives the car 25 metres further, so the test needn't know how far off the
  // next spoken turn is.
  await expect(async () => {
    run('driver_step', { metres: 25 });
    expect(await spoken(page)).toMatch(/(Turn|Bear) (left|right)/);
  }).toPass({ intervals: [500], timeout: 40_000 });
  // The pattern below ends in `$` without the multiline flag, so the arrival must be the last
  // thing said.
  run('driver_step');
  await expect(banner).toContainText(/East Street 40\s*You have arrived.*0 ft/);
  await expect.poll(() => spoken(page)).toMatch(/You have arrived at your destination\.$/);
});
