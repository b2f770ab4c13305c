import type { Page } from '@playwright/test';
import { requiredPerson } from '../local_service/accounts/people';
import { walletOf } from '../local_service/payments/bonus';
import { settlementOf } from '../local_service/payments/settlement';
import type { Ride } from '../local_service/rides/ride';
import { goOnUntil } from '../local_service/rides/ride_life';
import { rides } from '../local_service/rides/rides';
import type { LocalService } from '../local_service/server';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { button, comeHome, home, maya, planTripToSchool } from './passenger';

const text = (page: Page, words: string | RegExp) => page.getByText(words).filter({ visible: true });
const row = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) });
const newest = ({ world }: LocalService) => rides(world).of(requiredPerson(world, maya))[0] as Ride;
const operate = ({ world }: LocalService, name: string, input = {}) =>
  world.operations.run(name, { phone: maya, ...input });
const dollars = (hundredths: number) => `${(hundredths / 100).toFixed(2)} USD`;

test.beforeEach(({ service }) => void operate(service, 'rides', { automatic: false }));

async function rideToItsEnd(page: Page, service: LocalService): Promise<Ride> {
  await expect(page).toHaveTitle('Active Ride');
  const ride = newest(service);
  goOnUntil(rides(service.world), ride, 'completed');
  await expect(text(page, 'Ride completed')).toBeVisible({ timeout: 30_000 });
  return ride;
}

async function openFromMenu(page: Page, name: string): Promise<void> {
  await button(page, 'Menu').click();
  await row(page, name).click();
}

test.use({ secondTapMs: 150 });

test('a ride paid with Bonus and cash ends in the amounts that were agreed, in a long history', async ({
  page,
  service,
}) => {
  const wallet = walletOf(service.world, requiredPerson(service.world, maya));
  const before = wallet.hundredths;
  await comeHome(page);
  await planTripToSchool(page);
  await expect(page.getByRole('switch', { name: 'Use Bonus' })).toBeChecked();
  const agreed = await home(page).innerText();
  await button(page, 'Request').click();
  const ride = await rideToItsEnd(page, service);
  const bonus = before - wallet.hundredths;
  const cash = dollars(ride.total - bonus);
  expect(bonus).toBe(Math.floor(ride.total / 2));
  expect(agreed.replaceAll('\u00a0', ' ')).toContain(dollars(ride.total));
  expect(agreed.replaceAll('\u00a0', ' ')).toContain(cash);

  await expect(text(page, cash)).toBeVisible();
  await expectAccessible(page);
  service.world.switches.add({ match: 'POST /api/rides/*/cash/passenger-confirm', dropReply: true });
  await button(page, 'Cash handed over').click();
  await page.getByRole('checkbox', { name: 'Add driver to Trusted Drivers' }).click();
  await expect(button(page, 'Submit rating')).toBeDisabled();
  await page.getByRole('radio', { name: 'Owen Blake' }).click();
  await expectAccessible(page);
  await button(page, 'Submit rating').click();
  await text(page, 'Driver added to your trusted list.').click();

  operate(service, 'driver_confirms_payment');
  operate(service, 'past_rides', { count: 493 });
  service.world.switches.add({ match: 'GET /api/passengers/*/rides', refuse: { status: 503 } });
  await openFromMenu(page, 'Ride history');
  await expect(text(page, 'Total rides')).toBeVisible();
  await expect(text(page, 'No rides yet')).toBeHidden();
  await page.getByRole('button', { name: 'Tap to retry' }).click();
  const card = page.getByRole('button', { name: ride.id });
  await expect(card).toContainText(`Ride fare ${dollars(ride.total)}`);
  await expect(card).toContainText(`Cash confirmed ${cash}`);
  await expect(page.getByTestId('ride-history')).toContainText('Total rides500');
  await expectAccessible(page);
  expect(await text(page, 'Tap to view receipt').count()).toBeLessThan(30);

  await card.click();
  await expect(page.getByTestId('receipt-total')).toHaveText(dollars(ride.total));
  await expect(text(page, `Cash remainder${cash}`)).toBeVisible();
  await expect(text(page, `Bonus fare portion${(bonus / 100).toFixed(2)} Bonus`)).toBeVisible();
  await expectAccessible(page);
});

