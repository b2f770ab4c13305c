/*
 * Tests the ride screen against the local service: how its record is read, overtaken, restored
 * from the file and ended, and which screen the passenger reaches. A test opens or orders a ride
 * through the bench, changes it on the service's side, and waits until the screen's state meets a
 * condition. Switches refuse, hold or drop replies, which tells a request that failed from one
 * that merely lost its answer.
 */
import { cancelRide } from '../../../local_service/rides/ride_life';
import { rideRecord } from '../../../local_service/rides/ride_record';
import { rides } from '../../../local_service/rides/rides';
import type { MobileAppContext } from '../../app_context/mobile_app_context';
import { canCommitPassengerCountryContext } from '../../app_context/ride_country_lock';
import { useRideChatUnreadStore } from '../../communication/chat/ride_chat_unread_store';
import { getAccessToken, setAccessToken } from '../../core_api/core_client';
import type { Ride } from '../../core_api/endpoints/ride';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { trustedDriverAPI } from '../../core_api/endpoints/trusted_driver_api';
import { findRunningRide, resolvePassengerActiveRideRoute } from '../../navigation/active_ride_lookup';
import { clock } from '../../platform/clock';
import { pause, until } from '../../test_kit/home_screen';
import { phone } from '../../test_kit/phone';
import { askAgainNow, renewToken } from '../../test_kit/ride_changes';
import { type OpenRide, rideScreenBench } from '../../test_kit/ride_screen';
import { cancelRideAvailable, requestPassengerRideCancellation } from '../cancellation/cancel_ride';
import { loadActiveRideSnapshot } from '../files/ride_snapshot_file';
import { acceptedDriverId, passengerId } from '../selectors';
import { continuationProjection, fallbackDispatchTimeoutShown } from './continuation';
import { earlyCompletePrompt, respondToEarlyComplete } from './early_complete';
import { exitMissingRide } from './missing_ride';
import { passengerExitEligible, submitPassengerExit } from './passenger_exit';
import { applyPassengerRideSnapshot, completeRideLocally, nextTruthRequest } from './snapshot';
import { loadRideStops } from './stops';

const bench = rideScreenBench();

const servedRecord = () => rideRecord(bench.world(), bench.served());
const savedRide = () => loadActiveRideSnapshot(bench.rideId(), '');
/**
 * Refuses as many matching requests as times says. Tests pass 99 where the refusal has to outlast
 * the repeated reads.
 */
const refuse = (match: string, status: number, times = 1) =>
  bench.world().switches.add({ match, times, refuse: { status } });
/**
 * The service takes this cancellation as the passenger's, but from another phone, so this screen
 * hasn't sent one itself.
 */
const cancelElsewhere = () => cancelRide(rides(bench.world()), bench.served(), 'passenger', 'other_phone');
const exits = (screen: OpenRide) => screen.opened.map(([, name]) => name);

/** Polls, and waits for the end of that poll, not of one that was under way. */
async function polled(screen: OpenRide): Promise<void> {
  // mockClear forgets earlier calls, so results[0] is the first ticket given out from here on. The
  // wait compares tickets by identity: a read that was already under way finishes with another
  // ticket and doesn't end it.
  const begin = jest.spyOn(screen.ride.truthPollCoordinator, 'begin').mockClear();
  const finish = jest.spyOn(screen.ride.truthPollCoordinator, 'finish');
  screen.poll();
  await until(() => finish.mock.calls.some(([ticket]) => ticket === begin.mock.results[0]?.value));
}

/**
 * The offset is added at each call, so the phone's clock keeps running and is simply ahead by that
 * much.
 */
function moveClock(ms: number): void {
  jest.spyOn(clock, 'now').mockImplementation(() => Date.now() + ms);
}

