/*
 * Takes one ride through bad weather: it is ordered, its destination is changed on the way, and
 * the seed decides whether it is cancelled or paid for and rated. The steps press what the screen
 * offers, while the checks read the service's ride, settlement and wallet, which are fetched once
 * and looked at again as they change. Both endings return the bonus they should have cost, in
 * hundredths, and after a reload the walk compares that sum with what the wallet has lost.
 */
import type { Page } from '@playwright/test';
import { walletOf } from '../../local_service/payments/bonus';
import { settlementOf } from '../../local_service/payments/settlement';
import { exactMoney } from '../../local_service/rides/fares';
import type { Place, Ride } from '../../local_service/rides/ride';
import { goOnUntil } from '../../local_service/rides/ride_life';
import { rides } from '../../local_service/rides/rides';
import { expect, test } from '../app_test';
import { button, comeHome, home } from '../passenger';
import { rideSheet } from '../ride';
import { answerNotices, operate, person, planTrip, pressFirst, ridesOf, searchPlace, text } from './passenger_steps';
import { type Walk, walks } from './walks';

const SECOND_GOAL = 'Barrows School';
const ENDINGS = ['cancel', 'Cash', 'Transfer by phone number'] as const;

async function order(day: Walk, payment: string): Promise<Ride> {
  const { page } = day;
  await planTrip(
    day,
    payment,
    () => text(page, 'Finding nearby drivers').isVisible(),
    () => pressFirst(day, button(page, 'Request')),
  );
  expect(ridesOf(day).filter(({ status }) => status === 'matching')).toHaveLength(1);
  return ridesOf(day)[0] as Ride;
}

async function changeDestination(day: Walk, ride: Ride): Promise<void> {
  const { page, weather } = day;
  const first = ride.destination;
  const shows = ({ address }: Place) => rideSheet(page).getByText(`Destination: ${address}`).isVisible();
  // Holds the fare as the question last showed it, to be compared with the ride's total once the
  // change is through.
  let agreed = '';
  // Remembers between attempts that a place was picked while the search box is still open: the
  // next attempt then confirms it and doesn't search again. A press that fails leaves it true, so
  // confirming is tried once more.
  let hasChosenGoal = false;
  await weather.step(
    'change',
    async () => ride.destination !== first && (await shows(ride.destination)) && isSheetFree(page),
    async () => {
      // The question covers whatever else the screen offers.
      const isAsked = await button(page, 'Accept change').isVisible();
      // Notices are left alone while the question is open, because the fare has to be read from it
      // before it is accepted.
      if (!isAsked && (await answerNotices(day))) return;
      if (isAsked) {
        agreed = await text(page, /^New fare: /).innerText();
        await pressFirst(day, button(page, 'Accept change'));
      } else if (await page.getByRole('textbox', { name: 'Where to go?' }).isVisible()) {
        if (hasChosenGoal) hasChosenGoal = !(await pressFirst(day, button(page, 'Confirm Drop-off')));
        else hasChosenGoal = await searchPlace(day, SECOND_GOAL);
      } else if (!(await pressFirst(day, button(page, 'Confirm Drop-off'), button(page, 'Expand bottom panel')))) {
        // With nothing to confirm or expand, the choice starts afresh. "Change" is pressed only
        // while the old destination is shown, so that a change already made isn't asked for a
        // second time.
        hasChosenGoal = false;
        if (await shows(first)) await pressFirst(day, button(page, 'Change'));
      }
    },
  );
  expect(ride.destinationChanges).toBe(1);
  expect(agreed).toBe(`New fare: ${exactMoney(ride.total)} USD`);
}

/**
 * The question can lie over a sheet that is visible, so both are looked at. The ending that
 * follows needs the sheet's buttons within reach.
 */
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
      // The notice is gone after "OK", and home may be reached in a later attempt, so having seen
      // it once must be remembered.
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
  // An app that was killed after the choice starts with five stars again, and the button must not be pressed there.
  const withFour = page.locator('#root').filter({ has: page.getByRole('radio', { name: '4 stars', checked: true }) });
  await weather.step(
    'pay',
    () => home(page).isVisible(),
    async () => {
      if (await answerNotices(day)) return;
      if (await pressFirst(day, button(page, 'Cash handed over'), button(page, 'I sent the transfer'))) return;
      // Until the cash is handed over or a transfer is reported, the stars aren't tried: the
      // attempt ends with a refresh, and the next one looks at the settlement again.
      if (settlement.cash === 'due' && !settlement.transfer?.reportedAt) {
        await pressFirst(day, button(page, 'Refresh transfer status'));
        return;
      }
      if (await pressFirst(day, fourStars))
        await pressFirst(day, withFour.getByRole('button', { name: 'Submit rating' }));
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
  // Seeds in a row take turns: 1 gives "Cash", 2 the transfer, 3 "cancel", and 4 "Cash" again.
  const ending = ENDINGS[seed % ENDINGS.length] ?? 'cancel';
  const wallet = walletOf(service.world, person(day));
  const bonusBefore = wallet.hundredths;
  operate(day, 'rides', { automatic: false });
  await comeHome(page);
  const ridesBefore = ridesOf(day).length;

  const ride = await order(day, ending === 'cancel' ? 'Cash' : ending);
  // The cancelling ending still has to bring the ride to `driver_arrived`, so its change of
  // destination comes while the ride is `accepted`. For the others the seed's dice choose between
  // the two stages.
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
  // A charge taken twice shows here: with 500 before and 150 due, 350 must be left, while a second
  // charge would leave 200 and a difference of 300.
  expect(bonusBefore - wallet.hundredths).toBe(bonusDue);
});
