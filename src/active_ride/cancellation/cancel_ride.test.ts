/*
 * Tests cancelling a ride against a local service that can refuse a request, hold it back or lose
 * its reply. A press writes an intent to the phone, sends the request under an idempotency key,
 * and ends with a fee told, a refusal told or the way home. The cases check that this stays one
 * cancellation and one fee through repeated presses, lost replies, closed screens and failing
 * storage, and that no record is left behind when it is settled. Most open a ride at rest, set up
 * a disturbance, press, and compare dialogs, routes, requests and files.
 */
import { requiredPerson } from '../../../local_service/accounts/people';
import { walletOf } from '../../../local_service/payments/bonus';
import { api } from '../../core_api/core_client';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { serverNow } from '../../core_api/server_clock';
import { files } from '../../platform/files';
import { until } from '../../test_kit/home_screen';
import { phone } from '../../test_kit/phone';
import {
  askAgainNow,
  english,
  INTERRUPTIONS,
  interruptStep,
  isAtRest,
  lastToast,
  putFile,
  RECORD_FOLDERS,
  recordsOnPhone,
  renewToken,
} from '../../test_kit/ride_changes';
import { type OpenRide, rideScreenBench } from '../../test_kit/ride_screen';
import { confirmPassengerRouteEdit } from '../route_edit/change_route';
import { openPassengerRouteEdit } from '../route_edit/edit_mode';
import { hideToast } from '../toast';
import { cancelRideAvailable, requestPassengerRideCancellation } from './cancel_ride';

const bench = rideScreenBench();
const CANCEL = 'PATCH /api/rides/*/cancel';
/**
 * Counts requests by their path, so one that was refused or whose reply was lost counts too.
 */
const sent = () => bench.asked(/^PATCH .*\/cancel$/).length;
const dialog = () => phone.dialogs.current();
const home = () => [['replace', 'Home', { passengerId: bench.passengerId() }]];

/**
 * Waits until the ride is at rest, so that requests and steps counted afterwards belong to the
 * press and not to the opening.
 */
async function open(...given: Parameters<typeof bench.open>): Promise<OpenRide> {
  const screen = await bench.open(...given);
  await screen.reaches(isAtRest);
  return screen;
}

test('a free cancellation is sent once, however often it is pressed, and leaves for home at once', async () => {
  const { ride, opened } = await open('matching');
  // Left without `await` on purpose: the second press has to fall while the first is under way. It
  // sends nothing and gets the recovery text as its answer.
  const first = requestPassengerRideCancellation(ride);
  await requestPassengerRideCancellation(ride);
  expect(dialog()?.message).toBe(english('activeRide.cancelRecoveryBody'));
  await first;
  expect([sent(), bench.served().status, opened]).toEqual([1, 'cancelled', home()]);
  expect(await recordsOnPhone()).toEqual([]);
});

test.each([
  ['+12695550100', /^\d\.\d\d Bonus was charged in favor of the driver/],
  ['+12695550101', /^We could not charge \d\.\d\d USD for paid waiting/],
])(
  'the fee of a late cancellation is told before the screen leaves, also with the reply lost: %s',
  async (account, text) => {
    const screen = await open('driver_arrived', { account });
    bench.run('driver_has_waited');
    // The reply is lost, not the request, so the fee has to be learnt in another way than from the
    // answer to the press.
    bench.world().switches.add({ match: CANCEL, dropReply: true });
    await requestPassengerRideCancellation(screen.ride);
    // The dialog cannot be dismissed by other means, and no route opens until OK is pressed;
    // otherwise the screen could leave with the fee unread.
    expect(dialog()).toMatchObject({ message: expect.stringMatching(text), cancelable: false });
    expect(screen.opened).toEqual([]);
    phone.dialogs.press('OK');
    expect(screen.opened).toEqual(home());
  },
);