describe('a ride', () => {
  test.each([false, true])('is followed from the search to the rating (sockets cut: %s)', async (cut) => {
    await bench.run('cut_sockets', { cut });
    const screen = bench.reopen(await bench.order('matching'));
    expect(screen.ride.get()).toMatchObject({ phase: 'searching', rideHydrated: true });
    expect(canCommitPassengerCountryContext('TJ')).toBe(false);
    await screen.reaches((s) => passengerId(s) && s.rideRoomHealthy === !cut);

    for (const phase of ['driver_arriving', 'waiting', 'in_progress', 'completed']) {
      await bench.run('ride_next');
      // With the sockets cut nothing announces the step, so a poll is asked for instead of waiting
      // out the interval.
      if (cut) screen.poll();
      await screen.reaches((s) => s.phase === phase && (phase !== 'waiting' || s.waitState));
      // Server time belongs to the waiting phase alone. Finding null in the three others shows
      // that the wait isn't filled early and is emptied when the car drives on.
      expect(screen.ride.get().waitServerNowMs !== null).toBe(phase === 'waiting');
      // The file follows the state with a delay, so each status is waited for. At completion there
      // is nothing to wait for here, as the file has to be gone by the end of the test.
      if (phase !== 'completed') await until(async () => (await savedRide())?.status === bench.served().status);
    }

    const { id, passenger_id, price } = servedRecord();
    const initialRideSnapshot = { id, status: 'completed', price, currency_code: 'USD', payment_method: 'cash' };
    expect(screen.opened).toMatchObject([
      [
        'reset',
        'PassengerRatingScreen',
        { rideId: id, passengerId: passenger_id, openedFromCompletedRide: true, initialRideSnapshot },
      ],
    ]);
    expect([await savedRide(), screen.ride.get().rideRoomHealthy]).toEqual([null, false]);
    screen.close();
    expect(canCommitPassengerCountryContext('TJ')).toBe(true);
  });

  test('stays in its own country, though the phone takes itself for across the border', async () => {
    const { ride } = await bench.open('in_progress');
    ride.set({ context: { country_code: 'TJ' } as MobileAppContext });
    ride.react();
    // The record's own country outweighs the phone's context, so US is allowed and TJ is not. Once
    // the record has no country the context decides, and below the two answers change places.
    expect(['US', 'TJ'].map(canCommitPassengerCountryContext)).toEqual([true, false]);
    // A record may leave it out.
    ride.set({ rideRecord: { ...ride.get().rideRecord, country_code: undefined } });
    ride.react();
    expect(['US', 'TJ'].map(canCommitPassengerCountryContext)).toEqual([false, true]);
  });

  test('is not taken back by a slow answer that a later one has overtaken', async () => {
    const screen = await bench.open('accepted');
    const old = servedRecord();
    let answer = (_: Ride) => {};
    // The promise's resolve is handed out as answer, so the test chooses the moment at which this
    // one read ends. Later reads go to the service as usual.
    const read = jest.spyOn(ridesAPI, 'getRide').mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
    const slow = polled(screen);
    await until(() => read.mock.calls.length === 1);
    await bench.run('ride_next');
    await screen.reaches((s) => s.phase === 'waiting');
    refuse('GET /api/rides/passenger/*', 503);
    // The record from before the car arrived is delivered when the screen already shows the wait.
    // It must turn back neither the phase nor the version.
    answer(old);
    await slow;
    expect(screen.ride.get()).toMatchObject({ phase: 'waiting', rideRecord: { version: bench.served().version } });
  });

  test("shows by its first read, also when the passenger's id and a new token come meanwhile", async () => {
    await bench.order('accepted');
    const read = `GET /api/rides/${bench.rideId()}`;
    // The first read is held back and the later ones are refused, so the ride can become hydrated
    // only through the held one. If the new id or token made that read void, the screen would stay
    // empty.
    const first = bench.world().switches.hold({ match: read });
    const reads = jest.spyOn(ridesAPI, 'getRide');
    refuse(read, 503, 99);
    const screen = bench.reopen();
    await first.arrived;
    await screen.reaches((s) => passengerId(s));
    renewToken(bench.world());
    await pause(0);
    first.release();
    await screen.reaches((s) => s.rideHydrated);
    // The held read is one. The passenger's id and the new token both ask for a poll while it is
    // under way, and the coordinator joins such wishes into a single successor.
    expect(reads).toHaveBeenCalledTimes(2);
  });

  test('is read at once when the passenger comes back to the app', async () => {
    const screen = await bench.open('accepted');
    const start = jest.spyOn(screen.ride.truthPollCoordinator, 'start');
    phone.app.background();
    await pause(10);
    // Going to the background must not start a read. It is the return that does, and the count
    // below shows that it does so once.
    expect(start).not.toHaveBeenCalled();
    phone.app.foreground();
    await pause(10);
    expect(start).toHaveBeenCalledTimes(1);
  });

  test('that has ended takes no answer that was asked for before', async () => {
    const { ride } = await bench.open('in_progress');
    const request = nextTruthRequest(ride);
    completeRideLocally(ride, 'completed');
    // Version 99 keeps the answer from looking old by its number. It is turned away although it is
    // newer, because it was asked for before the ride ended on this phone.
    expect(applyPassengerRideSnapshot(ride, { ...servedRecord(), version: 99, status: 'cancelled' }, request)).toBe(
      false,
    );
  });

  test('goes stale half a minute after the last answer, and is fresh again with the next', async () => {
    const screen = await bench.open('accepted');
    refuse(`GET /api/rides/${bench.rideId()}`, 500, 99);
    await polled(screen);
    // A failure soon after a good answer leaves the ride fresh. Once the service's clock has moved
    // on by 31 s, the next failure marks it stale.
    expect(screen.ride.get().rideTruthFresh).toBe(true);
    bench.world().clock.advance(31_000);
    screen.poll();
    await screen.reaches((s) => !s.rideTruthFresh);
    bench.world().switches.clear();
    screen.poll();
    await screen.reaches((s) => s.rideTruthFresh);
    // A 500 says nothing about whether the ride exists, so the passenger stays on the page however
    // stale the record gets. Compare the 404 among the exits.
    expect(screen.opened).toEqual([]);
  });

  test('is shown from its file after a restart without a network, unverified until the server answers', async () => {
    const before = await bench.open('driver_arrived');
    await until(savedRide);
    before.close();
    phone.network.off();
    const screen = bench.reopen();
    await screen.reaches((s) => s.phase === 'waiting');
    const shown = screen.ride.get();
    // The file supplies the record and its phase, but both flags stay false, because no answer of
    // the server stands behind them yet.
    expect(shown).toMatchObject({ rideHydrated: false, rideTruthFresh: false, rideRecord: { id: bench.rideId() } });
    phone.network.on();
    screen.poll();
    await screen.reaches((s) => s.rideHydrated && s.rideTruthFresh);
    // Compared by identity: the server's record has to take the place of the one from the file,
    // even where the two say the same.
    expect(screen.ride.get().rideRecord).not.toBe(shown.rideRecord);
  });

  test('learns that its search has ended though the version stays, and says once that a driver gave up', async () => {
    const screen = await bench.open('accepted');
    await bench.run('driver_cancels');
    await screen.reaches((s) => continuationProjection(s)?.reason === 'SEARCH_IN_PROGRESS');
    rides(bench.world()).change(bench.served(), 'route', {});
    await screen.reaches((s) => s.rideRecord?.version === bench.served().version);
    // Looked at after a further version of the ride has arrived, so a message repeated with each
    // new record would show up as a second entry.
    expect(screen.toasts.map(({ body }) => body)).toEqual([
      'The driver cancelled the ride. We are looking for another driver.',
    ]);
    const record = screen.ride.get().rideRecord;
    // Time alone ends this search. The clock moves by 181 s, the version stays, and the record
    // must remain the same object, so the timeout can't have come from a changed ride.
    bench.world().clock.advance(181_000);
    screen.poll();
    await screen.reaches(fallbackDispatchTimeoutShown);
    expect(screen.ride.get().rideRecord).toBe(record);
  });

  test('keeps its stops over a read that fails or is overtaken', async () => {
    const { ride } = await bench.open('accepted');
    await until(() => !ride.work.rideStopsRefreshInFlight);
    const read = jest.spyOn(ridesAPI, 'getRideStops');
    read.mockResolvedValueOnce({ stops: [] }).mockResolvedValueOnce({ stops: [{ id: 's1' }, 'broken'] });
    read.mockRejectedValueOnce(new Error('lost'));
    // These two loads are started together and the second one's answer stands, without the entry
    // that isn't a record. The third load fails and must leave the stop s1 in place.
    await Promise.all([loadRideStops(ride), loadRideStops(ride)]);
    await loadRideStops(ride);
    expect(ride.get().rideStops).toEqual([{ id: 's1' }]);
  });
});

