/*
 * Drives fare changes through a real ride screen against the local service and checks that each
 * takes effect once, at the price the passenger saw, or not at all. Replies are lost, held or
 * refused by switches, files fail through spies, and askAgainNow sets off the next recovery pass.
 * Most checks compare three things: the version and total on the service, the last toast, and the
 * records left on the phone. The last group interrupts whole changes at each step in turn and then
 * lets recovery finish them.
 */
import { exactMoney } from '../../../local_service/rides/fares';
import { useLocationPipelineStore } from '../../location/location_store';
import { clock } from '../../platform/clock';
import { files } from '../../platform/files';
import { pause, until } from '../../test_kit/home_screen';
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
} from '../../test_kit/ride_changes';
import { type OpenRide, rideScreenBench } from '../../test_kit/ride_screen';
import type { ActiveRide } from '../active_ride';
import { requestPassengerRideCancellation } from '../cancellation/cancel_ride';
import { confirmPassengerRouteEdit } from '../route_edit/change_route';
import { moveRouteEditPoint, openPassengerRouteEdit } from '../route_edit/edit_mode';
import { continuationProjection } from '../truth/continuation';
import { resolveFarePrompt } from './fare_prompt';
import { continuationPanelBusy, searchWindowOwner, standingFareNotice } from './fare_selectors';
import { reconcilePassengerFareReconsentPending } from './recovery/reconcile_pending';
import { choosePassengerDispatchContinuation, retryDispatchWithRideType } from './search_on';
import { currentFareIntent } from './step_scope';

const bench = rideScreenBench();
const fareText = (key: string) => english(`activeRide.fareReconsent.${key}`);
/**
 * Version and total are read together, as a change must raise the first by one and set the second
 * to the shown price.
 */
const served = () => ({ version: bench.served().version, total: exactMoney(bench.served().total) });

function choicesOn({ ride }: OpenRide) {
  const choices = continuationProjection(ride.get());
  if (!choices?.available) throw new Error('No choices are on screen.');
  return choices;
}

/**
 * Rest alone isn't enough: the screen must also have caught up with the service's version, or the
 * checks would read an outdated ride.
 */
async function ready(screen: OpenRide): Promise<OpenRide> {
  await screen.reaches((s) => isAtRest(s) && s.rideRecord?.version === bench.served().version);
  return screen;
}

/**
 * The age is set before the screen is reopened, so the screen loads the ride with its backdated
 * creation time. With 31, the order counts as 31 minutes old.
 */
async function searchEnded(minutesOld = 0): Promise<OpenRide> {
  await bench.order('matching');
  bench.served().createdAt = new Date(Date.now() - minutesOld * 60_000).toISOString();
  bench.run('search_ends');
  return ready(bench.reopen());
}

/**
 * `shown` reads the projection live, so a test that needs the price at the moment of the tap has
 * to call it before anything moves. `accept` is the call that carries out the change, used to
 * lose, hold or refuse it.
 */
const TAPS = {
  'another class': {
    tap: (ride: ActiveRide) => retryDispatchWithRideType(ride, 'XL'),
    shown: (screen: OpenRide) => choicesOn(screen).alternative_classes[0]?.total_exact,
    accept: 'POST /api/rides/*/retry-dispatch/execute',
  },
  'a higher fare': {
    tap: (ride: ActiveRide) => choosePassengerDispatchContinuation(ride, 'STANDARD_2'),
    shown: (screen: OpenRide) => choicesOn(screen).standard_options[1]?.proposed_total_exact,
    accept: 'POST /api/rides/*/confirm',
  },
};