test('a request that never arrived is sent again only by a press, under its own key', async () => {
  const screen = await open();
  const keys: unknown[] = [];
  // Collects the key of each PATCH as it leaves the app. It is removed before the check, so that
  // later tests are not watched.
  const watching = api.interceptors.request.use((config) => {
    if (config.method === 'patch') keys.push(config.headers.get('Idempotency-Key'));
    return config;
  });
  bench.world().switches.add({ match: CANCEL, refuse: { status: 503 } });
  await requestPassengerRideCancellation(screen.ride);
  expect(lastToast(screen)).toBe(english('activeRide.cancelRecoveryBody'));

  screen.close();
  const again = bench.reopen();
  // The reopened screen finds the doubt in the record on the phone. It allows a new press but
  // sends nothing by itself, so the count stays at 1.
  await again.reaches((s) => s.recoveryState === 'UNKNOWN' && cancelRideAvailable(s));
  expect([sent(), again.ride.get().cancellationBlocking]).toEqual([1, true]);
  await requestPassengerRideCancellation(again.ride);
  api.interceptors.request.eject(watching);
  // Comparing whole lists proves two things at once: exactly two requests were sent, and both had
  // the same key, by which the server can tell a repeat from a second cancellation.
  expect(keys).toEqual([keys[0], keys[0]]);
  expect(again.opened).toEqual(home());
});

test('the doubt about a cancellation leaves the screen with its answer, while the fee is told', async () => {
  const { ride } = await open('driver_arrived');
  bench.run('driver_has_waited');
  bench.world().switches.add({ match: CANCEL, refuse: { status: 503 } });
  // A toast that is fading is still in the state, so its text alone would not show that it is on
  // its way out.
  const isShown = () => ride.get().toast?.body === english('activeRide.cancelRecoveryBody') && !ride.get().toastLeaving;
  await requestPassengerRideCancellation(ride);
  expect(isShown()).toBe(true);
  await requestPassengerRideCancellation(ride);
  expect([dialog()?.title, isShown()]).toEqual([english('activeRide.waitCancelBonusChargedTitle'), false]);
});

describe('a cancellation that never reached the server', () => {
  // One press whose request is refused with 503. It returns the key of the intent that is left, or
  // an empty string if there is none.
  async function press(screen: OpenRide): Promise<string> {
    bench.world().switches.add({ match: CANCEL, refuse: { status: 503 } });
    await requestPassengerRideCancellation(screen.ride);
    return screen.ride.get().cancellationIntent?.cancellation_idempotency_key ?? '';
  }

  // Lets the screen ask for the result once more and waits until that answer has been dealt with.
  // The requests are counted first, because earlier ones would satisfy the wait at once.
  async function look(screen: OpenRide): Promise<void> {
    const looks = bench.asked(/cancel-result$/).length;
    askAgainNow(screen);
    await until(
      () => bench.asked(/cancel-result$/).length > looks && !screen.ride.work.cancellationOutcomePollInFlight,
    );
  }

  async function endNotice(screen: OpenRide): Promise<void> {
    hideToast(screen.ride);
    await screen.reaches((s) => !s.toast);
  }

  test('is told once for each press, and then holds nothing any more', async () => {
    const screen = await open();
    const { ride, toasts } = screen;
    const told = () => toasts.map(({ title }) => title);
    const [checking, unable] = ['Checking cancellation', 'Unable to cancel'];
    const keys = new Set<string>();
    // The titles add up over the rounds: two after the first press, four after the second. The
    // second round starts from a settled state, so its press must behave like a first one.
    for (const expected of [
      [checking, unable],
      [checking, unable, checking, unable],
    ]) {
      keys.add(await press(screen));
      // Until the first notice has gone, the request may still be on its way.
      await look(screen);
      expect(told().at(-1)).toBe(checking);
      await endNotice(screen);
      // Under an open chat nobody reads it.
      ride.set({ screenFocused: false });
      // With the screen out of focus the answer is fetched, but the verdict is kept back and
      // cancelling stays blocked; the next look in focus tells it.
      await look(screen);
      expect([told().at(-1), ride.get().cancellationBlocking]).toEqual([checking, true]);
      ride.set({ screenFocused: true });
      await look(screen);
      expect(told()).toEqual(expected);
      expect([isAtRest(ride.get()), ride.get().cancellationBlocking, await recordsOnPhone()]).toEqual([
        true,
        false,
        [],
      ]);
    }
    // Two keys for two presses: once an attempt is settled its key is given up, unlike the repeat
    // of an open one, which keeps it.
    expect([lastToast(screen), keys.size]).toEqual(['Please try again.', 2]);

    await endNotice(screen);
    renewToken(bench.world());
    await screen.reaches(isAtRest);
    bench.run('ride_next');
    bench.run('ride_next');
    await screen.reaches((s) => s.phase === 'in_progress');
    // Still four: a renewed token and the ride's progress must not bring the old notice back.
    expect([told().length, dialog()]).toEqual([4, null]);
  });

  test('leads home when it arrives after all', async () => {
    const screen = await open();
    const key = await press(screen);
    await endNotice(screen);
    await look(screen);
    await screen.reaches(isAtRest);
    // Sends the request late under the key of the press, past the screen, which can then learn of
    // it only by polling.
    await ridesAPI.cancelRide(bench.rideId(), key);
    screen.poll();
    await screen.reaches((s) => s.exitNavigated);
    // Found by a poll, the end resets the stack, whereas a press that is answered replaces the
    // route.
    expect(screen.opened).toEqual([['reset', 'Home', { passengerId: bench.passengerId() }]]);
  });
});