describe('a status that this version does not know', () => {
  // The cast lets a status through that the Ride type doesn't list, as a server newer than the app
  // could send it.
  const rideIs = (status: string) => ({ ...servedRecord(), status }) as unknown as Ride;
  const active = (answer: Ride | null) => jest.spyOn(ridesAPI, 'getPassengerActiveRide').mockResolvedValue(answer);

  test('leads home when the server has no running ride, and the ride is not rated', async () => {
    const screen = await bench.open('matching');
    jest.spyOn(ridesAPI, 'getRide').mockResolvedValue(rideIs('no_drivers_found'));
    // Two answers together lead home: the ride's status is unknown, and the passenger has no
    // active ride. The table further down varies one or the other, and there the page stays.
    active(null);
    screen.poll();
    await screen.reaches((s) => s.exitNavigated);
    expect([screen.opened, screen.ride.get().rideRecord]).toEqual([
      [['reset', 'Home', { passengerId: bench.passengerId() }]],
      null,
    ]);
  });

  test('gives way to the end that came between the two reads', async () => {
    const screen = await bench.open('in_progress');
    // The first read gives an unknown status, and the one after it a completed ride with a higher
    // version. Going home on the strength of the first would cost the passenger the rating.
    const read = jest.spyOn(ridesAPI, 'getRide').mockResolvedValueOnce(rideIs('at_stop'));
    read.mockResolvedValue({ ...rideIs('completed'), version: 99 });
    active(null);
    screen.poll();
    await screen.reaches((s) => s.exitNavigated);
    expect(exits(screen)).toEqual(['PassengerRatingScreen']);
  });

  test.each([
    ['a running ride', 'no_show', (ride: Ride) => void active(ride)],
    ['no answer about it', 'no_show', () => void jest.spyOn(ridesAPI, 'getPassengerActiveRide').mockRejectedValue(0)],
    ['a reservation', 'scheduled', () => void active(null)],
    ['an empty status', '', () => void active(null)],
  ])('keeps the page with %s', async (_, status, answer) => {
    const screen = await bench.open('accepted');
    jest.spyOn(ridesAPI, 'getRide').mockResolvedValue(rideIs(status));
    answer(rideIs(status));
    await polled(screen);
    expect([screen.opened, screen.ride.get().phase]).toEqual([[], 'driver_arriving']);
  });

  test('has its driver also after a restart', async () => {
    await bench.order('in_progress');
    const ride = rideIs('at_stop');
    jest.spyOn(ridesAPI, 'getRide').mockResolvedValue(ride);
    active(ride);
    expect(await findRunningRide(bench.passengerId())).toBe(ride);
    const screen = bench.reopen();
    await screen.reaches((s) => s.rideHydrated);
    // The restarted screen has no earlier phase to keep, so the unknown status is shown as
    // driver_arriving, although the service has the ride in progress. The driver must be there all
    // the same.
    expect([screen.ride.get().phase, acceptedDriverId(screen.ride.get())]).toEqual([
      'driver_arriving',
      bench.served().driver?.id,
    ]);
  });
});

