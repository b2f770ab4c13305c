/*
 * Runs the offer flow and the trusted list against the bench's local service, without drawing a
 * screen, and checks their state, their exits and the ride when replies are refused, late or lost.
 * Before each offer test a new ride is held for trusted drivers; open then starts a flow on it and
 * waits for the first load. meet prepares a reply, hold keeps one back until release, and phone
 * turns the network off and on, so a test arranges these before the call that is to run into them.
 */
import { waitFor } from '@testing-library/react-native';
import { isOver } from '../../../local_service/rides/ride';
import { cancelRide } from '../../../local_service/rides/ride_life';
import { rides } from '../../../local_service/rides/rides';
import { holdForTrusted, trustedDispatches } from '../../../local_service/trusted_drivers/trusted_dispatch';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { trustedDriverAPI } from '../../core_api/endpoints/trusted_driver_api';
import { translate } from '../../localisation/translate';
import { pause } from '../../test_kit/home_screen';
import { paidRidesBench, untilState } from '../../test_kit/paid_rides';
import { phone } from '../../test_kit/phone';
import { createOfferFlow, type OfferFlow } from './offer_flow';
import type { TrustedDriverOption } from './offer_records';
import { createTrustedList, isLocked } from './trusted_list';

const bench = paidRidesBench();
const { meet } = bench;
const OPTIONS = 'POST /api/passengers/pre-rides/*/trusted-driver-options';
const STATE = 'GET /api/passengers/pre-rides/*/trusted-driver-offer';

/**
 * Cancels in the service itself, past the flow, which then has to learn of it from what it reads.
 */
const cancelNewest = () => cancelRide(rides(bench.world()), bench.newest(), 'passenger', 'passenger_cancelled');

