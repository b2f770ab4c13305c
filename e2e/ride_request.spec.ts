/*
 * Orders rides from the home screen under difficult conditions: a lost reply, a token that runs
 * out, no network, a clock that is ahead, a passenger who isn't verified. Most tests plan a trip
 * in the page, press the final button, and then read the passenger's rides from the service. That
 * list must hold exactly one ride with the chosen values, so a request that was sent again may not
 * order a second car.
 */
import type { Page } from '@playwright/test';
import { requiredPerson } from '../local_service/accounts/people';
import { rides } from '../local_service/rides/rides';
import type { LocalService } from '../local_service/server';
import { expectAccessible } from './accessibility';
import { expect, test } from './app_test';
import { pixelsOnMap } from './map_pixels';
import { button, comeHome, find, home, maya, noah, type PhoneWindow, planTripToSchool, reopen } from './passenger';

/**
 * Reads the service's list at the moment of the call, so call it after the page has shown the
 * result.
 */
const ridesOf = ({ world }: LocalService, phone = maya) => rides(world).of(requiredPerson(world, phone));

test.beforeEach(({ service }) => void service.world.operations.run('rides', { automatic: false }));

async function addStopAndTakeXl(page: Page): Promise<void> {
  await button(page, 'Add stop').click();
  await find(page, 'Search stop', 'Barrows School');
  await page.getByRole('radio', { name: /XL/ }).click();
  // Waits until XL is both checked and priced; a caller may then press the final button without
  // overtaking the quote.
  await expect(page.getByRole('radio', { name: /XL.*USD/ })).toBeChecked();
}

/** Moves the map by so many points and lets it lie still before the finger lifts. */
async function dragMap(page: Page, right: number, down: number): Promise<void> {
  // The path is centred on (180, 330): a drag of 160 right and 240 down runs from (100, 210) to
  // (260, 450).
  await page.mouse.move(180 - right / 2, 330 - down / 2);
  await page.mouse.down();
  await page.mouse.move(180 + right / 2, 330 + down / 2, { steps: 8 });
  await page.waitForTimeout(300);
  await page.mouse.up();
}

/** Ranges of grey. */
const STREET = [254, 255] as const;
/**
 * The three ranges don't overlap, so a pixel can't count for two of them.
 */
const ROUTE = [20, 34] as const;
const CANVAS = [3, 18] as const;

test('from the sign-in to a ride with a stop in another class, though the reply is lost', async ({ page, service }) => {
  await comeHome(page);
  await planTripToSchool(page);
  await addStopAndTakeXl(page);
  await expectAccessible(page);
  // Read before the press, because the radio goes away with the home screen. It is compared with
  // the ride's total in cents: 1234 must have been shown as 12.34.
  const shown = await page.getByRole('radio', { name: /XL/ }).innerText();
  // The ride is made although its answer never arrives, and the page must find it.
  service.world.switches.add({ match: 'POST /api/rides', dropReply: true });
  await button(page, 'Request').click();

  await expect(page).toHaveTitle('Active Ride');
  const [ride, ...others] = ridesOf(service);
  expect(others).toEqual([]);
  expect(ride).toMatchObject({
    rideClass: 'XL',
    paymentMethod: 'cash',
    stops: [{ label: expect.stringContaining('Barrows School') }],
  });
  expect(shown).toContain(((ride?.total ?? 0) / 100).toFixed(2));
  await expect(page.getByText('Finding nearby drivers')).toBeVisible();
});

test('the home screen opens with the pickup that the phone knows', async ({ page }) => {
  // The script is in place before the page's own code runs. `||=` keeps the flag once it is set,
  // so even a "Try again" that shows for a moment is caught, which a look at the finished screen
  // would miss.
  await page.addInitScript(`
    const lacksPickup = () => document.querySelector('[data-testid=request-ride] [aria-label="Try again"]') !== null;
    new MutationObserver(() => { window.lackedPickup ||= lacksPickup(); }).observe(document, { subtree: true, childList: true });
  `);
  await comeHome(page);
  await expect(button(page, 'Confirm pickup location')).toBeEnabled();
  // `false` also proves that the observer ran: without any change seen, the flag would be
  // undefined.
  expect(await page.evaluate('window.lackedPickup')).toBe(false);
});

