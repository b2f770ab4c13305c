import { preRideSessions } from '../../../local_service/rides/ordering/pre_ride_sessions';
import { api, uuidv4 } from '../../core_api/core_client';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { clock } from '../../platform/clock';
import { files } from '../../platform/files';
import { fillDisk } from '../../test_kit/full_disk';
import { HERE, homeScreenBench, type OpenHome, pause, SCHOOL, until } from '../../test_kit/home_screen';
import { phone } from '../../test_kit/phone';
import { pilotAdmissionRequest, pilotAPI } from '../cards/pilot_admission';
import type { PilotOrderState } from '../cards/pilot_order';
import { readPassengerRequestRideDraft } from '../create/request_ride_draft_file';
import type { CorePreRideRouteIdentity } from '../records';
import { chooseDestination } from './flows/destination';
import { continueWithoutBonus } from './flows/order/bonus';
import {
  cancelRequest,
  endSearchWindow,
  leaveRoutePreview,
  retryRideCreateRecovery,
} from './flows/order/create_recovery';
import { pressTrustedDriver, selectReservationMode, selectRideType } from './flows/order/options';
import { selectPaymentMethod } from './flows/order/payment';
import { backFromRoutePreview } from './flows/route_preview';
import { raise } from './home';
import {
  isPreview,
  quoteReady,
  requestBlocker,
  ridePrimaryAction,
  routeIdentity,
  searchHandoffVisible,
} from './selectors';
import { heldRequest, heldRequestValues, pilotOf, sheetValues } from './sheet_values';
import { requestHint } from './texts';

const bench = homeScreenBench();
const maya = '+12695550100';
const POST = 'POST /api/rides';
const RESULT = 'GET /api/rides/create-result';
const SYNC = 'PATCH /api/pre-ride/session/*';

let createRide: jest.SpyInstance<unknown, Parameters<typeof ridesAPI.createRide>>;
beforeEach(() => {
  createRide = jest.spyOn(ridesAPI, 'createRide');
});

const plainRequest = {
  ride_type: 'ECONOMY',
  payment_method: 'cash',
  to_address: SCHOOL.address,
  location_proof: expect.objectContaining(HERE),
  dispatch_type: 'single_offer',
  scheduled_at: null,
  trusted_driver_pre_dispatch: false,
  reservation_source: null,
  requested_driver_id: null,
  trusted_relationship_id: null,
  trusted_reservation_request_epoch: null,
};

const posts = () => createRide.mock.calls;
const settled = (screen: OpenHome) => screen.reaches((s) => !s.creatingRide);

async function prepared(): Promise<OpenHome> {
  const screen = await bench.open();
  await screen.prepare();
  return screen;
}

async function expectOneRide(screen: OpenHome, route = 'ActiveRide'): Promise<void> {
  await until(() => screen.opened.length > 0);
  expect(bench.rides()).toHaveLength(1);
  expect(screen.opened.map(([name]) => name)).toEqual([route]);
  expect(screen.home.get().createdRideId).toBe(bench.rides()[0]?.id);
  await pause(150);
  expect(await readPassengerRequestRideDraft(bench.passengerId())).toBeNull();
  expect(await files.list(`${files.documentDirectory}passenger-ride-create-intent/`)).toEqual([]);
}