describe('the offer', () => {
  // Does nothing at first, so afterEach can call it even when a test fails before open has set it.
  // One test closes its flow itself, so closing twice has to be harmless.
  let close = () => {};
  beforeEach(() => {
    bench.operate('add_ride');
    // The ride has no search while it is held. The pickup test relies on this: a search that is no
    // longer null shows that the ride went on.
    bench.newest().search = null;
    holdForTrusted(bench.world(), bench.newest());
    jest.spyOn(trustedDriverAPI, 'recordAnalytics').mockResolvedValue();
  });
  afterEach(() => {
    // The flow is closed first, so that it doesn't react to the network's return or to the
    // cancellation that clears up the ride.
    close();
    phone.network.on();
    if (!isOver(bench.newest())) cancelNewest();
  });

  async function open() {
    const exits = { toActiveRide: jest.fn(), toHome: jest.fn(), toReservation: jest.fn() };
    const flow = createOfferFlow({ preRideId: bench.newest().id }, exits);
    close = flow.start();
    // Waits for loading to end, not for it to succeed: a test may have arranged a refusal, and
    // open then returns with an error or a lock in the state.
    await untilState(flow, (s) => !s.optionsLoading);
    // Looks among the options held at the time of the call, so the same word gives the fresh
    // option after a reload.
    const option = (word: string) => flow.get().options.find((one) => one.availability === word) as TrustedDriverOption;
    return { flow, exits, option };
  }

  test("on a server slower than the poll the driver's answer still shows", async () => {
    const { flow, exits, option } = await open();
    // Set after open and before send, so that it catches the interval started for the offer. The
    // poll is recognised by its 2000 ms, and its callback is then called by hand.
    const intervals = jest.spyOn(globalThis, 'setInterval');
    await flow.send(option('free'));
    const tick = intervals.mock.calls.find(([, ms]) => ms === 2000)?.[0] as () => unknown;
    bench.operate('trusted_driver_answers');
    const slow = bench.world().switches.hold({ match: STATE });
    const reads = jest.spyOn(trustedDriverAPI, 'getOfferState');
    // The first tick hangs on the held reply. The two that follow must neither start a read of
    // their own nor make the first one's answer count as outdated: one read, one exit.
    const first = tick();
    await slow.arrived;
    tick();
    tick();
    slow.release();
    await first;
    expect(reads).toHaveBeenCalledTimes(1);
    expect(exits.toActiveRide.mock.calls).toEqual([[bench.newest().id]]);
  });

  test('a driver who declines is told of, until another one is asked', async () => {
    const { flow, option } = await open();
    await flow.send(option('free'));
    bench.operate('trusted_driver_answers', { accepts: false });
    await flow.load();
    expect(flow.get()).toMatchObject({ offer: null, notAccepted: true });
    // With false the request never reaches the service. The notice about the earlier driver must
    // be gone all the same once the list is back. loseNetwork is declared further down, which
    // works because test bodies run after the whole describe body.
    loseNetwork('sendOffer', false);
    await flow.send(option('free'));
    phone.network.on();
    await untilState(flow, (s) => !s.errorKey && !s.optionsLoading);
    expect(flow.get().notAccepted).toBe(false);
  });

  test('a request that arrived is not called failed when only its answer was lost', async () => {
    const { flow, option } = await open();
    meet({ match: 'POST /api/passengers/pre-rides/*/trusted-driver-offers', dropReply: true });
    // The service handles the request and only the reply is lost. The state is checked right after
    // this call, without waiting, so send must have found the offer before it resolves.
    await flow.send(option('free'));
    expect(flow.get()).toMatchObject({ offer: { id: expect.any(String) }, errorKey: null, busyKey: null });
  });

  test('a stale request is told over fresh options, which keep their places', async () => {
    const { flow, option } = await open();
    const order = () => flow.get().options.map(({ relationship_id }) => relationship_id);
    // Reversed so that the order held differs from the one the service gives. Fresh options taken
    // as they come would fail the comparison below.
    flow.set({ options: [...flow.get().options].reverse() });
    const before = order();
    // Puts the service's generation at 7 while the flow holds an older one, so the request is
    // stale. The options fetched after the refusal count one further, which gives the 8 below.
    Object.assign(trustedDispatches(bench.world()).get(bench.newest().id) ?? {}, { optionsGeneration: 7 });
    await flow.send(option('free'));
    expect(flow.get()).toMatchObject({ errorKey: 'trusted_driver.error.refresh_required', optionsGeneration: 8 });
    expect(order()).toEqual(before);
    expect(trustedDriverAPI.recordAnalytics).toHaveBeenCalledTimes(1);

    // Both calls start in the same turn, send first. skip must not get through while the request
    // is under way, or the dispatch wouldn't stand at 'offer_active'.
    await Promise.all([flow.send(option('free')), flow.skip()]);
    expect(trustedDispatches(bench.world()).get(bench.newest().id)?.state).toBe('offer_active');
  });

  // The columns are the reply to the state read, whether the ride is cancelled in the service, and
  // how often toHome is expected. A refusal alone doesn't lead home: 409 leaves a ride that goes
  // on where it is, and 503 says nothing about the ride, so the flow stays although it is
  // cancelled.
  test.each([
    ['is refused, and the ride cancelled', { status: 410 }, true, 1],
    ['is unknown, and the ride cancelled', { status: 200, body: { state: 'closed' } }, true, 1],
    ['is refused while the ride goes on', { status: 409 }, false, 0],
    ['cannot be read', { status: 503 }, true, 0],
  ])('when its state %s', async (_name, refuse, isCancelled, timesHome) => {
    const { flow, exits } = await open();
    if (isCancelled) cancelNewest();
    meet({ match: STATE, refuse });
    await flow.load();
    expect(exits.toHome).toHaveBeenCalledTimes(timesHome);
  });

  test.each(['Continue', 'Cancel ride'])('a ride from hours ago asks about its pickup first: %s', async (answer) => {
    // Three times 3,600,000 ms is three hours. Set before open, so that the ride is old from the
    // flow's first read on.
    bench.newest().createdAt = new Date(Date.now() - 3 * 3_600_000).toISOString();
    const { flow, exits } = await open();
    const wording = { t: (key: string) => translate('en', key), language: 'en' } as const;
    await waitFor(async () => {
      await flow.checkPickup(wording, flow.skip);
      expect(phone.dialogs.current()).toMatchObject({ title: 'Pickup location', message: 'Main Street 12' });
    });
    phone.dialogs.press(answer);
    // Continue runs the action given to checkPickup, here skip, and leads to the active ride. The
    // other answer ends the ride and leads home.
    const [asked, other] = [exits.toActiveRide, exits.toHome];
    await waitFor(() => expect(answer === 'Continue' ? asked : other).toHaveBeenCalledTimes(1));
    // Whether a cancelled ride still has a search is left open, hence any boolean.
    expect([bench.newest().status, bench.newest().search !== null]).toEqual(
      answer === 'Continue' ? ['matching', true] : ['cancelled', expect.any(Boolean)],
    );
  });

  test('drivers who were chosen among outdated ones are not asked', async () => {
    const { flow, option } = await open();
    // Taken together before the reload, because the option belongs to that generation. Sent with
    // the older number, it must end in a request to refresh and no offer.
    const [free, { optionsGeneration }] = [option('free'), flow.get()];
    await flow.load();
    await flow.send(free, optionsGeneration);
    expect(flow.get()).toMatchObject({ offer: null, errorKey: 'trusted_driver.error.refresh_required' });
  });

  test('a ride that went on to everybody is followed like any other', async () => {
    const { flow, exits } = await open();
    // refuse also serves for ordinary replies: this one has status 200 and only replaces the body
    // the service would have sent.
    meet({ match: STATE, refuse: { status: 200, body: { state: 'standard_dispatch_active' } } });
    await flow.load();
    expect(exits.toActiveRide.mock.calls).toEqual([[bench.newest().id]]);
  });

  test('an answer from before the offer does not hide it, nor one to another request the options', async () => {
    const { flow, option } = await open();
    const { options } = flow.get();
    // An empty body doesn't say which request it answers, so the former options must stay, and
    // loading must still end.
    meet({ match: 'POST /api/passengers/pre-rides/*/trusted-driver-options', refuse: { status: 200, body: {} } });
    await flow.load();
    expect(flow.get()).toMatchObject({ options, optionsLoading: false });

    const body = { state: 'options_presented', offer: null };
    // This reply, which knows of no offer, is held before the offer is made and released after it.
    // It is older than what the flow knows by then and must not clear the offer.
    const slow = bench.world().switches.hold({ match: STATE, refuse: { status: 200, body } });
    const early = flow.load();
    await slow.arrived;
    // A driver who isn't selectable gets no offer even when send is called directly, without the
    // card in between.
    await flow.send({ ...option('free'), selectable: false });
    expect(flow.get().offer).toBeNull();
    await flow.send(option('free'));
    slow.release();
    await early;
    expect(flow.get().offer?.status).toBe('sent');
  });

  test('scheduling leads on when the reply to its cancel was lost, and when the app comes back meanwhile', async () => {
    const { flow, exits, option } = await open();
    // Taken before the spy is set, so that the mock calls the real method and not itself. In this
    // test it hides the cancelRide imported from the service.
    const { cancelRide } = ridesAPI;
    // The ride is cancelled but the reply is lost, and before schedule hears of that, a load meets
    // a 410, as when the app comes back. That load must not lead home, since schedule still has
    // its own exit to take.
    jest.spyOn(ridesAPI, 'cancelRide').mockImplementation(async (...given) => {
      meet({ match: 'PATCH /api/rides/*/cancel', dropReply: true });
      const lost = await cancelRide(...given).catch((failure) => failure);
      meet({ match: STATE, refuse: { status: 410 } });
      await flow.load();
      throw lost;
    });
    // String serves as the translator, so each text is its own key. Other tests press dialog
    // buttons by such keys.
    await flow.schedule(option('already_next'), String);
    expect(exits.toHome).not.toHaveBeenCalled();
    expect(exits.toReservation.mock.calls).toMatchObject([
      [{ passengerId: bench.maya().id, trustedReservation: { requestedDriverId: option('already_next').driver_id } }],
    ]);
  });

  /** The press is made on a network that goes away with its answer, or before it. */
  const loseNetwork = (name: 'sendOffer' | 'skip', arrives: boolean) => {
    // The real method is kept for use inside the mock. With arrives it is called first and its
    // answer dropped; the call made after the network has gone supplies the failure that the flow
    // sees. The mock works once, so later presses reach the service.
    const send = trustedDriverAPI[name] as (...given: unknown[]) => Promise<never>;
    jest.spyOn(trustedDriverAPI, name).mockImplementationOnce(async (...given: unknown[]) => {
      if (arrives) await send(...given);
      phone.network.off();
      return send(...given);
    });
  };

  test.each([
    ['a request that arrived', 'sendOffer', true],
    ['a request that never left', 'sendOffer', false],
    ['a skip that arrived', 'skip', true],
    ['a skip that never left', 'skip', false],
  ] as const)('out of a tunnel it finds out by itself what became of %s', async (_name, press, arrives) => {
    const { flow, exits, option } = await open();
    loseNetwork(press, arrives);
    await (press === 'skip' ? flow.skip() : flow.send(option('free')));
    expect(flow.get()).toMatchObject({ errorKey: 'trusted_driver.error.try_again', busyKey: null });
    // Answered while the phone is offline, so the flow learns of its own offer and of the driver's
    // answer together.
    if (arrives && press === 'sendOffer') bench.operate('trusted_driver_answers');

    // No load is called after this: the return of the network has to make the flow look again.
    // What arrived leads to the ride, and what never left brings the drivers back for a new
    // request.
    phone.network.on();
    if (arrives) await waitFor(() => expect(exits.toActiveRide).toHaveBeenCalledWith(bench.newest().id));
    else {
      await untilState(flow, (s) => !s.errorKey && !s.optionsLoading);
      await flow.send(option('free'));
      expect(flow.get()).toMatchObject({ errorKey: null, offer: { status: 'sent' } });
    }
  });

  test('a question about cancelling is void once the screen has gone on to the ride', async () => {
    meet({ match: STATE, refuse: { status: 503 } });
    const { flow, exits } = await open();
    flow.askToCancel({ t: String, language: 'en' });
    bench.newest().status = 'driver_arrived';
    meet({ match: STATE, refuse: { status: 200, body: { state: 'assigned' } } });
    await flow.load();
    expect(exits.toActiveRide).toHaveBeenCalled();
    // Closes the flow as leaving the screen would, while the dialog is still open. Its button must
    // no longer reach the ride, and the pause gives a cancellation time to show if one were sent.
    close();
    phone.dialogs.press('activeRide.cancelRide');
    await pause(50);
    expect(bench.newest().status).toBe('driver_arrived');
  });

  test('a cancellation lost in a tunnel keeps its button, until it is heard how the ride stands', async () => {
    phone.network.off();
    const { flow } = await open();
    flow.askToCancel({ t: String, language: 'en' });
    phone.dialogs.press('activeRide.cancelRide');
    // Checked in the same turn as the press, while the cancellation is under way. The error has to
    // stay along with the busy key, because the screen offers cancelling only while there is an
    // error or a lock.
    expect(flow.get()).toMatchObject({ busyKey: 'skip', errorKey: expect.any(String) });
    await untilState(flow, (s) => s.busyKey === null);
    phone.dialogs.press('OK');

    // Held so that the state can be seen between the network's return and the first answer. Were
    // the error cleared on asking instead of on hearing, the screen would swap the cancel button
    // for a disabled skip.
    const slow = bench.world().switches.hold({ match: STATE });
    phone.network.on();
    await slow.arrived;
    expect(flow.get()).toMatchObject({ bindings: null, errorKey: expect.any(String) });
    slow.release();
    await untilState(flow, (s) => s.options.length > 0);
    expect(flow.get().errorKey).toBeNull();
  });

  test.each([
    ['a ride that is over leads home', 'toHome', 'cancelled'],
    ['one that has its driver is followed', 'toActiveRide', 'accepted'],
  ] as const)('%s, also when only the second look at it is answered', async (_name, exit, status) => {
    const { flow, exits } = await open();
    if (status === 'cancelled') cancelNewest();
    else bench.newest().status = status;
    // The state read stays refused over repeated looks, so only the ride itself can tell how it
    // stands. Its own read meets a 503 first, so the exit has to come from a later look, within 3
    // seconds.
    meet({ match: STATE, times: 9, refuse: { status: 410 } });
    meet({ match: 'GET /api/rides/*', refuse: { status: 503 } });
    await flow.load();
    await waitFor(() => expect(exits[exit]).toHaveBeenCalled(), { timeout: 3000 });
  });

  test('options that were lost on their way are asked for again', async () => {
    meet({ match: 'POST /api/passengers/pre-rides/*/trusted-driver-options', refuse: { status: 503 } });
    const { flow } = await open();
    expect(flow.get().errorKey).not.toBeNull();
    // The test calls nothing in between, so the flow must ask again by itself. The three empty
    // objects match any options but fix their number at three.
    await waitFor(() => expect(flow.get()).toMatchObject({ errorKey: null, options: [{}, {}, {}] }), { timeout: 3000 });
  });

  // Each case leaves the flow with an error and with drivers it must not go on offering. The
  // shared part then checks that it replaces them without being told to, and that a driver from
  // the new list can be asked.
  test.each([
    [
      'after the driver has declined, and the new ones were lost',
      async (flow: OfferFlow, free: TrustedDriverOption) => {
        await flow.send(free);
        bench.operate('trusted_driver_answers', { accepts: false });
        meet({ match: OPTIONS, refuse: { status: 503 } });
        await flow.load();
      },
    ],
    [
      'after a request that arrived in a tunnel was declined there',
      async (flow: OfferFlow, free: TrustedDriverOption) => {
        loseNetwork('sendOffer', true);
        await flow.send(free);
        bench.operate('trusted_driver_answers', { accepts: false });
        phone.network.on();
      },
    ],
    [
      'after new ones have come, and only their answer was lost',
      async (flow: OfferFlow) => {
        meet({ match: OPTIONS, dropReply: true });
        await flow.load();
      },
    ],
    [
      'after new ones have come too late for a newer look, which was lost',
      async (flow: OfferFlow) => {
        // The options of the older load are held until a newer load has failed. Released after
        // that, they come too late to be used, and the flow must fetch others.
        const slow = bench.world().switches.hold({ match: OPTIONS });
        const overtaken = flow.load();
        await slow.arrived;
        meet({ match: STATE, refuse: { status: 503 } });
        await flow.load();
        slow.release();
        await overtaken;
      },
    ],
  ])('outdated drivers are replaced %s', async (_name, lose) => {
    const { flow, option } = await open();
    await lose(flow, option('free'));
    expect(flow.get().errorKey).not.toBeNull();
    // The generation is part of the condition, since an error that merely disappears over the old
    // drivers would not be enough.
    await untilState(flow, (s) => !s.errorKey && !s.optionsLoading && s.optionsGeneration > 1);
    await flow.send(option('free'));
    expect(flow.get()).toMatchObject({ errorKey: null, offer: { status: 'sent' } });
  });

  test('no new options are asked for while a request is on its way', async () => {
    const { flow, option } = await open();
    // Set after open, so the first load's options aren't counted. Options fetched during the
    // request would raise the generation and make the one it carries stale.
    const quotes = jest.spyOn(trustedDriverAPI, 'quoteOptions');
    const slow = bench.world().switches.hold({ match: 'POST /api/passengers/pre-rides/*/trusted-driver-offers' });
    const sending = flow.send(option('free'));
    await slow.arrived;
    await flow.load();
    slow.release();
    await sending;
    expect([quotes.mock.calls, flow.get().offer?.status]).toEqual([[], 'sent']);
  });

  test('scheduling opens a ride that has its driver, and cancels nothing', async () => {
    const { flow, exits, option } = await open();
    // Changed in the service only, so the flow still holds an option to schedule with. schedule
    // must find out about the driver before it cancels anything.
    bench.newest().status = 'driver_arrived';
    await flow.schedule(option('already_next'), String);
    expect([exits.toActiveRide.mock.calls, exits.toReservation.mock.calls]).toEqual([[[bench.newest().id]], []]);
    expect(bench.newest().status).toBe('driver_arrived');
  });

  test('a refused first read leaves a way out: the ride is cancelled, after a question', async () => {
    meet({ match: STATE, refuse: { status: 403, body: { detail: { code: 'verification_required' } } } });
    const { flow, exits } = await open();
    // Without bindings the ride can't be skipped, so cancelling is the way out that the screen
    // offers here. Asking alone leaves the ride open; only the dialog's button ends it.
    expect(flow.get()).toMatchObject({ isLocked: true, bindings: null });
    flow.askToCancel({ t: String, language: 'en' });
    expect(isOver(bench.newest())).toBe(false);
    phone.dialogs.press('activeRide.cancelRide');
    await untilState(flow, (s) => s.busyKey === null);
    expect([isOver(bench.newest()), exits.toHome.mock.calls]).toEqual([true, [[]]]);
  });

  test('a missing verification locks it until a load succeeds', async () => {
    meet({ match: STATE, refuse: { status: 403, body: { detail: { code: 'verification_required' } } } });
    const { flow } = await open();
    expect(flow.get().isLocked).toBe(true);
    // The prepared refusal was used up by the first load, so this one succeeds and lifts the lock.
    await flow.load();
    expect(flow.get().isLocked).toBe(false);
  });
});