test('the same as a reservation, over a return to the app and a token that runs out', async ({ page, service }) => {
  await comeHome(page);
  await planTripToSchool(page);
  await addStopAndTakeXl(page);
  await button(page, 'Reserve').click();
  const chosen = page.getByRole('dialog').getByRole('radio', { checked: true });
  // Each of the three columns has its own checked radio, and all must be in view when the dialog
  // opens.
  for (const column of [0, 1, 2]) await expect(chosen.nth(column)).toBeInViewport({ ratio: 0.99 });
  await page.getByRole('dialog').getByText('Tomorrow').click();
  await expectAccessible(page);
  await button(page, 'Confirm').click();

  // The class, the stop and the time must outlast the return to the app, since nothing is chosen
  // again before the press.
  await reopen(page);
  const reserve = button(page, 'Reserve').first();
  await expect(page.getByRole('radio', { name: /XL.*USD/ })).toBeChecked();
  service.world.switches.add({ match: 'POST /api/rides', expireTokens: true });
  await reserve.click();

  await expect(page).toHaveTitle(/Reservations/);
  const [ride, ...others] = ridesOf(service);
  expect(others).toEqual([]);
  expect(ride).toMatchObject({
    status: 'scheduled',
    rideClass: 'XL',
    stops: [{ label: expect.stringContaining('Barrows School') }],
  });
  // More than half an hour ahead. A missing time fails too, because `Date.parse('')` is NaN and no
  // comparison with NaN holds.
  expect(Date.parse(ride?.scheduledAt ?? '') - Date.now()).toBeGreaterThan(3_600_000 / 2);
});

test('an unverified passenger sets the drop-off on the map, goes back once, and rides', async ({ page, service }) => {
  await comeHome(page, noah);
  await button(page, 'Confirm pickup location').click();
  const fare = page.getByTestId('passenger-map-economy-fare');
  // A drag right after the confirmation doesn't count yet.
  await page.waitForTimeout(1500);
  await dragMap(page, 160, 240);
  await expect(fare).toHaveText(/^Economy · /);
  await expect(page.getByTestId('destination')).toContainText('Street');
  await expectAccessible(page);
  await button(page, 'Confirm Drop-off').click();

  await button(page, 'Add stop').click();
  await button(page, 'Close verification required').click();
  // The dialog must be gone first, or Escape could go to it instead of the screen behind.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await page.keyboard.press('Escape');
  // Escape has gone back one step only, so the drop-off is still set and just needs confirming
  // again.
  await button(page, 'Confirm Drop-off').click();
  await page.getByRole('button', { name: 'Choose payment method' }).click();
  await expectAccessible(page);
  await page.getByRole('radio', { name: 'Cash' }).click();
  await button(page, 'Request').click();
  await expect(page).toHaveTitle('Active Ride');
  expect(ridesOf(service, noah)).toMatchObject([{ rideClass: 'ECONOMY', stops: [] }]);
});