describe.each(Object.entries(TAPS))('%s', (_, { tap, shown, accept }) => {
  test('is taken at the price that was shown, also with the reply lost', async () => {
    const screen = await searchEnded();
    // Taken before the taps, since a successful change replaces the choices on screen.
    const expected = { version: served().version + 1, total: shown(screen) };
    bench.world().switches.add({ match: accept, dropReply: true });
    // The two taps run side by side; the single prepare counted below shows that the second found
    // the first under way.
    await Promise.all([tap(screen.ride), tap(screen.ride)]);
    await ready(screen);
    expect([served(), bench.asked(/\/prepare$/).length]).toEqual([expected, 1]);
    // The search shown must belong to the new version, which proves that the screen took over the
    // change and not just the service.
    expect(searchWindowOwner(screen.ride.get())?.projectionVersion).toBe(expected.version);
    expect(await recordsOnPhone()).toEqual([]);
  });

  test('is sent again by the next pass when its call never arrived', async () => {
    const screen = await searchEnded();
    const total = shown(screen);
    // The switch isn't cleared later, so the resend in the next pass gets through because this
    // refusal has been used up by the first call.
    bench.world().switches.add({ match: accept, refuse: { status: 503 } });
    await tap(screen.ride);
    askAgainNow(screen);
    await ready(screen);
    expect([served().total, lastToast(screen)]).toEqual([total, fareText('reconciled')]);
  });

  test.each(['arrives', 'is lost'])('is declined when the price has moved and its reply %s', async (reply) => {
    const screen = await searchEnded();
    // Both values are fixed here: `before` proves that the ride stays unchanged, `tapped` lets the
    // wait below notice the new price.
    const [before, tapped] = [served(), shown(screen)];
    bench.run('price_moves');
    // Holding the prepare leaves time for the screen to poll the new price while the request is
    // still open.
    const held = bench.world().switches.hold({ match: 'POST /api/rides/*/prepare', dropReply: reply === 'is lost' });
    const tapping = tap(screen.ride);
    // The screen learns of the new price meanwhile, but that is not the one which was tapped.
    await held.arrived;
    screen.poll();
    // Without this wait, the reply could be compared while the old price was still on screen, and
    // the case described above wouldn't occur.
    await until(() => shown(screen) !== tapped);
    held.release();
    await tapping;
    await ready(screen);
    expect([served(), lastToast(screen)]).toEqual([before, fareText('rideChanged')]);
    // The unwanted price is declined exactly once, and no record of it stays behind.
    expect([bench.asked(/\/decline$/).length, await recordsOnPhone()]).toEqual([1, []]);
  });

  test('is declined after a restart when its price is no longer on offer', async () => {
    const first = await searchEnded();
    const before = served();
    // Closes the screen as soon as a pending price appears, which comes before the decision is
    // recorded. The inner `before` is the store's previous state, not the service's figures from
    // the line above.
    first.ride.store.subscribe((s, before) => s.farePending && !before.farePending && first.close());
    await tap(first.ride);
    // The price moves while no screen is open, so the reopened one finds a stored price that no
    // longer matches the offer.
    bench.run('price_moves');
    const screen = bench.reopen();
    await until(() => lastToast(screen) === fareText('rideChanged'));
    expect([served(), await recordsOnPhone()]).toEqual([before, []]);
  });
});

describe('a search that found nobody half an hour ago', () => {
  const title = 'Pickup location';
  const dialog = () => phone.dialogs.current();
  const prices = () => bench.asked(/\/prepare$/).length;
  /** The newest fix; the filtered place stays at the pickup. */
  function findPhone(northM: number, minutesAgo = 0): void {
    // Metres become degrees of latitude by dividing by 111,195, so 7210 m north is about 0.0648
    // degrees. Longitude stays the same, which keeps the distance a plain north-south one.
    const { lat, lon } = bench.served().pickup;
    const at = (latitude: number) => ({
      latitude,
      longitude: lon,
      accuracy: 5,
      altitude: null,
      altitudeAccuracy: null,
      heading: null,
      speed: null,
    });
    useLocationPipelineStore.setState({
      location: at(lat),
      rawLocation: at(lat + northM / 111_195),
      rawUpdatedAtMs: Date.now() - minutesAgo * 60_000,
    });
  }

  test.each(Object.entries(TAPS))('asks about its pickup before %s', async (_, { tap }) => {
    const screen = await searchEnded(31);
    findPhone(7210);
    await Promise.all([tap(screen.ride), tap(screen.ride)]);
    // The 7210 m are about 4.48 miles, shown as 4.5 mi. The distance follows the raw position, as
    // the filtered one is still at the pickup.
    expect(dialog()).toMatchObject({ title, message: 'Main Street 12\nTo pickup: 4.5 mi' });
    phone.dialogs.press('Cancel');
    // Cancelling leaves no second question from the second tap, no price request and no change
    // under way.
    expect([dialog(), prices(), isAtRest(screen.ride.get())]).toEqual([null, 0, true]);

    await tap(screen.ride);
    phone.dialogs.press('Continue');
    // The ride is still at rest right after the press, so ready() could return before the change
    // had begun. Waiting for it to leave rest first rules that out.
    await screen.reaches((s) => !isAtRest(s));
    await ready(screen);
    expect([prices(), searchWindowOwner(screen.ride.get())]).toEqual([1, expect.anything()]);
  });

  test.each([
    ['a driver has accepted it', 'ride_next'],
    ['the ride has been cancelled', 'service_cancels'],
  ])('asks for no price once %s under the question', async (_, event) => {
    const screen = await searchEnded(31);
    findPhone(7210);
    await TAPS['a higher fare'].tap(screen.ride);
    bench.run(event);
    // The question is still open when the ride leaves the searching phase, so Continue answers for
    // a state that has passed.
    await screen.reaches((s) => s.phase !== 'searching');
    phone.dialogs.press('Continue');
    // Nothing is expected to happen, so there is no event to await; the pause gives a wrong
    // request time to show up.
    await pause(50);
    expect([prices(), screen.toasts]).toEqual([0, []]);
  });

  // The columns are the ride's age in minutes, metres north, the position's age in minutes and the
  // expected message. A position 3 minutes old still brings the question, but without a distance
  // line. At 400 m, or with a ride of 29 minutes, there is no question and the price is asked for
  // at once.
  test.each([
    ['an old fix', 31, 0, 3, 'Main Street 12'],
    ['the phone at the pickup', 31, 400, 0, undefined],
    ['a younger ride', 29, 7000, 0, undefined],
  ])('with %s', async (_, minutesOld, northM, fixAge, message) => {
    const screen = await searchEnded(minutesOld);
    findPhone(northM, fixAge);
    await TAPS['a higher fare'].tap(screen.ride);
    expect([dialog()?.message, prices()]).toEqual([message, message ? 0 : 1]);
  });
});