test('the list is not locked by a failed read, and tells a failed removal over the fresh list', async () => {
  const drivers = createTrustedList();
  // A 503 doesn't say that verification is missing, so it must show as an error to retry and not
  // as a lock.
  meet({ match: 'GET /api/passengers/me/summary', refuse: { status: 503 } });
  drivers.open('us', rides(bench.world()).historyOf(bench.maya())[0]?.town.cityId);
  await untilState(drivers, (s) => !s.loading);
  expect([isLocked(drivers.get()), drivers.get().errorKey]).toEqual([false, 'trusted_driver.error.try_again']);

  await drivers.load();
  const { list } = drivers.get();
  // A list for another city must not be taken. The check is by identity, so the former list object
  // has to stay in place, not an equal copy.
  meet({
    match: 'GET /api/passengers/me/trusted-drivers',
    refuse: { status: 200, body: { ...list, city_id: 'other' } },
  });
  await drivers.load();
  expect(drivers.get().list).toBe(list);
  for (const item of drivers.get().list?.items?.slice(0, 1) ?? []) {
    // Revision 9 doesn't match the service's, so the removal is refused. The error must remain,
    // and the list still has its 3 items.
    await drivers.remove({ ...item, relationship_revision: 9 });
  }
  expect(drivers.get()).toMatchObject({ errorKey: 'trusted_driver.error.refresh_required', removingId: null });
  expect(drivers.get().list?.items).toHaveLength(3);

  // The removal is carried out and only its reply lost. remove has to end without an error and
  // with 2 items left of the 3.
  meet({ match: 'DELETE /api/passengers/me/trusted-drivers/*', dropReply: true });
  for (const item of drivers.get().list?.items?.slice(0, 1) ?? []) await drivers.remove(item);
  expect(drivers.get()).toMatchObject({ errorKey: null, list: { items: { length: 2 } } });
});