test("the profile is of this sign-in and of the ride's passenger, or it is none", async () => {
  const screen = await bench.open('accepted');
  const read = jest.spyOn(ridesAPI, 'getPassengerProfileSummary').mockResolvedValueOnce({ passenger_id: 'another' });
  const token = getAccessToken();
  // Without the second argument a change of token leaves the sign-in as it is: the profile stays
  // and no read is made. With true, further down, the same two calls count as a new sign-in, and
  // the profile is read afresh.
  setAccessToken('between');
  setAccessToken(token);
  await pause(0);
  expect([passengerId(screen.ride.get()), read.mock.calls]).toEqual([bench.passengerId(), []]);
  setAccessToken('between', true);
  setAccessToken(token, true);
  await until(() => read.mock.calls.length === 1);
  await pause(0);
  // The summary names somebody other than the ride's passenger, so it isn't held and the id stays
  // empty. The mocked answer serves one call, and the retry then gets the real passenger.
  expect(passengerId(screen.ride.get())).toBe('');
  await screen.reaches((s) => passengerId(s) === bench.passengerId());
});

test('a passenger whose profile and place are unknown can cancel all the same', async () => {
  await bench.order('accepted');
  // With every summary refused, the id has to come from the account read, and that is enough to
  // cancel with.
  refuse('GET /api/passengers/me/summary', 503, 99);
  const { ride, reaches, opened } = bench.reopen();
  ride.set({ context: null });
  await reaches(cancelRideAvailable);
  await requestPassengerRideCancellation(ride);
  expect([bench.served().status, opened.length]).toEqual(['cancelled', 1]);
});

