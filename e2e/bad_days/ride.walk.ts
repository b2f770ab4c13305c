import type { Locator, Page } from '@playwright/test';
import { requiredPerson } from '../../local_service/accounts/people';
import { walletOf } from '../../local_service/payments/bonus';
import { settlementOf } from '../../local_service/payments/settlement';
import { exactMoney } from '../../local_service/rides/fares';
import type { Place, Ride } from '../../local_service/rides/ride';
import { goOnUntil } from '../../local_service/rides/ride_life';
import { rides } from '../../local_service/rides/rides';
import { expect, test } from '../app_test';
import { button, comeHome, home, maya } from '../passenger';
import { rideSheet } from '../ride';
import { type Walk, walks } from './walks';

const FIRST_GOAL = 'Three Rivers High School';
const SECOND_GOAL = 'Barrows School';
const ENDINGS = ['cancel', 'Cash', 'Transfer by phone number'] as const;

const text = (page: Page, words: string | RegExp) => page.getByText(words).filter({ visible: true }).first();
const person = ({ service }: Walk) => requiredPerson(service.world, maya);
const ridesOf = (day: Walk) => rides(day.service.world).of(person(day));
const operate = ({ service }: Walk, name: string, values = {}) =>
  service.world.operations.run(name, { phone: maya, ...values });

/** Presses the first of the controls that the screen offers; false when it offers none. */
async function pressFirst({ weather }: Walk, ...controls: Locator[]): Promise<boolean> {
  for (const control of controls.map((all) => all.filter({ visible: true }).first())) {
    if (!(await control.isVisible()) || !(await control.isEnabled({ timeout: 1000 }))) continue;
    weather.note(`PRESS ${String(control).replace(/\.visible.*/, '')}`);
    await control.click();
    return true;
  }
  return false;
}

const again = { name: /^(Retry|Try again|Tap to retry)/ };
/** A window's button first: what lies under it takes no press. */
const answerNotices = (day: Walk) =>
  pressFirst(
    day,
    button(day.page, 'OK'),
    day.page.getByRole('dialog').getByRole('button', again),
    day.page.getByRole('button', again),
  );

async function searchPlace(day: Walk, place: string): Promise<boolean> {
  const field = day.page.getByRole('textbox', { name: 'Where to go?' });
  if (!(await field.isVisible())) return false;
  await field.fill('');
  await field.fill(place);
  await day.page.getByRole('button', { name: new RegExp(`^${place}`) }).click({ timeout: 5000 });
  return true;
}

async function order(day: Walk, payment: string): Promise<Ride> {
  const { page, weather } = day;
  let hasChosenGoal = false;
  await weather.step(
    'order',
    () => text(page, 'Finding nearby drivers').isVisible(),
    async () => {
      // The choice of a payment covers whatever else could be answered.
      if (await pressFirst(day, page.getByRole('radio', { name: payment }))) return;
      // Beside a request that never arrived, "Try again" only asks after it. "Request" sends it again.
      if (await answerNotices(day)) await page.waitForTimeout(500);
      if (await pressFirst(day, button(page, 'Request'))) return;
      if (await pressFirst(day, page.getByRole('button', { name: 'Choose payment method' }))) return;
      if (await pressFirst(day, button(page, 'Confirm pickup location'))) hasChosenGoal = false;
      else if (hasChosenGoal) hasChosenGoal = !(await pressFirst(day, button(page, 'Confirm Drop-off')));
      else hasChosenGoal = (await searchPlace(day, FIRST_GOAL)) || (await button(page, 'Confirm Drop-off').isVisible());
    },
  );
  expect(ridesOf(day).filter(({ status }) => status === 'matching')).toHaveLength(1);
  return ridesOf(day)[0] as Ride;
}