describe('exactly one ride', () => {
  test('from two presses, at the price and with the Bonus that were on screen', async () => {
    const screen = await prepared();
    await screen.reaches((s) => s.pickupAddressLabel);
    const { pricingSnapshot, bonusPreview, pickupAddressLabel } = screen.home.get();
    const identity = routeIdentity(screen.home.get());
    screen.press();
    screen.press();
    backFromRoutePreview(screen.home);
    await expectOneRide(screen);
    expect(posts()).toHaveLength(1);
    expect(posts()[0]?.[0]).toEqual({
      ...plainRequest,
      session_id: identity?.sessionId,
      route_revision: identity?.routeRevision,
      route_hash: identity?.routeHash,
      from_address: pickupAddressLabel,
      price: pricingSnapshot?.options[0]?.passenger_total,
      use_bonus: true,
      requested_bonus_portion: String(pricingSnapshot?.options[0]?.passenger_total),
      bonus_explicit_reconsent: true,
      bonus_composition_revision: 'split-1',
      bonus_valuation_snapshot_hash: bonusPreview?.bonus_valuation_snapshot_hash,
    });
    expect(screen.opened[0]?.[1]).toMatchObject({ initialRide: { id: bench.rides()[0]?.id } });
  });

  test.each([
    ['the reply is lost', { match: POST, dropReply: true }],
    ['the token runs out just before the request', { match: SYNC, expireTokens: true }],
    ['the token runs out under the request', { match: POST, expireTokens: true }],
    ['the token runs out under the reading of the result', { match: RESULT, expireTokens: true }],
  ])('from one press when %s', async (_, mishap) => {
    const screen = await prepared();
    bench.world().switches.add(mishap);
    screen.press();
    await expectOneRide(screen);
  });

  test('is ordered as it was chosen before another request renewed the token', async () => {
    const screen = await prepared();
    const { paymentMethod, bonusSplitSelected, sessionId, authGeneration } = screen.home.get();
    bench.world().operations.run('expire_tokens');
    await api.get('/users/me');
    await screen.reaches((s) => s.authGeneration > authGeneration && requestBlocker(s) === null);
    expect(screen.home.get()).toMatchObject({ paymentMethod, bonusSplitSelected, sessionId });
    screen.press();
    await expectOneRide(screen);
    expect(posts()[0]?.[0]).toMatchObject({ payment_method: 'cash', use_bonus: true });
  });

  test('after a reply with a ride, whose result cannot be read: it is read again, and nothing is sent again', async () => {
    const screen = await prepared();
    bench.world().switches.add({ match: RESULT, refuse: { status: 503 } });
    screen.press();
    await settled(screen);
    expect(screen.home.get()).toMatchObject({ intentState: 'UNKNOWN', recoveryReason: 'RESULT_UNKNOWN' });
    expect([screen.opened, requestHint(screen.home.get())]).toEqual([[], expect.stringMatching(/may be ordered/)]);
    await expectOneRide(screen);
    expect(posts()).toHaveLength(1);
  });

  test.each([
    ['is searched for in another class', { rideClass: 'XL' }],
    ['is paid otherwise', { paymentMethod: 'phone_transfer' }],
    ['waits in the line of an airport', { dispatchType: 'airport_matching' }],
  ] as const)('when its result is read only once it %s', async (_, change) => {
    const screen = await prepared();
    bench.world().switches.add({ match: RESULT, refuse: { status: 503 } });
    screen.press();
    await settled(screen);
    Object.assign(bench.rides()[0] as object, change);
    await expectOneRide(screen);
  });

  test('after a search whose time ran out unread: the sheet is back with the request, and the ride is found', async () => {
    const screen = await prepared();
    bench.world().switches.add({ match: RESULT, times: 3, refuse: { status: 503 } });
    screen.press();
    await settled(screen);
    expect(searchHandoffVisible(screen.home.get())).toBe(true);
    await endSearchWindow(screen.home);
    expect(searchHandoffVisible(screen.home.get())).toBe(false);
    expect(ridePrimaryAction(screen.home.get())).toBe('RETRY_PENDING');
    await expectOneRide(screen);
  });

  test('after a refusal that may pass: the press that follows sends the same key', async () => {
    const screen = await prepared();
    bench.world().switches.add({ match: POST, refuse: { status: 429 } });
    screen.press();
    await settled(screen);
    expect(screen.home.get()).toMatchObject({ intentState: 'UNKNOWN', recoveryReason: 'RESULT_UNKNOWN' });
    expect(screen.opened).toEqual([]);
    screen.press();
    await expectOneRide(screen);
    expect(posts()[1]).toEqual(posts()[0]);
  });

  test('when the app is killed before anything was sent', async () => {
    const killed = await prepared();
    const sync = bench.world().switches.hold({ match: SYNC });
    await pause(150);
    killed.press();
    await sync.arrived;
    killed.close();
    sync.release();
    const screen = bench.reopen();
    await screen.reaches((s) => isPreview(s) && requestBlocker(s) === null);
    expect(posts()).toEqual([]);
    screen.press();
    await expectOneRide(screen);
  });

  test('when the app is killed while the request travels: it is on view from the start, and no other trip is', async () => {
    const killed = await prepared();
    await until(() => readPassengerRequestRideDraft(bench.passengerId()));
    const post = bench.world().switches.hold({ match: POST });
    killed.press();
    await post.arrived;
    killed.close();
    const screen = bench.reopen();
    await screen.reaches((s) => ridePrimaryAction(s) === 'RETRY_PENDING');
    const s = screen.home.get();
    expect(s).toMatchObject({ homeState: 'ROUTE_PREVIEW', confirmedPickup: null, previewRoute: null });
    const held = heldRequest(s);
    expect(held && heldRequestValues(s, held)).toMatchObject({
      destinationText: SCHOOL.address,
      paymentMethod: 'cash',
    });

    post.release();
    await until(() => bench.rides().length > 0);
    screen.press();
    await expectOneRide(screen);
    expect(bench.rides()[0]?.destination.address).toBe(SCHOOL.address);
  });

  test('when the app is killed after the server made it: the next start only reads', async () => {
    const killed = await prepared();
    const result = bench.world().switches.hold({ match: RESULT });
    killed.press();
    await result.arrived;
    killed.close();
    result.release();
    const again = bench.world().switches.hold({ match: RESULT });
    const screen = bench.reopen();
    await again.arrived;
    expect(sheetValues(screen.home.get())).toMatchObject({
      requestHint: 'Your last request has to be checked first',
      rideCreateFailure: null,
    });
    again.release();
    await expectOneRide(screen);
    expect(posts()).toHaveLength(1);
    expect(killed.opened).toEqual([]);
  });

  test('when a request that was never answered is found on the return to the app', async () => {
    const screen = await prepared();
    bench.world().switches.add({ match: POST, dropReply: true });
    bench.world().switches.add({ match: RESULT, refuse: { status: 502 } });
    screen.press();
    await settled(screen);
    phone.background();
    phone.foreground();
    await expectOneRide(screen);
    expect(posts()).toHaveLength(1);
  });
});