describe('the exits', () => {
  test('a ride that the server no longer knows leads home, once, and is never rated', async () => {
    const screen = await bench.open('in_progress');
    await until(savedRide);
    useRideChatUnreadStore.setState({ unreadByRideId: { [bench.rideId()]: 2 } });
    refuse(`GET /api/rides/${bench.rideId()}`, 404, 99);
    screen.poll();
    await screen.reaches((s) => s.rideRecordCleared && passengerId(s));
    expect(screen.ride.get()).toMatchObject({ rideRoomHealthy: false, lastDriverFrame: null, rideStopsLoaded: false });
    // The ride has been left already. Neither a completion nor a second notice that it is missing
    // may navigate again, which would add an entry to the list checked below.
    completeRideLocally(screen.ride, 'completed');
    exitMissingRide(screen.ride);
    await pause(0);
    expect(screen.opened).toEqual([['reset', 'Home', { passengerId: bench.passengerId() }]]);
    expect([await savedRide(), useRideChatUnreadStore.getState().unreadByRideId]).toEqual([null, {}]);
  });

  test('a ride that was cancelled elsewhere leads home, and a late 404 nowhere', async () => {
    const screen = await bench.open('accepted');
    cancelElsewhere();
    await screen.reaches((s) => s.exitNavigated);
    exitMissingRide(screen.ride);
    expect(screen.opened).toEqual([['reset', 'Home', { passengerId: bench.passengerId() }]]);
  });

  test('a ride that the service cancels leads home with a word', async () => {
    const screen = await bench.open('accepted');
    await screen.reaches((s) => s.recoveryState === 'NONE');
    bench.run('service_cancels');
    await screen.reaches((s) => s.exitNavigated);
    expect([exits(screen), phone.dialogs.current()?.title]).toEqual([['Home'], 'Ride cancelled']);
  });

  test('an unsettled cancellation holds the passenger for 15 s, or for as long as it is being sent', async () => {
    const screen = await bench.open('accepted');
    await screen.reaches((s) => s.recoveryState === 'NONE');
    // This state closes both ways out: the recovery hasn't settled, and the sending keeps even an
    // overdue exit shut.
    screen.ride.set({ recoveryState: 'HYDRATING', cancellationSending: true });
    const timers = jest.spyOn(globalThis, 'setTimeout');
    cancelElsewhere();
    await screen.reaches((s) => s.phase === 'completed');
    expect(screen.ride.get().cancelledExitOverdue).toBe(false);
    // The 15-second timer is found by its delay and fired by hand, which saves the test the wait.
    // The spy was set before the cancellation, so the timer is among its calls.
    for (const [fire, ms] of timers.mock.calls) if (ms === 15_000) fire();
    await screen.reaches((s) => s.cancelledExitOverdue);
    expect(exits(screen)).toEqual([]);
    // With the mark already set, the end of the sending is all that was lacking, and the passenger
    // goes home. No dialog follows, because the cancellation counts as their own.
    screen.ride.set({ cancellationSending: false });
    await pause(0);
    expect([exits(screen), phone.dialogs.current()]).toEqual([['Home'], null]);
  });
});