async function changeDestination(day: Walk, ride: Ride): Promise<void> {
  const { page, weather } = day;
  const first = ride.destination;
  const shows = ({ address }: Place) => rideSheet(page).getByText(`Destination: ${address}`).isVisible();
  let agreed = '';
  let hasChosenGoal = false;
  await weather.step(
    'change',
    async () => ride.destination !== first && (await shows(ride.destination)) && isSheetFree(page),
    async () => {
      // The question covers whatever else the screen offers.
      const isAsked = await button(page, 'Accept change').isVisible();
      if (!isAsked && (await answerNotices(day))) return;
      if (isAsked) {
        agreed = await text(page, /^New fare: /).innerText();
        await pressFirst(day, button(page, 'Accept change'));
      } else if (await page.getByRole('textbox', { name: 'Where to go?' }).isVisible()) {
        if (hasChosenGoal) hasChosenGoal = !(await pressFirst(day, button(page, 'Confirm Drop-off')));
        else hasChosenGoal = await searchPlace(day, SECOND_GOAL);
      } else if (!(await pressFirst(day, button(page, 'Confirm Drop-off'), button(page, 'Expand bottom panel')))) {
        hasChosenGoal = false;
        if (await shows(first)) await pressFirst(day, button(page, 'Change'));
      }
    },
  );
  expect(ride.destinationChanges).toBe(1);
  expect(agreed).toBe(`New fare: ${exactMoney(ride.total)} USD`);
}

const isSheetFree = async (page: Page) =>
  (await rideSheet(page).isVisible()) && !(await button(page, 'Accept change').isVisible());

/** After a paid wait, so that there is a fee to take once and to tell of. */
async function cancel(day: Walk, ride: Ride): Promise<number> {
  const { page, weather, service } = day;
  goOnUntil(rides(service.world), ride, 'driver_arrived');
  operate(day, 'driver_has_waited');
  let isFeeTold = false;
  await weather.step(
    'cancel',
    () => home(page).isVisible(),
    async () => {
      const toldNow = await text(page, /Bonus was charged in favor of the driver/).isVisible();
      isFeeTold ||= toldNow;
      if (toldNow) await pressFirst(day, button(page, 'OK'));
      else
        await pressFirst(day, button(page, 'Expand bottom panel'), button(page, 'Cancel ride'), button(page, 'Retry'));
    },
  );
  expect([ride.status, ride.cancellationFee?.collected, isFeeTold]).toEqual(['cancelled', true, true]);
  return ride.cancellationFee?.hundredths ?? 0;
}

async function payAndRate(day: Walk, ride: Ride): Promise<number> {
  const { page, weather, service } = day;
  goOnUntil(rides(service.world), ride, 'completed');
  const settlement = settlementOf(service.world, ride);
  const fourStars = page.getByRole('radio', { name: '4 stars' });
  await weather.step(
    'pay',
    () => home(page).isVisible(),
    async () => {
      if (await answerNotices(day)) return;
      if (await pressFirst(day, button(page, 'Cash handed over'), button(page, 'I sent the transfer'))) return;
      if (settlement.cash === 'due' && !settlement.transfer?.reportedAt) {
        await pressFirst(day, button(page, 'Refresh transfer status'));
        return;
      }
      if (await pressFirst(day, fourStars)) await pressFirst(day, button(page, 'Submit rating'));
    },
  );
  expect(settlement).toMatchObject({
    stars: 4,
    ...(ride.paymentMethod === 'cash'
      ? { cash: 'handed_over' }
      : { transfer: { state: 'PASSENGER_REPORTED_SENT', revision: 2 } }),
  });
  return settlement.capturedBonus;
}

walks(test, 'ride', async (day) => {
  const { page, service, weather, seed } = day;
  const ending = ENDINGS[seed % ENDINGS.length] ?? 'cancel';
  const wallet = walletOf(service.world, person(day));
  const bonusBefore = wallet.hundredths;
  operate(day, 'rides', { automatic: false });
  await comeHome(page);
  const ridesBefore = ridesOf(day).length;

  const ride = await order(day, ending === 'cancel' ? 'Cash' : ending);
  const changesOnTheWay = ending !== 'cancel' && weather.diceFor('stage').next() < 0.5;
  goOnUntil(rides(service.world), ride, changesOnTheWay ? 'in_progress' : 'accepted');
  // A standing car spares the machine the drawing of the map.
  operate(day, 'driver_is_late');
  await changeDestination(day, ride);
  const bonusDue = await (ending === 'cancel' ? cancel : payAndRate)(day, ride);

  // Whatever still lies on the phone's disk must not order, change or pay anything at the next start.
  await page.reload();
  await weather.step(
    'next start',
    async () => (await button(page, 'Confirm pickup location').isVisible()) && home(page).isVisible(),
    () => answerNotices(day),
  );
  expect(ridesOf(day)).toHaveLength(ridesBefore + 1);
  expect(ride.destinationChanges).toBe(1);
  expect(bonusBefore - wallet.hundredths).toBe(bonusDue);
});
