/*
 * Changes a ride that is already under way and compares what the page tells with the service's own
 * `ride` object, which shows each change as it is made. `followRide` puts the ride into the wanted
 * status and reloads, so the page has to find it by itself. Several steps are repeated with the
 * reply lost: the service has done the work, and the page must still arrive at the same result
 * without doing it twice.
 */
import type { Page } from '@playwright/test';
import { runningRideOf } from '../local_service/rides/driver/ride_operations';
import { exactMoney } from '../local_service/rides/fares';
import type { RideStatus } from '../local_service/rides/ride';
import type { LocalService } from '../local_service/server';
import { expectAccessible } from './accessibility';
import { button, comeHome, find, home, maya } from './passenger';
import { expect, pressInSheet, rideSheet, test } from './ride';

const SCHOOL = 'Three Rivers High School';

async function followRide(page: Page, { world }: LocalService, status: RideStatus) {
  const run = (name: string, values: object = {}) => world.operations.run(name, { phone: maya, ...values });
  run('rides', { automatic: false });
  await comeHome(page);
  run('add_ride', { status });
  const ride = runningRideOf(world, maya);
  // The search has to be over before the reload, so that the page opens on the offer of other
  // classes.
  if (status === 'matching') run('search_ends');
  await page.reload();
  await expect(rideSheet(page)).toBeVisible({ timeout: 30_000 });
  return {
    run,
    ride,
    /** Chromium itself repeats a request whose connection was closed, so the reply is taken away in the page. */
    loseReply: (path: string) =>
      page.route(`**/api/rides/*/${path}`, (route) => route.fetch().then(() => route.abort()), { times: 1 }),
  };
}

test('a search without a driver goes on in another class and at a price of their own, then is cancelled', async ({
  page,
  service,
}) => {
  const { run, ride, loseReply } = await followRide(page, service, 'matching');
  // Accepts only two or three minutes and some seconds: 2:59 fits, 1:59 doesn't. A countdown that
  // has run low can't pass for a new search.
  const countdown = page.getByText(/^[23]:\d\d$/);
  const other = (type: string) => rideSheet(page).getByRole('button', { name: new RegExp(type) });
  await expect(other('XL')).toBeEnabled();
  await expectAccessible(page);

  // The price changes after it was shown, so the first press is refused and the class stays
  // ECONOMY. The second press accepts the fresh price.
  run('price_moves');
  await pressInSheet(page, /XL/);
  await expect(page.getByText('The ride changed before confirmation. Review a fresh price.')).toBeVisible();
  expect(ride.rideClass).toBe('ECONOMY');

  await pressInSheet(page, /XL/);
  await expect(countdown).toBeVisible();
  await expect(page.getByText(`Searching for XL. Accepted fare: ${exactMoney(ride.total)} USD`)).toBeVisible();

  run('search_ends');
  // Only the first reply is cut, after the service has handled the request; whatever the page asks
  // next gets through.
  await loseReply('retry-dispatch/execute');
  await pressInSheet(page, /Economy/);
  await expect(page.getByText('The service confirmed the accepted price and updated the ride.')).toBeVisible();
  expect(ride.rideClass).toBe('ECONOMY');

  for (const isLost of [false, true]) {
    // A whole price in dollars above the present total, which is in cents: 1234 gives 13 + 2 = 15,
    // and the ride must then cost 1500. The second round starts from that total, so it types
    // `17,00` and expects 1700.
    const own = Math.ceil(ride.total / 100) + 2;
    run('search_ends');
    if (isLost) await loseReply('dispatch-continuation/*/confirm');
    await page.getByRole('textbox', { name: 'Your price' }).fill(isLost ? `${own},00` : String(own));
    await pressInSheet(page, 'Apply');
    await expect(countdown).toBeVisible();
    expect(ride.total).toBe(own * 100);
  }

  run('search_ends');
  await pressInSheet(page, 'Cancel ride');
  await expect(home(page)).toBeVisible({ timeout: 30_000 });
  // Cancelling during the search costs nothing.
  expect([ride.status, ride.cancellationFee]).toEqual(['cancelled', null]);
});

test('a stop is added and removed, the destination changed, and a late cancellation tells its fee', async ({
  page,
  service,
}) => {
  test.slow();
  const { run, ride, loseReply } = await followRide(page, service, 'driver_arrived');
  // Only pending stops count, whatever else the ride's list still holds.
  const liveStops = () => ride.stops.filter(({ status }) => status === 'pending').map(({ address }) => address);

  // The fare is read before the press, because the card closes afterwards. It must equal the
  // ride's total once the change is told, so the price charged is the price that was offered.
  async function accept(told: string | RegExp, isLost: boolean): Promise<void> {
    const card = page.getByRole('dialog');
    const fare = await card.getByText(/^New fare: /).innerText();
    await expectAccessible(page);
    if (isLost) await loseReply('route-quote/accept');
    await button(page, 'Accept change').click();
    await expect(page.getByText(told, { exact: true })).toBeVisible();
    expect(fare).toBe(`New fare: ${exactMoney(ride.total)} USD`);
    await expect(card).toBeHidden();
    if (typeof told === 'string') await expect(page.getByText(fare)).toBeVisible();
  }

  // Each round removes the stop it has added, so the second begins with the same ride as the
  // first.
  for (const isLost of [false, true]) {
    await pressInSheet(page, 'STOP');
    await find(page, 'Search stop', SCHOOL);
    await expectAccessible(page);
    await button(page, 'Confirm Stop').click();
    await accept('Stop added', isLost);
    expect(liveStops()).toEqual([SCHOOL]);

    // The name is matched exactly, so this isn't `Cancel ride`.
    await pressInSheet(page, 'Cancel');
    await accept('Stop removed', isLost);
    expect(liveStops()).toEqual([]);
  }

  await pressInSheet(page, 'Change');
  await find(page, 'Where to go?', SCHOOL);
  await button(page, 'Confirm Drop-off').click();
  await expect(button(page, 'Accept change')).toBeVisible();
  // The card comes back after a restart. Then both the price and the route tell of the change, and the later notice stays.
  await page.reload();
  await accept(/^(Drop-off changed|New fare accepted)$/, false);
  expect(ride.destination.address).toBe(SCHOOL);

  run('driver_has_waited');
  // The cancellation is carried out but its reply is lost, and the page must still tell the fee.
  await loseReply('cancel');
  await pressInSheet(page, 'Cancel ride');
  await expect(page.getByText(/Bonus was charged in favor of the driver/)).toBeVisible();
  await button(page, 'OK').click();
  await expect(home(page)).toBeVisible({ timeout: 30_000 });
});