describe('an early end', () => {
  async function asked(seconds = 60): Promise<OpenRide> {
    const screen = await bench.open('in_progress');
    await bench.run('driver_ends_early', { seconds });
    await screen.reaches((s) => s.rideRecord?.early_complete_request_id);
    return screen;
  }

  test('waits for the passenger, who can say "not now", and then "yes" after a failure', async () => {
    const screen = await asked();
    const { ride } = screen;
    expect(earlyCompletePrompt(ride.get())?.distanceM).toBeGreaterThan(0);
    // Both answers start in the same turn, and the first one takes the lock. Had the "yes" gone
    // out as well, the service would have the ride as completed and not in progress.
    await Promise.all([respondToEarlyComplete(ride, 'not_now'), respondToEarlyComplete(ride, 'yes')]);
    expect([earlyCompletePrompt(ride.get()), bench.served().status, phone.dialogs.current()]).toEqual([
      null,
      'in_progress',
      null,
    ]);

    await bench.run('driver_ends_early');
    await screen.reaches(earlyCompletePrompt);
    refuse('POST /api/rides/*/early_complete/respond', 500);
    // The ride is still running after the refusal, so the answer is reported as not sent. The
    // request remains open, and the same "yes" goes through at the second attempt.
    await respondToEarlyComplete(ride, 'yes');
    expect(phone.dialogs.current()?.title).toBe('Could not send response');
    phone.dialogs.clear();
    await respondToEarlyComplete(ride, 'yes');
    await screen.reaches((s) => s.exitNavigated);
    expect([phone.dialogs.current()?.title, ...exits(screen)]).toEqual(['Ride completed', 'PassengerRatingScreen']);
  });

  test.each([
    ['not_now', 'in_progress', undefined],
    ['yes', 'completed', 'Ride completed'],
  ] as const)('takes "%s" as given when only the word of it was lost', async (response, status, told) => {
    const { ride } = await asked();
    // The service carries the answer out and just its reply is lost. The outcome has to be read
    // from the ride, and no failure may be shown.
    bench.world().switches.add({ match: 'POST /api/rides/*/early_complete/respond', dropReply: true });
    await respondToEarlyComplete(ride, response);
    expect([bench.served().status, earlyCompletePrompt(ride.get())]).toEqual([status, null]);
    expect(phone.dialogs.current()?.title).toBe(told);
  });

  test('is withdrawn by the ride that a refusal carries', async () => {
    const screen = await asked();
    await bench.run('cut_sockets');
    // The request is taken back in the service while the sockets are cut, so no socket message
    // tells the screen. The ride that comes with the refusal has to remove the prompt.
    bench.served().earlyEnd = null;
    bench.served().version += 1;
    await respondToEarlyComplete(screen.ride, 'yes');
    expect(earlyCompletePrompt(screen.ride.get())).toBeNull();
  });

  test('is withdrawn at its deadline and not before, although the phone is an hour ahead', async () => {
    moveClock(3_600_000);
    const screen = await asked(2);
    await bench.run('cut_sockets');
    // Measured by the phone's clock, which is an hour ahead, a deadline of 2 s would have passed
    // at once. After half a second the prompt must still be there.
    await pause(500);
    expect(earlyCompletePrompt(screen.ride.get())).not.toBeNull();
    await screen.reaches((s) => s.expiredEarlyCompleteRequestId);
    expect(earlyCompletePrompt(screen.ride.get())).toBeNull();
  });
});

test('at the drop-off the passenger reports once that they have left, and a restart still knows', async () => {
  const screen = await bench.open('in_progress');
  expect(passengerExitEligible(screen.ride.get())).toBe(false);
  await bench.run('driver_step');
  await screen.reaches(passengerExitEligible);
  refuse('POST /api/rides/*/passenger-exit', 500);
  await submitPassengerExit(screen.ride);
  expect(screen.toasts.at(-1)?.title).toBe('Could not send your report');
  await Promise.all([submitPassengerExit(screen.ride), submitPassengerExit(screen.ride)]);
  // Two posts in all: the refused one from before, and one for the two reports made together,
  // since the second finds the first still being sent.
  expect([screen.ride.get().passengerExitClaim?.status, bench.asked(/^POST .*exit$/).length]).toEqual(['reported', 2]);
  await screen.reaches((s) => !s.toast);
  screen.close();
  await bench.reopen().reaches((s) => s.passengerExitClaim);
});

test('a report of having left the car is found when only its answer was lost', async () => {
  const screen = await bench.open('in_progress');
  await bench.run('driver_step');
  await screen.reaches(passengerExitEligible);
  bench.world().switches.add({ match: 'POST /api/rides/*/passenger-exit', dropReply: true });
  await submitPassengerExit(screen.ride);
  expect([screen.ride.get().passengerExitClaim?.status, screen.toasts]).toEqual(['reported', []]);
});