test('the word that a fare is being checked goes once it is proved', async () => {
  const screen = await searchEnded();
  // The change is carried out but its reply is lost, and the refused status reads below keep the
  // outcome unknown. That leaves the checking message on screen.
  bench.world().switches.add({ match: 'POST /api/rides/*/execute', dropReply: true });
  bench.world().switches.add({ match: 'GET /api/rides/*/fare-reconsent/*', times: 9, refuse: { status: 503 } });
  await TAPS['another class'].tap(screen.ride);
  expect(screen.ride.get().toast?.body).toBe(fareText('paymentReconciling'));
  bench.world().switches.clear();
  askAgainNow(screen);
  await ready(screen);
  // A toast that is on its way out counts as gone, since it may still be in the state at this
  // moment.
  const { toast, toastLeaving } = screen.ride.get();
  expect(toast === null || toastLeaving).toBe(true);
});

test('the price of a new destination is asked for on a phone that is an hour ahead', async () => {
  // Only the app's clock is shifted, by 3,600,000 ms. The mock reads Date.now(), so the local time
  // beneath it runs on normally.
  jest.spyOn(clock, 'now').mockImplementation(() => Date.now() + 3_600_000);
  const screen = await ready(await bench.open('driver_arrived'));
  const { version } = served();
  openPassengerRouteEdit(screen.ride, 'dropoff');
  const { lat, lon } = bench.served().destination;
  // Moves the point about 330 m south, so that the route differs from the one already priced.
  moveRouteEditPoint(screen.ride, { lat: lat - 0.003, lon });
  // Not awaited here, because the promise waits for the answer to the price card that is given
  // below.
  const confirming = confirmPassengerRouteEdit(screen.ride);
  await screen.reaches((s) => s.farePrompt);
  // The card has to outlast this pause under the shifted clock, as the answer is taken from the
  // card still in the state.
  await pause(300);
  resolveFarePrompt(screen.ride, screen.ride.get().farePrompt?.receiptId ?? '', 'ACCEPT');
  await confirming;
  expect(served().version).toBe(version + 1);
});

test('a price of their own counts only within the range, and by its value', async () => {
  const screen = await searchEnded();
  await choosePassengerDispatchContinuation(screen.ride, 'CUSTOM', '999');
  expect(bench.asked(/\/prepare$/)).toEqual([]);
  // Rounding up gives a whole figure that isn't below the minimum: 12.35 would become "13". The
  // service then shows "13.00", equal in value though not in text.
  const whole = String(Math.ceil(Number(choicesOn(screen).custom_min_total_exact)));
  await choosePassengerDispatchContinuation(screen.ride, 'CUSTOM', whole);
  expect(served().total).toBe(`${whole}.00`);
});

