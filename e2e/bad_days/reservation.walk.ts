/*
 * Walks a scheduled ride through bad weather: the app reserves it for tomorrow, a driver takes it,
 * the app cancels it, and the page is loaded again. `reserve` hands on the ride it found in the
 * service, and `cancelReservation` reads the later status from that same object. The count taken
 * before the reservation is compared at the very end, so a second ride made by a repeated press or
 * by the reload fails the walk.
 */
import type { Ride } from '../../local_service/rides/ride';
import { expect, test } from '../app_test';
import { button, comeHome, home } from '../passenger';
import { answerNotices, operate, planTrip, pressFirst, ridesOf, text } from './passenger_steps';
import { type Walk, walks } from './walks';

async function reserve(day: Walk): Promise<Ride> {
  const { page } = day;
  const dialog = page.getByRole('dialog');
  // The last callback serves the screens before and after the choice of a day: if "Tomorrow" or
  // "Confirm" can't be pressed, it falls back to "Reserve".
  await planTrip(
    day,
    'Cash',
    () => text(page, 'Awaiting driver').isVisible(),
    async () =>
      (await pressFirst(day, dialog.getByText('Tomorrow'))) && (await pressFirst(day, button(page, 'Confirm')))
        ? true
        : pressFirst(day, button(page, 'Reserve')),
  );
  const reserved = ridesOf(day).filter(({ status }) => status === 'scheduled');
  expect(reserved).toHaveLength(1);
  return reserved[0] as Ride;
}

async function cancelReservation(day: Walk, ride: Ride): Promise<void> {
  const { page, weather } = day;
  operate(day, 'driver_takes_reservation');
  await weather.step(
    'cancel',
    async () => (await text(page, 'Cancelled').isVisible()) && !(await page.getByRole('alertdialog').isVisible()),
    async () => {
      const asked = page.getByRole('alertdialog');
      // Tried from the end of the path backwards, since an attempt may begin on whichever screen a
      // restart has left.
      if (await pressFirst(day, asked.getByRole('button', { name: 'Cancel reservation' }))) return;
      if (await answerNotices(day)) return;
      await pressFirst(
        day,
        button(page, 'Cancel reservation'),
        page.getByRole('button', { name: /^Reservations/ }),
        button(page, 'Menu'),
      );
    },
  );
  expect(ride.status).toBe('cancelled');
}

walks(test, 'reservation', async (day) => {
  const { page, weather } = day;
  operate(day, 'rides', { automatic: false });
  await comeHome(page);
  const ridesBefore = ridesOf(day).length;
  await cancelReservation(day, await reserve(day));

  // Whatever still lies on the phone's disk must not reserve anything at the next start.
  await page.reload();
  await weather.step(
    'next start',
    async () => (await button(page, /^Confirm (pickup location|Drop-off)$/).isVisible()) && home(page).isVisible(),
    async () => (await answerNotices(day)) || pressFirst(day, button(page, 'Request ride')),
  );
  expect(ridesOf(day)).toHaveLength(ridesBefore + 1);
});