describe('a request that never reached the server', () => {
  const intentFolder = `${files.documentDirectory}passenger-ride-create-intent/`;
  /** A later clock would make the phone's fix stale as well. */
  function afterTenMinutes(): void {
    const info = files.info.bind(files);
    jest.spyOn(files, 'info').mockImplementation(async (path) => {
      const found = await info(path);
      return { ...found, modifiedAtMs: found.modifiedAtMs - 600_001 };
    });
  }

  async function lost(): Promise<OpenHome> {
    const screen = await prepared();
    // An earlier draft knows nothing of the payment yet.
    await until(async () => (await readPassengerRequestRideDraft(bench.passengerId()))?.includes('"cash"'));
    bench.world().switches.add({ match: POST, refuse: { status: 503 } });
    screen.press();
    await settled(screen);
    expect(screen.home.get()).toMatchObject({ intentState: 'UNKNOWN', recoveryReason: 'RESULT_UNKNOWN' });
    return screen;
  }

  test('can be sent again, but not cancelled, while it might still arrive', async () => {
    const screen = await lost();
    // The line under the button says what is known of it: nothing beside it may say that it failed.
    expect(sheetValues(screen.home.get())).toMatchObject({
      requestHint: "Your request hasn't arrived. Send it again",
      rideCreateFailure: null,
    });
    await cancelRequest(screen.home);
    expect(screen.notices).toEqual(['It may still arrive. You can cancel in a few minutes.']);
    expect(screen.home.get().persistedIntent).not.toBeNull();
    const move = jest.spyOn(files, 'move').mockRejectedValue(new Error('disk full'));
    screen.press();
    await settled(screen);
    expect([screen.notices.at(-1), posts()]).toEqual(['Unable to request ride', [posts()[0]]]);
    move.mockRestore();
    screen.press();
    await expectOneRide(screen);
    expect(posts()[1]).toEqual(posts()[0]);
  });

  test('is told of as such once the server has said so, until it is sent again', async () => {
    const screen = await prepared();
    const { switches } = bench.world();
    const hint = () => requestHint(screen.home.get());
    switches.add({ match: POST, refuse: { status: 503 } });
    switches.add({ match: RESULT, refuse: { status: 503 } });
    screen.press();
    await settled(screen);
    expect(hint()).toMatch(/may be ordered/);
    await until(() => /hasn't arrived/.test(hint()));

    const body = { result: 'UNKNOWN', reason: 'RIDE_CREATE_REQUEST_NOT_OBSERVED', retry_same_key_only: true };
    const earlier = switches.hold({ match: RESULT, refuse: { status: 200, body } });
    await earlier.arrived;
    switches.add({ match: POST, dropReply: true });
    switches.add({ match: RESULT, refuse: { status: 503 } });
    screen.press();
    await settled(screen);
    expect(hint()).toMatch(/may be ordered/);
    earlier.release();
    await pause(200);
    expect(hint()).toMatch(/may be ordered/);
    await expectOneRide(screen);
  });

  test('leaves the screen free once it is refused, though an earlier question about it is answered later', async () => {
    const screen = await lost();
    const question = bench.world().switches.hold({ match: RESULT });
    await question.arrived;
    bench.world().operations.run('rides', { closed: { ECONOMY: 'no_supply' } });
    screen.press();
    await screen.reaches((s) => s.intentState === 'NONE');
    bench.world().switches.add({ match: RESULT, refuse: { status: 503 } });
    question.release();
    await pause(200);
    expect(ridePrimaryAction(screen.home.get())).toBe('SUBMIT_NEW');
  });

  test('gives the screen back afterwards, with its trip to be ordered anew', async () => {
    (await lost()).close();
    afterTenMinutes();
    const screen = bench.reopen();
    await screen.reaches((s) => isPreview(s) && requestBlocker(s) === null && s.confirmedPickup);
    expect(screen.notices).toContain('Unable to request ride');
    expect(await files.list(intentFolder)).toEqual([]);
    screen.press();
    await expectOneRide(screen);
    expect(new Set(posts().map(([, key]) => key)).size).toBe(2);
  });

  test('is cancelled with its trip, also when it was found after a restart', async () => {
    (await lost()).close();
    const screen = bench.reopen();
    await screen.reaches((s) => ridePrimaryAction(s) === 'RETRY_PENDING');
    afterTenMinutes();
    await cancelRequest(screen.home);
    await pause(200);
    expect(screen.home.get()).toMatchObject({ intentState: 'NONE', stage: 'pickup', homeState: 'ADJUST_LOCATION' });
    expect(await readPassengerRequestRideDraft(bench.passengerId())).toBeNull();
  });

  test('is held for as long again after it was sent once more', async () => {
    const screen = await lost();
    const [name = ''] = await files.list(intentFolder);
    const sentAtMs = async () => (await files.info(intentFolder + name)).modifiedAtMs;
    const firstMs = await sentAtMs();
    bench.world().switches.add({ match: POST, refuse: { status: 503 } });
    screen.press();
    await until(() => posts().length === 2);
    expect(await sentAtMs()).toBeGreaterThan(firstMs);
    await settled(screen);
  });
});

test('a request that is sent again shows who pays for it, whatever was chosen since', async () => {
  const { home, press, reaches } = await prepared();
  bench.world().switches.add({ match: POST, refuse: { status: 429 } });
  press();
  await reaches((s) => !s.creatingRide);
  expect(heldRequest(home.get())).toBeNull();
  const { pilot } = home.get();
  home.set({ pilot: pilot && { ...pilot, selected: 'programme' } });
  expect(heldRequest(home.get())).not.toBeNull();
  home.set({ pilot, bonusSplitSelected: false });
  const held = heldRequest(home.get());
  expect(held && heldRequestValues(home.get(), held).bonusSplitSelected).toBe(true);

  const members = [{ id: 7, program_name: 'Mills' }];
  const paid = held && { ...held, request_payload: { pilot_confirmation: { membership_id: 7 } } };
  expect(pilotOf(paid, pilot && { ...pilot, members })).toMatchObject({ selected: 7 });
  expect(pilotOf(held, pilot && { ...pilot, members, selected: 7 })).toMatchObject({ selected: null });
  // Nobody is told that they pay themselves because the programme's name is gone.
  expect(pilotOf(paid, pilot)).toBeNull();
});

describe('no ride', () => {
  test('reserved at a price that came only with the press', async () => {
    const screen = await prepared();
    selectReservationMode(screen.home, 'reservation');
    await screen.reaches((s) => requestBlocker(s) === null);
    const sessions = preRideSessions(bench.world());
    const create = sessions.create.bind(sessions);
    jest.spyOn(sessions, 'create').mockImplementation((...trip) => {
      const session = create(...trip);
      session.route = { ...session.route, distanceM: session.route.distanceM * 3 };
      return session;
    });
    screen.press();
    await settled(screen);
    expect(screen.notices.at(-1)).toBe('Ride quote needs refresh');
    expect(posts()).toEqual([]);

    await screen.reaches((s) => requestBlocker(s) === null);
    const shown = screen.home.get().pricingSnapshot?.options[0]?.passenger_total;
    screen.press();
    await expectOneRide(screen, 'MyReservationsScreen');
    expect(posts()[0]?.[0]).toMatchObject({ price: shown });
  });

  test('reserved for a time that has passed in front of the passenger; the next press takes the new one', async () => {
    const screen = await prepared();
    selectReservationMode(screen.home, 'reservation');
    await screen.reaches((s) => requestBlocker(s) === null);
    const { reservationScheduledAt: first } = screen.home.get();
    jest.spyOn(clock, 'now').mockImplementation(() => Date.parse(first));
    screen.press();
    expect(screen.home.get().creatingRide).toBe(false);
    expect(Date.parse(screen.home.get().reservationScheduledAt)).toBeGreaterThan(Date.parse(first));
    expect(screen.notices).toEqual([expect.stringMatching(/^Reservation time: /)]);
    expect(posts()).toEqual([]);
  });

  test('at a price that changed after it was shown; the new one is shown first', async () => {
    const screen = await prepared();
    const { sessionId, pricingSnapshot } = screen.home.get();
    const session = preRideSessions(bench.world()).of({ id: bench.passengerId() } as never, sessionId);
    session.route = { ...session.route, distanceM: session.route.distanceM * 3 };
    screen.press();
    await settled(screen);
    expect(screen.notices).toEqual(['Ride quote needs refresh']);
    await screen.reaches(quoteReady);
    expect(screen.home.get().pricingSnapshot).not.toBe(pricingSnapshot);
    expect(posts()).toEqual([]);
  });

  test('while the request cannot be written to the phone', async () => {
    const screen = await prepared();
    const move = jest.spyOn(files, 'move').mockRejectedValue(new Error('disk full'));
    screen.press();
    await settled(screen);
    expect(screen.home.get()).toMatchObject({ intentState: 'UNKNOWN', recoveryReason: 'STORAGE_UNAVAILABLE' });
    expect(sheetValues(screen.home.get())).toMatchObject({ rideCreateFailure: 'Unable to request ride' });
    expect(posts()).toEqual([]);
    move.mockRestore();
    await retryRideCreateRecovery(screen.home);
    screen.press();
    await expectOneRide(screen);
  });

  test('on a full phone, which says what to do until there is room', async () => {
    const screen = await prepared();
    const { disk } = await fillDisk();
    screen.press();
    await settled(screen);
    const failure = "Unable to request ride\nThe phone is almost full. Delete what you don't need, such as old videos.";
    expect(screen.notices).toEqual([failure]);
    expect(sheetValues(screen.home.get())).toMatchObject({
      rideCreateFailure: failure,
      requestHint: 'The phone is almost full',
    });
    expect(posts()).toEqual([]);

    screen.cover();
    disk.isFull = false;
    screen.uncover();
    await screen.reaches((s) => requestBlocker(s) === null);
    expect(sheetValues(screen.home.get())).toMatchObject({ rideCreateFailure: null });
    screen.press();
    await expectOneRide(screen);
  });

  test('on a full phone, and who leaves the app to make room finds the trip again', async () => {
    const screen = await bench.open();
    const { disk } = await fillDisk();
    await screen.prepare();
    screen.press();
    await settled(screen);
    await retryRideCreateRecovery(screen.home);
    phone.background();
    await pause(50);
    disk.isFull = false;
    phone.foreground();
    // The gate takes the screen away.
    screen.close();
    const again = bench.reopen();
    await again.reaches((s) => isPreview(s) && requestBlocker(s) === null);
    again.press();
    await expectOneRide(again);
  });

  test.each([
    ['back', leaveRoutePreview, true],
    ['"Cancel"', cancelRequest, false],
  ])('on a full phone, which %s leaves at once', async (_, leave, keepsPickup) => {
    const screen = await prepared();
    await fillDisk();
    screen.press();
    await settled(screen);
    await leave(screen.home);
    const s = screen.home.get();
    expect([isPreview(s), s.confirmedPickup !== null, screen.notices.length]).toEqual([false, keepsPickup, 1]);
  });

  test('on a Bonus split that is no longer the one on screen', async () => {
    const screen = await prepared();
    bench.world().operations.run('bonus', { phone: maya, amount: -499.5 });
    screen.press();
    await settled(screen);
    expect(screen.notices).toEqual([expect.stringContaining('Your Bonus conditions changed')]);
    expect(posts()).toEqual([]);
  });

  test.each([
    ['insufficient_balance', 'Insufficient balance', true],
    ['a_code_of_tomorrow', 'Unable to request ride', true],
    ['pickup_outside_allowed_radius', 'Pickup location is unavailable. Try again.', false],
  ])('after the refusal "%s", which frees the screen', async (code, notice, staysInPreview) => {
    const screen = await prepared();
    bench.world().switches.add({ match: POST, refuse: { status: 422, body: { detail: { code } } } });
    screen.press();
    await settled(screen);
    expect(screen.notices[0]?.split('\n')[0]).toBe(notice);
    const s = screen.home.get();
    expect([ridePrimaryAction(s), isPreview(s), s.confirmedPickup !== null]).toEqual([
      'SUBMIT_NEW',
      staysInPreview,
      staysInPreview,
    ]);
  });
});

test('a reservation with a trusted driver names that driver, on a quote made at the press', async () => {
  const trustedReservation = {
    reservationSource: 'trusted_driver',
    requestedDriverId: 'd1',
    trustedRelationshipId: 'r1',
    requestEpoch: 3,
  } as const;
  const screen = await bench.open({ params: { startReservation: true, trustedReservation } });
  await screen.prepare();
  continueWithoutBonus(screen.home);
  await screen.reaches((s) => s.pickupAddressLabel && requestBlocker(s) === null);
  const seen = screen.home.get();
  screen.press();
  await until(() => posts().length > 0);
  const fresh = routeIdentity(screen.home.get());
  expect(fresh?.sessionId).not.toBe(seen.sessionId);
  expect(posts()[0]?.[0]).toEqual({
    ...plainRequest,
    session_id: fresh?.sessionId,
    route_revision: fresh?.routeRevision,
    route_hash: fresh?.routeHash,
    from_address: seen.pickupAddressLabel,
    price: seen.pricingSnapshot?.options[0]?.passenger_total,
    dispatch_type: 'reservation',
    scheduled_at: seen.reservationScheduledAt,
    reservation_source: 'trusted_driver',
    requested_driver_id: 'd1',
    trusted_relationship_id: 'r1',
    trusted_reservation_request_epoch: 3,
  });
  await screen.reaches((s) => s.createdRideId || !s.creatingRide);
});

test('a ride that went on in another class and ended is not handed on, and its draft is gone', async () => {
  const killed = await prepared();
  await until(() => readPassengerRequestRideDraft(bench.passengerId()));
  const result = bench.world().switches.hold({ match: RESULT });
  killed.press();
  await result.arrived;
  killed.close();
  result.release();
  Object.assign(bench.rides()[0] as object, { rideClass: 'XL' });
  await ridesAPI.cancelRide(bench.rides()[0]?.id ?? '', uuidv4());
  const screen = bench.reopen();
  await screen.reaches((s) => s.draftRestoreFinished || s.createdRideId);
  expect(screen.opened).toEqual([]);
  expect(screen.home.get()).toMatchObject({ intentState: 'NONE', confirmedPickup: null });
});

test('a ride that ended before its result was read is told of to whoever has just pressed the button', async () => {
  const screen = await prepared();
  const result = bench.world().switches.hold({ match: RESULT });
  screen.press();
  await result.arrived;
  await ridesAPI.cancelRide(bench.rides()[0]?.id ?? '', uuidv4());
  result.release();
  await settled(screen);
  expect(screen.notices).toEqual(['Ride cancelled']);
  expect(screen.opened).toEqual([]);
});

test('a class that closed is refused for good, and the next request has a new key', async () => {
  const screen = await prepared();
  await until(() => selectRideType(screen.home, 'XL'));
  await screen.reaches((s) => requestBlocker(s) === null);
  bench.world().operations.run('rides', { closed: { XL: 'no_supply' } });
  screen.press();
  await settled(screen);
  await screen.reaches((s) => requestBlocker(s) === 'class_unavailable');
  selectRideType(screen.home, 'ECONOMY');
  await screen.reaches((s) => requestBlocker(s) === null);
  screen.press();
  await expectOneRide(screen);
  expect(new Set(posts().map(([, key]) => key)).size).toBe(2);
});

test('a choice of payment outlives a list that could not be read at a return, with the decision on Bonus', async () => {
  const screen = await prepared();
  async function returnToNoList(): Promise<void> {
    screen.cover();
    const match = 'POST /api/passenger/payment-methods/catalog';
    bench.world().switches.add({ match, times: 2, refuse: { status: 503 } });
    screen.uncover();
    await screen.reaches((s) => s.paymentMethodCatalogError);
  }
  continueWithoutBonus(screen.home);
  await returnToNoList();
  await screen.reaches((s) => requestBlocker(s) === null);
  expect(screen.home.get()).toMatchObject({ paymentMethod: 'cash', bonusSplitSelected: false });

  // It was made for this trip alone.
  await returnToNoList();
  await cancelRequest(screen.home);
  await screen.reaches((s) => s.paymentMethodCatalog);
  expect(screen.home.get().paymentMethod).toBeNull();
});

test('a refused list of payment methods is not asked for again until the passenger asks', async () => {
  const match = 'POST /api/passenger/payment-methods/catalog';
  bench.world().switches.add({ match, times: 99, refuse: { status: 403 } });
  await bench.open();
  const asked = () => bench.world().requests.filter(({ path }) => path.endsWith('/payment-methods/catalog')).length;
  await until(() => asked() === 1);
  await pause(2500);
  expect(asked()).toBe(1);
});

test('a damaged request file blocks the button until the passenger asks for the check', async () => {
  (await bench.open()).close();
  const folder = `${files.documentDirectory}passenger-ride-create-intent/`;
  await files.makeDirectory(folder);
  await files.writeText(`${folder}${bench.passengerId()}--torn.json`, '{"sch');
  const screen = bench.reopen();
  await screen.reaches((s) => s.recoveryReason === 'INVALID_INTENT');
  await retryRideCreateRecovery(screen.home);
  expect(ridePrimaryAction(screen.home.get())).toBe('SUBMIT_NEW');
});

test('a ride that is already running takes the screen over', async () => {
  bench.world().operations.run('add_ride', { phone: maya });
  const screen = await bench.open();
  await until(() => screen.opened.length > 0);
  expect(screen.opened).toEqual([['ActiveRide', { rideId: bench.rides()[0]?.id }]]);
});

test('a ride that is already running is found without the summary too', async () => {
  bench.world().operations.run('add_ride', { phone: maya });
  bench.world().switches.add({ match: 'GET /api/passengers/me/summary', times: 99, refuse: { status: 503 } });
  const screen = await bench.open();
  await until(() => screen.opened.length > 0);
  expect(screen.opened).toEqual([['ActiveRide', { rideId: bench.rides()[0]?.id }]]);
});

test('without the summary nothing can be ordered, but the preview can be left', async () => {
  bench.world().switches.add({ match: 'GET /api/passengers/me/summary', times: 99, refuse: { status: 503 } });
  const { home, reaches, press } = await bench.open();
  await reaches((s) => s.provedLocation);
  press();
  chooseDestination(home, SCHOOL);
  press();
  await reaches(isPreview);
  expect(requestBlocker(home.get())).toBe('starting');
  await leaveRoutePreview(home);
  expect(isPreview(home.get())).toBe(false);
});

test('under the screen of a ride, the home screen leaves that ride alone until it is on top again', async () => {
  const screen = await bench.open();
  await screen.reaches((s) => s.intentState === 'NONE');
  await until(() => !screen.home.work.activeRideCheckRunning);
  screen.cover('ride');
  bench.world().operations.run('add_ride', { phone: maya });
  raise(screen.home, 'returnCount');
  await pause(300);
  expect(screen.opened).toEqual([]);
  screen.uncover();
  await until(() => screen.opened.length > 0);
});

test('the trusted driver is offered the ride first', async () => {
  const screen = await prepared();
  await screen.reaches((s) => s.trustedDriverEligibility === 'eligible');
  pressTrustedDriver(screen.home);
  await screen.reaches((s) => requestBlocker(s) === null);
  screen.press();
  await expectOneRide(screen, 'TrustedDriverFlowScreen');

  // A second phone, or the way back.
  const again = bench.reopen();
  await expectOneRide(again, 'TrustedDriverFlowScreen');
});

test.each([
  ['is admitted again for its new session', 0, 1],
  ['stops when the programme would now pay otherwise', -499, 0],
])('a reservation paid by a programme %s', async (_, bonusChange, rideCount) => {
  const { id } = bench.world().operations.run('pilot', { phone: maya }) as { id: string };
  const screen = await bench.open();
  await screen.preview();
  const { home } = screen;
  selectPaymentMethod(home, 'cash');
  selectReservationMode(home, 'reservation');
  const identity = routeIdentity(home.get()) as CorePreRideRouteIdentity;
  const preview = await pilotAPI.previewAdmission(pilotAdmissionRequest(id, identity, 'ECONOMY', 'cash'));
  home.set({ pilot: { ...(home.get().pilot as PilotOrderState), selected: id, preview } });
  bench.world().operations.run('bonus', { phone: maya, amount: bonusChange });
  screen.press();
  await screen.reaches((s) => s.createdRideId || !s.creatingRide);
  expect(bench.rides().map(({ scheduledAt }) => scheduledAt)).toEqual(
    Array(rideCount).fill(home.get().reservationScheduledAt),
  );
});