test('a price finer than the currency is outside the range, and zeros after it are no such price', async () => {
  const screen = await searchEnded();
  const least = choicesOn(screen).custom_min_total_exact;
  // With a minimum of 12.35 this sends 12.351, which lies above the minimum but has one digit too
  // many. Below, 12.350 is the minimum itself and is accepted.
  await choosePassengerDispatchContinuation(screen.ride, 'CUSTOM', `${least}1`);
  expect([bench.asked(/\/prepare$/), isAtRest(screen.ride.get())]).toEqual([[], true]);
  await choosePassengerDispatchContinuation(screen.ride, 'CUSTOM', `${least}0`);
  expect(served().total).toBe(least);
});

test('a refused route keeps the panel and says why; a refused price says so too', async () => {
  const screen = await ready(await bench.open('accepted'));
  const refuse = (detail: object) =>
    bench.world().switches.add({ match: 'POST /api/rides/*/prepare', refuse: { status: 409, body: { detail } } });
  // A fresh edit of the destination, so the refusal meets a route change and must leave the edit
  // mode open for another try.
  openPassengerRouteEdit(screen.ride, 'dropoff');
  refuse({ error_code: 'passenger_destination_change_limit_reached' });
  await confirmPassengerRouteEdit(screen.ride);
  expect([screen.ride.get().routeEditMode, lastToast(screen)]).toEqual([
    'dropoff',
    english('activeRide.destinationChangeLimit'),
  ]);
  // A final refusal clears the stored request too; otherwise later changes would stay locked.
  expect([isAtRest(screen.ride.get()), await recordsOnPhone()]).toEqual([true, []]);
  screen.close();

  const search = await searchEnded();
  refuse({ code: 'wallet_balance_insufficient' });
  await choosePassengerDispatchContinuation(search.ride, 'STANDARD_1');
  expect([isAtRest(search.ride.get()), lastToast(search)]).toEqual([true, fareText('walletInsufficient')]);
});

test('a change that never arrived has a last word after "Checking"', async () => {
  const screen = await ready(await bench.open('accepted'));
  openPassengerRouteEdit(screen.ride, 'dropoff');
  bench.world().switches.add({ match: 'POST /api/rides/*/prepare', refuse: { status: 503 } });
  await confirmPassengerRouteEdit(screen.ride);
  await ready(screen);
  // The refused request leaves its record on file, so the first word is that it is being checked.
  // The later pass finds that no change came of it and says so as the last word.
  expect(screen.toasts.map(({ body }) => body).slice(-2)).toEqual([fareText('prepareRecovery'), fareText('failed')]);
});

test('passes that run side by side tell once what became of a change', async () => {
  const screen = await searchEnded();
  // Refuses these calls until the switches are cleared, so the change stays pending and nothing is
  // carried out. That is why it can end as expired below.
  bench.world().switches.add({ match: '/api/rides/*/dispatch-continuation/*-*-*', times: 99, refuse: { status: 503 } });
  await choosePassengerDispatchContinuation(screen.ride, 'STANDARD_2');
  const [pending, intent] = [screen.ride.get().farePending, currentFareIntent(screen.ride)];
  if (!pending || !intent) throw new Error('The change is not pending.');
  // Moves the service's clock on by 121 seconds, after which the price counts as expired.
  bench.world().clock.advance(121_000);
  bench.world().switches.clear();
  // All three passes get the same pending record and intent, so each could tell of the expiry; one
  // toast means that just one did.
  await Promise.all([1, 2, 3].map(() => reconcilePassengerFareReconsentPending(screen.ride, pending, intent)));
  expect(screen.toasts.filter(({ body }) => body === fareText('expired'))).toHaveLength(1);
});

test('a history whose deletion broke off locks no later change', async () => {
  const screen = await searchEnded();
  // Bound before the spy is set, because calling files.remove inside the mock would call the mock
  // again.
  const remove = files.remove.bind(files);
  let failures = 0;
  // The counter rises only for paths ending in --000000.json, and just the first of those fails.
  // Later attempts reach the real removal.
  jest
    .spyOn(files, 'remove')
    .mockImplementation((path) =>
      path.endsWith('--000000.json') && failures++ === 0 ? Promise.reject(new Error('disk busy')) : remove(path),
    );
  await choosePassengerDispatchContinuation(screen.ride, 'STANDARD_2');
  // One removal has failed and one record remains, which the next pass must clear away.
  expect([failures, (await recordsOnPhone()).length]).toEqual([1, 1]);
  askAgainNow(screen);
  await ready(screen);
  expect(await recordsOnPhone()).toEqual([]);
});