test('a transfer is reported once, over a lost reply and a restart, and stays reachable until it is confirmed', async ({
  page,
  service,
}) => {
  await comeHome(page);
  await planTripToSchool(page, 'Transfer by phone number');
  await page.getByRole('switch', { name: 'Use Bonus' }).click();
  await button(page, 'Request').click();
  const ride = await rideToItsEnd(page, service);
  await expect(text(page, dollars(ride.total))).toBeVisible();
  await button(page, 'Copy number').click();
  await expect(text(page, 'Copied')).toBeVisible();
  expect(await page.evaluate('phone.clipboard.read()')).toBe(ride.driver?.phone);

  let posts = 0;
  await page.route('**/report-sent', async (route) => {
    posts += 1;
    service.world.switches.add({ match: 'GET /api/passenger/rides/*/payment-state', refuse: { status: 503 } });
    await route.fetch();
    await route.abort();
  });
  await button(page, 'I sent the transfer').click();
  await expect(text(page, 'Could not update the transfer status.')).toBeVisible();
  await page.evaluate('phone.background()');
  // The open screens are written to the phone's disk as the app leaves the foreground.
  await expectAccessible(page);
  await page.reload();
  await expect(text(page, 'Waiting for the driver to check')).toBeVisible({ timeout: 30_000 });
  expect(posts).toBe(1);

  await page.getByRole('radio', { name: '4 stars' }).click();
  await button(page, 'Submit rating').click();
  await expect(home(page)).toBeVisible({ timeout: 30_000 });
  expect(settlementOf(service.world, ride).stars).toBe(4);

  operate(service, 'driver_disputes_transfer');
  service.world.switches.add({ match: 'GET /api/passenger/rides/*/receipt', refuse: { status: 200, body: {} } });
  await openFromMenu(page, 'Ride history');
  await page.getByRole('button', { name: ride.id }).click();
  await expect(text(page, 'Receipt unavailable')).toBeVisible();
  await expect(text(page, 'The driver reported a payment problem.')).toBeVisible();
  await expectAccessible(page);
  await page.getByText('The driver reported a payment problem.').scrollIntoViewIfNeeded();
  await button(page, 'Copy all').click();
  await expect(text(page, 'Copied')).toBeInViewport();
  operate(service, 'driver_confirms_payment');
  await button(page, 'Refresh transfer status').click();
  await expect(text(page, 'The driver confirmed receiving the full payment.')).toBeVisible();
  await button(page, 'Go back').click();
  await page.getByRole('button', { name: ride.id }).click();
  await expect(page.getByTestId('receipt-total')).toHaveText(dollars(ride.total));
});

test('a transfer that becomes known late moves no button from under the finger', async ({ page, service }) => {
  await comeHome(page);
  await planTripToSchool(page, 'Transfer by phone number');
  await button(page, 'Request').click();
  await expect(page).toHaveTitle('Active Ride');
  service.world.switches.add({
    match: 'GET /api/passenger/rides/*/payment-state',
    refuse: { status: 503 },
    times: Number.POSITIVE_INFINITY,
  });
  await rideToItsEnd(page, service);
  await expect(page.getByRole('checkbox', { name: 'Add driver to Trusted Drivers' })).toBeVisible();
  await expectAccessible(page);
  // As in large text.
  await page.setViewportSize({ width: 277, height: 240 });
  await expect(button(page, 'Open transfer details')).toBeInViewport({ ratio: 1 });
  const place = await button(page, 'Submit rating').boundingBox();
  service.world.switches.clear();
  await expect(button(page, 'I sent the transfer')).toBeVisible();
  expect(await button(page, 'Submit rating').boundingBox()).toEqual(place);
});

test('a trusted driver declines, is asked again and drives; then the passenger removes her', async ({
  page,
  service,
}) => {
  await comeHome(page);
  await planTripToSchool(page);
  await page.getByRole('switch', { name: 'Trusted Driver options' }).click();
  await button(page, 'Request').click();
  for (const accepts of [false, true]) {
    await expect(button(page, 'REQUEST Samira Odinaeva')).toBeVisible();
    await expectAccessible(page);
    await button(page, 'REQUEST Samira Odinaeva').click();
    await expect(text(page, /^\d+ sec$/)).toBeVisible();
    operate(service, 'trusted_driver_answers', { accepts });
  }
  const ride = await rideToItsEnd(page, service);
  expect(ride.driver?.fullName).toBe('Samira Odinaeva');
  await button(page, 'Cash handed over').click();
  await expect(text(page, 'Already in your Trusted Drivers')).toBeVisible();
  await button(page, 'Submit rating').click();
  await text(page, 'Tap anywhere to close.').click();

  await openFromMenu(page, 'Trusted Driver');
  await expect(text(page, 'In your trusted list')).toHaveCount(3);
  await expectAccessible(page);
  await button(page, 'Remove Samira Odinaeva').click();
  await button(page, 'Remove').click();
  await expect(text(page, 'In your trusted list')).toHaveCount(2);
  await expect(text(page, 'Samira Odinaeva')).toBeHidden();
});

test('a trusted driver who has a next trip is reserved, and the reservation cancelled', async ({ page, service }) => {
  await comeHome(page);
  await planTripToSchool(page);
  await page.getByRole('switch', { name: 'Trusted Driver options' }).click();
  await button(page, 'Request').click();
  service.world.switches.add({ match: 'PATCH /api/rides/*/cancel', refuse: { status: 503 } });
  await button(page, 'SCHEDULE Farrukh Nazarov').click();
  await expect(text(page, /^Trusted Driver is temporarily unavailable/)).toBeInViewport();
  await button(page, 'SCHEDULE Farrukh Nazarov').click();
  await button(page, 'Confirm pickup location').click();
  await expect(page.getByTestId('passenger-map-economy-fare')).toHaveText(/^Economy · /);
  await button(page, 'Confirm Drop-off').click();
  await page.getByRole('button', { name: 'Choose payment method' }).click();
  await page.getByRole('radio', { name: 'Cash' }).click();
  await button(page, 'Reserve').first().click();

  await expect(text(page, 'Awaiting driver')).toBeVisible();
  operate(service, 'driver_takes_reservation');
  await expect(text(page, 'Farrukh Nazarov')).toBeVisible();
  await expectAccessible(page);
  await button(page, 'Cancel reservation').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel reservation' }).click();
  await button(page, 'OK').click();
  await page.getByRole('button', { name: 'Tap to expand' }).click();
  await expect(button(page, 'Contact support')).toBeVisible();
  expect(newest(service)).toMatchObject({ dispatchType: 'reservation', status: 'cancelled' });
  await button(page, 'Request ride').click();
  await expect(home(page)).toBeVisible();
});