test('a ride that started first goes on, and the passenger is told so', async () => {
  const screen = await open('driver_arrived');
  const held = bench.world().switches.hold({ match: CANCEL });
  const pressed = requestPassengerRideCancellation(screen.ride);
  // The ride may start only once the request is on its way; earlier, the app could learn of the
  // start before sending anything.
  await held.arrived;
  bench.run('ride_next');
  held.release();
  await pressed;
  expect(dialog()?.title).toBe(english('activeRide.cancelNoLongerPermittedTitle'));
  expect(screen.ride.get()).toMatchObject({ phase: 'in_progress', recoveryState: 'NONE', cancellationBlocking: false });
  expect([screen.opened, await recordsOnPhone()]).toEqual([[], []]);
});

test('nothing is sent without the intent on the phone, nor on old truth', async () => {
  const { ride } = await open();
  // With the move failing, the intent does not get its place on the disk. The press then stops
  // before the request, and cancelling stays available for another try.
  const move = jest.spyOn(files, 'move').mockRejectedValue(new Error('disk full'));
  await requestPassengerRideCancellation(ride);
  move.mockRestore();
  expect(dialog()?.message).toBe(english('activeRide.fareReconsent.storageUnavailable'));
  expect(cancelRideAvailable(ride.get())).toBe(true);

  phone.dialogs.clear();
  // The last verified state is now just over 30 s old, and a press on it is answered with a
  // request to wait. The count of 0 below covers both presses.
  ride.set({ serverVerifiedAtMs: serverNow() - 30_001 });
  await requestPassengerRideCancellation(ride);
  expect([dialog()?.message, sent()]).toEqual([english('activeRide.rideRefreshingTryAgain'), 0]);
});

test('a record that reached the disk but could not be proved holds back no later press', async () => {
  const { ride, opened } = await open();
  const read = jest.spyOn(files, 'readText');
  // Taken before the spy is changed, so that reads can still go through to the real
  // implementation.
  const real = read.getMockImplementation() ?? files.readText.bind(files);
  let reads = 0;
  // The second read alone fails. The intent is then on the disk without having been confirmed, and
  // the next press has to succeed in spite of it.
  read.mockImplementation((path) => (++reads === 2 ? Promise.reject(new Error('disk busy')) : real(path)));
  await requestPassengerRideCancellation(ride);
  expect([dialog()?.message, sent()]).toEqual([english('activeRide.fareReconsent.storageUnavailable'), 0]);
  read.mockRestore();
  await requestPassengerRideCancellation(ride);
  expect([sent(), opened]).toEqual([1, home()]);
});