// Each row pairs a record with the call it has to precede. The preparing record ends in a
// 36-character key, the pending one in 000000 and the decision in 000001; the latter two both
// guard the execute call.
test.each([
  ['preparing', /--.{36}\.json$/, /\/prepare$/],
  ['pending', /--000000\.json$/, /\/execute$/],
  ['decision', /--000001\.json$/, /\/execute$/],
])('no call is sent whose %s record did not reach the disk', async (_, file, call) => {
  const screen = await searchEnded();
  const move = files.move.bind(files);
  // Testing the folder as well keeps other files working, so the failure hits just the record
  // under test.
  const isBroken = (to: string) => to.includes('fare-reconsent') && file.test(to);
  jest
    .spyOn(files, 'move')
    .mockImplementation((from, to) => (isBroken(to) ? Promise.reject(new Error()) : move(from, to)));
  await retryDispatchWithRideType(screen.ride, 'XL');
  expect([bench.asked(call), lastToast(screen)]).toEqual([[], fareText('storageUnavailable')]);
});

test('a reply is no success until the ride shows it', async () => {
  const screen = await searchEnded();
  const old = screen.ride.get().rideRecord;
  // A switch can also answer with status 200: both reads of the ride return the old record, as if
  // the change hadn't reached them yet.
  for (const match of [`GET /api/rides/${bench.rideId()}`, 'GET /api/rides/passenger/*']) {
    bench.world().switches.add({ match, times: 99, refuse: { status: 200, body: old } });
  }
  await retryDispatchWithRideType(screen.ride, 'XL');
  // The accepted decision stays on file while the ride doesn't show the change, so a later pass
  // can still prove it.
  expect([lastToast(screen), screen.ride.get().farePending?.decision]).toEqual([fareText('truthRefreshing'), 'ACCEPT']);

  bench.world().switches.clear();
  askAgainNow(screen);
  await ready(screen);
  expect(await recordsOnPhone()).toEqual([]);
});

test('no change begins while a cancellation is unproved', async () => {
  const screen = await searchEnded();
  // The refused cancel call leaves open whether the ride was cancelled, and that open state is
  // what blocks the taps.
  bench.world().switches.add({ match: 'PATCH /api/rides/*/cancel', refuse: { status: 503 } });
  await requestPassengerRideCancellation(screen.ride);
  for (const { tap } of Object.values(TAPS)) await tap(screen.ride);
  expect([bench.asked(/\/prepare$/), continuationPanelBusy(screen.ride.get())]).toEqual([[], true]);
});

test('unreadable records lock all changes until the server offers its choices again', async () => {
  await bench.order('matching');
  // A lone brace is no valid JSON, so each folder gets one record that can't be parsed; the count
  // of 3 below shows they aren't deleted on sight.
  for (const folder of Object.values(RECORD_FOLDERS)) await putFile(folder, `${bench.rideId()}--torn.json`, '{');
  const screen = bench.reopen();
  // The running search must still be shown although both kinds of record are unreadable.
  await screen.reaches((s) => s.fareIntentUnreadable && s.cancellationIntentUnreadable && searchWindowOwner(s));
  expect(standingFareNotice(screen.ride.get())?.body).toBe('activeRide.fareReconsent.storageUnreadable');
  expect(await recordsOnPhone()).toHaveLength(3);

  // Once the search has ended, the service offers choices for the ride again, and the unreadable
  // records may go.
  bench.run('search_ends');
  screen.poll();
  await ready(screen);
  expect(await recordsOnPhone()).toEqual([]);
});

test('a change that the server made against the stored decision is kept as evidence and told once', async () => {
  const first = await searchEnded();
  // Holding the accept call means the decision is already on file when the screen closes, while
  // the service acts on it only after the release.
  const accepting = bench.world().switches.hold({ match: TAPS['another class'].accept });
  const tapping = retryDispatchWithRideType(first.ride, 'XL');
  await accepting.arrived;
  first.close();
  accepting.release();
  await tapping;
  // Sorted by name, the second record is the one ending in 000001, which holds the decision.
  // Turning ACCEPT into DECLINE makes the file contradict what the service has done.
  const path = RECORD_FOLDERS.pending + (await recordsOnPhone()).sort()[1];
  await files.writeText(path, (await files.readText(path)).replace('"ACCEPT"', '"DECLINE"'));

  const screen = bench.reopen();
  await screen.reaches((s) => s.fareContradictionReceiptId);
  const reads = () => bench.asked(/^GET .*fare-reconsent/).length;
  // Both targets are worked out before the first pass, so they lie one and two reads above the
  // same count. Waiting for each makes sure that every pass has really asked before the toasts are
  // counted.
  for (const passes of [reads() + 1, reads() + 2]) {
    askAgainNow(screen);
    await until(() => reads() >= passes);
  }
  expect(screen.toasts.filter(({ body }) => body === fareText('contradictionBody'))).toHaveLength(1);
  // The pending record and its decision both stay, unlike after an ordinary ending, where nothing
  // is left.
  expect(await recordsOnPhone()).toHaveLength(2);
});