test('who comes back from elsewhere, with a clock that is ahead, gets the car to where they are', async ({
  page,
  service,
}) => {
  // The page's clock runs 8 seconds ahead of the service's.
  await page.clock.install({ time: Date.now() + 8000 });
  await comeHome(page, noah);
  await planTripToSchool(page);
  await page.evaluate(() => {
    const { phone } = window as unknown as PhoneWindow;
    // The phone moves while the app is in the background, so the new place has to be noticed on
    // the return.
    phone.background();
    phone.position.moveTo({ lat: 30.315, lon: -81.6557 });
  });
  service.world.clock.advance(3_600_000);
  // Both clocks go on by an hour, and the extra 8,000 ms keep the page's lead of 8 seconds.
  await page.clock.setSystemTime(Date.now() + 3_608_000);
  await reopen(page);
  await button(page, 'Confirm pickup location').click();
  await button(page, 'Confirm Drop-off').click();

  await button(page, 'Add stop').click();
  await button(page, 'Verify account').click();
  await expect(page).toHaveTitle('Passenger Verification');
  await page.keyboard.press('Escape');
  await button(page, 'Request').click();
  await expect(page).toHaveTitle('Active Ride');
  // Matching against a list of one also demands that there is just one ride.
  expect(ridesOf(service, noah)).toMatchObject([{ paymentMethod: 'cash', pickup: { lat: 30.315 } }]);
});

test('without a network the map is drawn and the line follows a stop, and only the price is missing', async ({
  page,
}) => {
  await comeHome(page);
  await planTripToSchool(page);
  // The time is taken right after the network goes, so that requests begun earlier can be told
  // apart.
  const lostAt = await page.evaluate(() => {
    (window as unknown as PhoneWindow).phone.network.off();
    return Date.now();
  });
  const answered: string[] = [];
  page.on('response', (response) => {
    // An answer that was under way may still be told of.
    if (response.request().timing().startTime > lostAt) answered.push(response.url());
  });

  await button(page, 'Add stop').click();
  await expect(page.getByTestId('passenger-stop')).toBeInViewport();
  await page.waitForTimeout(1000);
  // Three drags of 260 points make 780, more than two widths of the 360-point screen, so the
  // streets counted next lie outside the first view.
  for (let drag = 0; drag < 3; drag += 1) await dragMap(page, 260, 0);
  await expect.poll(() => pixelsOnMap(page, STREET)).toBeGreaterThan(2000);
  await expect.poll(() => pixelsOnMap(page, ROUTE)).toBeGreaterThan(300);

  await button(page, 'Confirm Stop').click();
  await expect(home(page).getByRole('alert')).toHaveText('Ride quote unavailable');
  // Only http addresses count; an answer from within the page, such as a blob, needs no network.
  expect(answered.filter((url) => url.startsWith('http'))).toEqual([]);
});

test('between the phone’s bars the clock stands on the dark, and the keyboard covers the sheet and no result', async ({
  page,
}) => {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setSafeAreaInsetsOverride', { insets: { top: 28, bottom: 48 } });
  await comeHome(page);
  // Each of the 360 × 28 = 10,080 pixels under the status bar must be in the dark range.
  expect(await pixelsOnMap(page, CANVAS, { x: 0, y: 0, width: 360, height: 28 })).toBe(360 * 28);
  await expectAccessible(page);
  await button(page, 'Confirm pickup location').click();
  await page.getByRole('textbox', { name: 'Where to go?' }).fill('street');
  const placeOfSheet = () => button(page, 'Confirm Drop-off').boundingBox();
  const before = await placeOfSheet();
  await page.evaluate(() => (window as unknown as PhoneWindow).phone.keyboard.show(300));
  const rows = page.getByRole('button', { name: /Street, Three Rivers/ });
  await expect(rows).toHaveCount(5);
  // The keyboard lies over the sheet and doesn't push it up.
  expect(await placeOfSheet()).toEqual(before);
  await expectAccessible(page);
  // Read before the click, because the rows disappear with the choice.
  const last = await rows.last().innerText();
  await rows.last().click();
  await expect(page.getByTestId('keyboard')).toBeHidden();
  expect(last).toContain(await page.getByRole('textbox', { name: 'Where to go?' }).inputValue());
  const middleOfPin = async () => {
    const box = await page.getByTestId('destination').boundingBox();
    return box && Math.round(box.y + box.height / 2);
  };
  // The pin must come to rest at 370, half the screen's height of 740. Polling allows for the
  // camera's movement, and for a pin that isn't there yet and gives null.
  await expect.poll(middleOfPin).toBe(740 / 2);
});