test('a fee is told also when the receipt cannot be read, and the record goes with it', async () => {
  const screen = await open('driver_arrived');
  bench.run('driver_has_waited');
  // Records the timers as they are set, so that the wait for the receipt can be ended by hand
  // further down.
  const timers = jest.spyOn(globalThis, 'setTimeout');
  bench.world().switches.add({ match: CANCEL, dropReply: true });
  bench.world().switches.add({ match: 'GET /api/rides/*/cancel-result', times: 99, refuse: { status: 503 } });
  await requestPassengerRideCancellation(screen.ride);
  screen.poll();
  await screen.reaches((s) => s.phase === 'completed');
  // The ride is over, but without the receipt the screen neither leaves nor speaks yet.
  expect([screen.opened, dialog()]).toEqual([[], null]);
  // Fires the callbacks set for 15,000 ms instead of waiting for them. The fee must then be told
  // although the receipt still cannot be read.
  for (const [fire, ms] of timers.mock.calls) if (ms === 15_000) fire();
  await until(dialog);
  expect([dialog()?.title, await recordsOnPhone()]).toEqual([english('activeRide.waitCancelBonusChargedTitle'), []]);
  phone.dialogs.press('OK');
  expect(screen.opened).toEqual(home());
});

test('a damaged intent gives way to a press; a disk that failed once is read again', async () => {
  await bench.order('accepted');
  // The text breaks off in the middle, so it cannot be parsed as JSON.
  await putFile(RECORD_FOLDERS.cancellation, `${bench.rideId()}--torn.json`, '{"schema');
  const list = jest.spyOn(files, 'list').mockRejectedValue(new Error('disk busy'));
  const screen = bench.reopen();
  await screen.reaches((s) => s.cancellationIntentUnreadable === 'STORAGE_UNAVAILABLE' && s.rideHydrated);
  // While the folder cannot be listed, an open intent may be lying in it, so cancelling is held
  // back. Once it can be read, the torn file itself is no obstacle.
  expect(cancelRideAvailable(screen.ride.get())).toBe(false);

  list.mockRestore();
  askAgainNow(screen);
  await screen.reaches(cancelRideAvailable);
  await requestPassengerRideCancellation(screen.ride);
  expect([screen.opened, await recordsOnPhone()]).toEqual([home(), []]);
});

test('cancelling takes the records of an undecided change with it', async () => {
  const screen = await open();
  openPassengerRouteEdit(screen.ride, 'stop');
  // Not awaited here, because the change stops at the fare prompt. It is awaited after the
  // cancellation, which shows that the cancellation brings it to an end.
  const edited = confirmPassengerRouteEdit(screen.ride);
  await screen.reaches((s) => s.farePrompt);
  await requestPassengerRideCancellation(screen.ride);
  await edited;
  expect([screen.opened, screen.ride.get().farePrompt, await recordsOnPhone()]).toEqual([home(), null, []]);
});

test.each(Object.entries(INTERRUPTIONS))(
  'one cancellation and one fee when %s at any step',
  async (_, interrupt) => {
    const wallet = () => walletOf(bench.world(), requiredPerson(bench.world(), '+12695550100'));
    let nth = 1;
    // Round `nth` interrupts a fresh ride at its step `nth`. When a cancellation finishes before
    // reaching that step, `end()` returns false and there are no more steps to try.
    for (; ; nth++) {
      const first = await open('driver_arrived');
      bench.run('driver_has_waited');
      const before = wallet().hundredths;
      const end = interruptStep(nth, () => interrupt(first, bench.world()));
      await requestPassengerRideCancellation(first.ride);
      if (!end()) break;

      // Some interruptions close the screen and others leave it open; the test goes on with
      // whichever ride is still alive.
      const screen = first.ride.work.screenMounted ? first : bench.reopen();
      const hasLeft = () => screen.ride.get().exitNavigated;
      await until(() => hasLeft() || cancelRideAvailable(screen.ride.get()));
      // Pressed again only if the server has not cancelled yet; otherwise the screen has to find
      // its own way out.
      if (bench.served().status !== 'cancelled') await requestPassengerRideCancellation(screen.ride);
      await until(hasLeft);

      // The wallet must have lost exactly one fee: a fee of 150 hundredths taken twice would show
      // here as 300.
      expect(before - wallet().hundredths).toBe(bench.served().cancellationFee?.hundredths);
      // The step number is on both sides so that a failure shows at which step it happened.
      expect([nth, dialog()?.title]).toEqual([nth, english('activeRide.waitCancelBonusChargedTitle')]);
      expect(await recordsOnPhone()).toEqual([]);
      phone.dialogs.clear();
      screen.close();
    }
    // At least six steps must have been interrupted, or the loop could end in its first round and
    // prove nothing.
    expect(nth).toBeGreaterThan(6);
  },
  60_000,
);