describe.each(Object.entries(INTERRUPTIONS))('when %s at any step', (how, interrupt) => {
  type Change = {
    start(): Promise<OpenRide>;
    make(screen: OpenRide): Promise<void>;
    /** The total that the passenger saw last. */
    shown(): string | null | undefined;
  };

  // Repeats the change on a fresh ride, interrupting one step later each time, until a run ends
  // without being interrupted. After each interruption the change must end up applied exactly
  // once, by recovery or by a second attempt.
  async function tryEveryStep(change: Change): Promise<void> {
    let nth = 1;
    for (; ; nth++) {
      const first = await change.start();
      // The last prepare call is noted before the change, so a different one afterwards shows that
      // this round's request reached the service.
      const [{ version }, prepares] = [served(), bench.asked(/\/prepare$/).at(-1)];
      const end = interruptStep(nth, () => interrupt(first, bench.world()));
      await change.make(first);
      // A falsy result means that the change was over before step nth, so there are no further
      // steps to try.
      if (!end()) break;

      // A screen that survived the interruption is used on; a closed one is replaced by a reopened
      // one that also accepts price cards.
      const screen = await ready(first.ride.work.screenMounted ? first : acceptingCards(bench.reopen()));
      const hasArrived = bench.asked(/\/prepare$/).at(-1) !== prepares;
      // After a kill, recovery alone must finish what had arrived: the version rises by 1 if the
      // prepare reached the service, and by 0 if it didn't.
      if (how === 'the app is killed') expect([nth, served().version]).toEqual([nth, version + Number(hasArrived)]);
      // An unchanged version means that nothing took effect, so the passenger tries again. Doing
      // this unconditionally would apply a second change.
      if (served().version === version) await change.make(screen);

      // The step number is part of both sides so that a failure shows at which step it happened.
      expect([nth, served()]).toEqual([nth, { version: version + 1, total: change.shown() }]);
      expect([nth, screen.ride.get().routeEditMode, await recordsOnPhone()]).toEqual([nth, null, []]);
      await requestPassengerRideCancellation(screen.ride);
      screen.close();
    }
    // Guards against an empty pass: were no step ever interrupted, the loop would end at 1. Above
    // 15 means that at least 15 steps were interrupted and checked.
    expect(nth).toBeGreaterThan(15);
  }

  let onCard: string | undefined;
  function acceptingCards(screen: OpenRide): OpenRide {
    screen.ride.store.subscribe(({ farePrompt }) => {
      if (!farePrompt) return;
      // The figure is read from the card before it is answered, so "$12.35" would leave "12.35" to
      // compare with the total served.
      onCard = /[\d.]+/.exec(farePrompt.fareLine)?.[0];
      resolveFarePrompt(screen.ride, farePrompt.receiptId, 'ACCEPT');
    });
    return screen;
  }

  test.each(Object.entries(TAPS))(
    '%s takes effect once, at the price that was shown',
    async (_, { tap, shown }) => {
      let tapped: string | null | undefined;
      await tryEveryStep({
        start: searchEnded,
        async make(screen) {
          await screen.reaches((s) => continuationProjection(s)?.available);
          // Overwritten on a second attempt, so the total is compared with the price of the latest
          // tap.
          tapped = shown(screen);
          await tap(screen.ride);
        },
        shown: () => tapped,
      });
    },
    120_000,
  );

  test('a new destination takes effect once, at the price that was shown', async () => {
    await tryEveryStep({
      // The first screen gets the card listener here; reopened ones get theirs inside
      // tryEveryStep.
      start: async () => acceptingCards(await ready(await bench.open('driver_arrived'))),
      make({ ride }) {
        openPassengerRouteEdit(ride, 'dropoff');
        const { lat, lon } = bench.served().destination;
        moveRouteEditPoint(ride, { lat: lat - 0.003, lon });
        return confirmPassengerRouteEdit(ride);
      },
      // For a route, the price the passenger agreed to is the one on the card, not one from the
      // choices panel.
      shown: () => onCard,
    });
  }, 120_000);
});