describe('a ride that opened while nobody could read whether a trusted driver is being asked', () => {
  const lost = new Error('Network Error');
  const refusal = { isAxiosError: true, response: { status: 404 } };

  async function open() {
    const record = await bench.order('matching');
    const read = jest.spyOn(trustedDriverAPI, 'getOfferState').mockRejectedValue(lost);
    // The offer can't be read here, so the route carries it along as unread. The screen is
    // reopened without it, and each test sets it on the ride at the moment it needs.
    const route = await resolvePassengerActiveRideRoute({ id: record.id, ride_type: 'XL' }, '5');
    if (route?.name !== 'ActiveRide' || !route.params.unreadOffer) throw new Error('the offer counts as read');
    const screen = bench.reopen(record);
    await screen.reaches((s) => s.recoveryState === 'NONE');
    return { screen, read, unreadOffer: route.params.unreadOffer };
  }

  test.each([
    ['gives its place to an open offer', { state: 'pre_ride_ready' }, ['TrustedDriverFlowScreen']],
    ['stays when everybody is searched', { state: 'standard_dispatch_active' }, []],
    ['stays when there never was an offer', refusal, []],
  ])('%s', async (_name, answer, names) => {
    const { screen, read, unreadOffer } = await open();
    if ('state' in answer) read.mockResolvedValue(answer);
    else read.mockRejectedValue(answer);
    // An answer given for one call is used before the standing one, so the first read fails and
    // the result comes from a repeat. One failure must not settle the question.
    read.mockRejectedValueOnce(lost);
    screen.ride.set({ unreadOffer });
    await screen.reaches((s) => !s.unreadOffer);
    expect(exits(screen)).toEqual(names);
    if (names.length > 0) expect(screen.opened[0]?.[2]).toEqual({ ...unreadOffer, initialBindings: answer });
  });

  test('gives its place also after a cancellation that never arrived, once that has been read', async () => {
    const { screen, read, unreadOffer } = await open();
    await screen.reaches((s) => cancelRideAvailable(s) && s.rideRoomHealthy);
    refuse('PATCH /api/rides/*/cancel', 503);
    screen.ride.set({ unreadOffer });
    await requestPassengerRideCancellation(screen.ride);
    read.mockResolvedValue({ state: 'pre_ride_ready' });
    screen.ride.set({ toast: null });
    askAgainNow(screen);
    await screen.reaches((s) => s.recoveryState === 'NONE');
    expect([screen.ride.get().toast?.title, exits(screen)]).toEqual(['Unable to cancel', []]);
    // Up to here the toast about the failed cancellation is on show and no screen has been opened.
    // Once the toast is gone, the open offer may take the ride's place.
    screen.ride.set({ toast: null });
    await screen.reaches((s) => !s.unreadOffer);
    expect(exits(screen)).toEqual(['TrustedDriverFlowScreen']);
  });

  test.each([
    ['a cancellation', ({ ride }: OpenRide) => void requestPassengerRideCancellation(ride)],
    ['a driver who has been found', () => bench.run('ride_next')],
    ['an open chat', ({ ride }: OpenRide) => ride.set({ screenFocused: false })],
  ])('is not taken away from under %s by an old answer', async (_name, happen) => {
    const { screen, read, unreadOffer } = await open();
    await screen.reaches((s) => cancelRideAvailable(s) && s.rideRoomHealthy);
    bench.world().switches.add({ match: 'PATCH /api/rides/*/cancel', times: 9, refuse: { status: 503 } });
    let answer = (_: { state: string }) => {};
    read.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
    screen.ride.set({ unreadOffer });
    // The first call was made while the route was being resolved in open. The second is the held
    // one, so from here on the question is under way and its answer will be old.
    await until(() => read.mock.calls.length === 2);
    await happen(screen);
    // One condition for each case in the table: the cancellation's fate is unknown, a driver has
    // been found, or the screen has lost its focus.
    await screen.reaches((s) => s.recoveryState === 'UNKNOWN' || s.phase !== 'searching' || !s.screenFocused);
    answer({ state: 'pre_ride_ready' });
    await pause(0);
    expect(exits(screen)).toEqual([]);
  });
});
