/*
 * Runs the start shell and the owners beside it against a real local service, with the navigation
 * container replaced by the variable `shown`. Tests write `shown` to say which screen is open, and
 * a reset by the app writes it back, so both sides read one state. The service and its rides last
 * for the whole run, while phone, switches and session are renewed before each test. Faults come
 * from the service's switches, a moved clock or the phone's network.
 */
import { StackActions } from '@react-navigation/native';
import { render, waitFor } from '@testing-library/react-native';
import { createElement } from 'react';
import { people } from '../../../local_service/accounts/people';
import { sessions } from '../../../local_service/accounts/sessions';
import type { LocalService } from '../../../local_service/server';
import { getAccessToken } from '../../core_api/core_client';
import * as edition from '../../core_api/edition_profile';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { trustedDriverAPI } from '../../core_api/endpoints/trusted_driver_api';
import { usersAPI } from '../../core_api/endpoints/users_api';
import { getPassengerMobileDeviceBinding } from '../../core_api/session/device_binding';
import { loginExistingMobileAccount, logout } from '../../core_api/session/mobile_session';
import * as lookup from '../../navigation/active_ride_lookup';
import type { PassengerNavigationState } from '../../navigation/navigation_state';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { persistPassengerNavigationState, restorePassengerNavigationState } from '../../navigation/saved_navigation';
import { appIdentity } from '../../platform/app_identity';
import { clock } from '../../platform/clock';
import { files } from '../../platform/files';
import { push } from '../../platform/push';
import { phone, resetPhone } from '../../test_kit/phone';
import { startTestService } from '../../test_kit/service';
import { sleep } from '../../toolkit/back_off';
import { ActiveRidePriorityGuard } from '../owners/active_ride_priority_guard';
import { PassengerPushRuntimeOwner, startPassengerPushRuntime } from '../owners/push_runtime';
import { PassengerReservationRealtimeListener } from '../owners/reservation_listener';
import { Shell } from './shell';

const maya = '+12695550100';
const noah = '+12695550101';
const stack = (name: string, params = {}): PassengerNavigationState => ({ index: 0, routes: [{ name, params }] });

/** Stands for the navigation container. */
let shown: PassengerNavigationState;
/**
 * Records the call and also makes it real for `getRootState`, so a later check sees the screen
 * that the reset opened.
 */
const reset = jest.fn((state: unknown) => {
  shown = state as PassengerNavigationState;
});
jest.spyOn(passengerNavigationRef, 'isReady').mockReturnValue(true);
jest.spyOn(passengerNavigationRef, 'getRootState').mockImplementation(() => shown as never);
jest.spyOn(passengerNavigationRef, 'reset').mockImplementation(reset);

let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
  // Without this a ride could change its status in the middle of a test.
  service.world.operations.run('rides', { automatic: false });
});
afterAll(() => service.close());

const signIn = async (phone: string) =>
  loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), phone, 'rivers');

// Maya is signed in last: a refusal left in the switches by the test before could otherwise turn
// her sign-in down.
beforeEach(async () => {
  await logout();
  await resetPhone();
  service.world.switches.clear();
  reset.mockClear();
  await signIn(maya);
});

/**
 * Holds the stop functions of the shells a test has started. `splice(0)` empties the list while
 * handing it over, so a shell isn't stopped again after the next test.
 */
const ends: (() => void)[] = [];
afterEach(() => {
  for (const end of ends.splice(0)) end();
});

/**
 * Resolves once the shell's state says `finished`. What the shell does after that, such as the
 * benefits check, may still be under way, so tests wait for it themselves.
 */
async function start(): Promise<Shell> {
  const shell = new Shell(async () => undefined);
  ends.push(shell.run());
  await new Promise<void>((finished) => shell.start.subscribe((state) => state.finished && finished()));
  return shell;
}

/**
 * Starts with a kept stack while the service answers 503, and checks that the `Login` shown for
 * want of a session hasn't deleted that stack.
 */
async function startWithoutServer(): Promise<Shell> {
  await persistPassengerNavigationState(stack('WalletScreen'));
  // One hour ahead is well inside the six hours that a kept stack lasts, so its age isn't what
  // keeps it from opening.
  const now = jest.spyOn(clock, 'now').mockReturnValue(Date.now() + 3_600_000);
  service.world.switches.add({ match: '/api/*', times: 100, refuse: { status: 503 } });
  const shell = await start();
  now.mockRestore();
  expect(shell.start.getState().initialState).toBeNull();
  shell.handleNavigation(stack('Login'));
  expect(await restorePassengerNavigationState()).toEqual(stack('WalletScreen'));
  return shell;
}

test('a start that cannot reach the server leaves the kept stack until another screen is opened', async () => {
  const shell = await startWithoutServer();
  // Opening `Home` ends the exception: the `Login` that follows is an ordinary one and takes the
  // kept stack with it.
  shell.handleNavigation(stack('Home'));
  shell.handleNavigation(stack('Login'));
  expect(await restorePassengerNavigationState()).toBeNull();
});

test('the stack that such a start has left does not wait for the next person', async () => {
  await startWithoutServer();
  service.world.switches.clear();
  // Noah signs in where Maya's stack was kept. It has to be gone by the time his sign-in is done,
  // or he would open her screens.
  await signIn(noah);
  expect(await restorePassengerNavigationState()).toBeNull();
});

test('a session that the server has ended opens no kept stack', async () => {
  await persistPassengerNavigationState(stack('WalletScreen'));
  // The session is ended by a direct request, so the phone still holds its token and learns of the
  // end during the start.
  const headers = { Authorization: `Bearer ${getAccessToken()}` };
  await fetch(`${service.url}/api/auth/mobile/session`, { method: 'DELETE', headers });
  expect((await start()).start.getState().initialState).toBeNull();
});

test('a lost session leads to the sign-in, which is left alone when it is already there by itself', async () => {
  await start();
  // Ends the session behind the app's back, then makes a call that gets refused, which is how the
  // app finds out. The token must be gone before the test looks, and the short sleep leaves time
  // for a reset that shouldn't come.
  const endSession = async () => {
    const headers = { Authorization: `Bearer ${getAccessToken()}` };
    await fetch(`${service.url}/api/auth/mobile/session`, { method: 'DELETE', headers });
    await usersAPI.updateMe({ language: 'en' }).catch(() => undefined);
    await waitFor(() => expect(getAccessToken()).toBeNull());
    await sleep(20);
  };
  // `Login` is already the one route there, so a reset would just throw away what has been typed
  // into it.
  shown = stack('Login');
  await endSession();
  expect(reset).not.toHaveBeenCalled();

  await signIn(maya);
  // `Login` is on top again, but the wallet lies beneath it and could be reached by going back, so
  // this time the stack is reset.
  shown = { index: 1, routes: [{ name: 'WalletScreen' }, { name: 'Login' }] };
  await endSession();
  expect(reset.mock.calls).toEqual([[{ index: 0, routes: [{ name: 'Login' }] }]]);
});

test('the marketplace opens at the sign-in, and neither reads nor deletes a kept stack', async () => {
  await persistPassengerNavigationState(stack('WalletScreen'));
  // The edition is swapped for the start and the navigation alone, and put back before the kept
  // stack is read again.
  const isBuyer = jest.spyOn(edition, 'isKelvoBuyer').mockReturnValue(true);
  const shell = await start();
  shell.handleNavigation(stack('Login'));
  isBuyer.mockRestore();
  expect(shell.start.getState().initialState).toBeNull();
  expect(await restorePassengerNavigationState()).toEqual(stack('WalletScreen'));
});

test('what verification opens is told at the start, or after the ride that was running then', async () => {
  // Noah takes Maya's place because there are benefits locked for him; the first wait below proves
  // it.
  await logout();
  await signIn(noah);
  const isTold = ({ benefits }: Shell) => benefits.popup.getState().visible;
  const atHome = await start();
  await waitFor(() => expect(isTold(atHome)).toBe(true));
  // A ride coming to the front closes a popup that is already open.
  atHome.handleNavigation(stack('ActiveRide', { rideId: '7' }));
  expect(isTold(atHome)).toBe(false);

  // This start opens on a ride, so the check is put off until the ride is left instead of being
  // asked at launch.
  await persistPassengerNavigationState(stack('ActiveRide', { rideId: '7' }));
  const inRide = await start();
  const thread = { name: 'PassengerInboxThreadScreen', params: { threadId: 't' } };
  const ride = { name: 'ActiveRide', params: { rideId: '7' } };
  // The thread is on top but the ride still lies under it, and that is enough to keep the popup
  // waiting.
  inRide.handleNavigation({ index: 1, routes: [ride, thread] });
  // Rating the ride counts as part of it, so the popup stays away here too.
  inRide.handleNavigation(stack('PassengerRatingScreen', { rideId: '7' }));
  await sleep(100);
  expect(isTold(inRide)).toBe(false);
  // The first stack without a ride in it. The check that was put off now runs and opens the popup.
  inRide.handleNavigation(stack('RequestRide'));
  await waitFor(() => expect(isTold(inRide)).toBe(true));
  // A dismissal is final for this start: the reason has been asked and nothing waits for a ride
  // any more, so moving on to `Menu` opens nothing.
  inRide.benefits.dismissVerificationBenefits();
  inRide.handleNavigation(stack('Menu'));
  await sleep(100);
  expect(isTold(inRide)).toBe(false);
});

test('what verification opens is not told over what somebody has begun meanwhile', async () => {
  await logout();
  await signIn(noah);
  // Holds the summary's answer back, so the test decides how long the check seems to have taken.
  const summary = service.world.switches.hold({ match: 'GET /api/passengers/me/summary' });
  const { benefits } = await start();
  // The check reads the clock before it asks. Moving the clock before the request has arrived
  // could shift both readings and hide the delay.
  await summary.arrived;
  // The real function is taken out first, or the mock would call itself.
  const { monotonic } = clock;
  // The popup may open within 3000 ms of asking; 3100 added to the time really spent is past that.
  const late = jest.spyOn(clock, 'monotonic').mockImplementation(() => monotonic() + 3100);
  summary.release();
  // A second read and a short sleep give the held answer time to be judged while the clock is
  // still ahead.
  await ridesAPI.getPassengerProfileSummary();
  await sleep(20);
  late.mockRestore();
  expect(benefits.popup.getState().visible).toBe(false);
});

test("the phone's pushes go to whoever signs in next", async () => {
  const tokensOf = (phone: string) =>
    sessions(service.world).pushTokensOf(people(service.world).withPhone(phone)?.id ?? '');
  appIdentity.extra().pushProjectId = 'local';
  // Started once and left running over the sign-out and the next sign-in, so the runtime has to
  // follow the session by itself.
  const stop = startPassengerPushRuntime(() => {});
  await waitFor(() => expect(tokensOf(maya)).toHaveLength(1));
  await logout();
  await signIn(noah);
  await waitFor(() => expect(tokensOf(noah)).toHaveLength(1));
  stop();
  // The token has moved, not been copied: pushes for Maya must no longer reach a phone that Noah
  // uses.
  expect(tokensOf(maya)).toEqual([]);
});

test('after a sign-out that the server has not heard of, the phone gives its push token up, and the next person gets a new one', async () => {
  appIdentity.extra().pushProjectId = 'local';
  const tokensOfNoah = () => sessions(service.world).pushTokensOf(people(service.world).withPhone(noah)?.id ?? '');
  // The token that Maya's pushes go to. `isKept` compares with it later to tell whether the phone
  // still has the same one.
  const held = phone.push.token();
  const { deleteDeviceToken } = push;
  const deletion = jest.spyOn(push, 'deleteDeviceToken');
  const isKept = () => phone.push.keptToken() === held;

  // Off before the sign-out, so the service can't hear of it and still counts the token as hers.
  phone.network.off();
  await logout();
  await start();
  // The first attempt really runs, but without a network it fails, and the phone keeps the token
  // for a later one.
  await waitFor(() => expect(deletion).toHaveBeenCalled(), { timeout: 3000 });
  expect(isKept()).toBe(true);

  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  // The second attempt waits for `release`, then does the real deletion. That opens a gap in which
  // the next person can sign in.
  deletion.mockImplementationOnce(() => released.then(deleteDeviceToken));
  const stop = startPassengerPushRuntime(() => {});
  phone.network.on();
  await waitFor(() => expect(deletion).toHaveBeenCalledTimes(2), { timeout: 3000 });
  await signIn(noah);
  await sleep(50);
  // While the old token is on its way out, Noah must not be registered with it: his pushes would
  // end together with it.
  expect(tokensOfNoah()).toEqual([]);
  release();
  await waitFor(() => expect(tokensOfNoah()).toEqual([phone.push.keptToken()]));
  expect(isKept()).toBe(false);

  // Waits long enough for one more attempt to show itself; after a deletion that worked there must
  // be none.
  await sleep(1200);
  expect(deletion).toHaveBeenCalledTimes(2);
  stop();
  deletion.mockRestore();
});

test('a tapped message opens above the open thread, also when its read renews the token, and asks for nothing signed out', async () => {
  const { id } = service.world.operations.run('notice', { phone: maya, notice: 'documents' }) as { id: string };
  const data = { type: 'pilot_admin_message', thread_id: id, target_role: 'passenger' };
  // Mocked to return nothing, as no container is there to take the action.
  const dispatch = jest.spyOn(passengerNavigationRef, 'dispatch').mockReturnValue();
  // Another thread is open already. The expected push puts a second one above it, where navigating
  // by name could reuse the open one.
  shown = stack('PassengerInboxThreadScreen', { threadId: 'another' });
  const owner = render(createElement(PassengerPushRuntimeOwner, { enabled: true }));
  // The tap's first read meets an expired token, so the message opens only if the renewal and the
  // repeated read both work.
  service.world.operations.run('expire_tokens');
  phone.push.tap({ data });
  await waitFor(() =>
    expect(dispatch).toHaveBeenCalledWith(StackActions.push(shown.routes[0]?.name ?? '', { threadId: id })),
  );

  await logout();
  // Emptied after the sign-out, whose own requests would otherwise be counted against the tap.
  service.world.requests.length = 0;
  phone.push.tap({ data });
  await sleep(50);
  expect(service.world.requests).toEqual([]);
  owner.unmount();
});

test('of the stacks that are kept at once, the last one stays', async () => {
  const { writeText } = files;
  // The first write takes 50 ms longer than the others. If the writes weren't kept in order,
  // `Home` would land last and overwrite `WalletScreen`.
  jest.spyOn(files, 'writeText').mockImplementationOnce((...write) => sleep(50).then(() => writeText(...write)));
  const names = ['Home', 'Menu', 'Settings', 'WalletScreen'];
  await Promise.all(names.map((name) => persistPassengerNavigationState(stack(name))));
  expect(await restorePassengerNavigationState()).toEqual(stack('WalletScreen'));
});

test('a stack that was kept more than six hours ago is not opened', async () => {
  // Six hours are 21,600,000 ms, so this stack is 100 seconds too old. The clock is put back
  // before the start, which then sees the full age.
  const now = jest.spyOn(clock, 'now').mockReturnValue(Date.now() - 21_700_000);
  await persistPassengerNavigationState(stack('WalletScreen'));
  now.mockRestore();
  expect((await start()).start.getState().initialState).toBeNull();
});

test('the guard brings a running ride to the front once, and only to the passenger whose ride it is', async () => {
  const guard = new ActiveRidePriorityGuard();
  const ride = service.world.operations.run('add_ride', { phone: maya }) as { id: string };
  shown = stack('Menu');
  // Two checks at once and a third after them must give a single reset. By the third, `shown`
  // already holds the ride.
  await Promise.all([guard.check(), guard.check()]);
  await guard.check();
  expect(reset.mock.calls).toEqual([[{ index: 0, routes: [{ name: 'ActiveRide', params: { rideId: ride.id } }] }]]);

  // The ride's chat or call opens while the server is asked.
  shown = stack('Menu');
  const checking = guard.check();
  // The check began over `Menu`, but the chat belongs to the same ride, so the answer must not
  // pull the passenger out of it.
  shown = stack('ActiveRideChatScreen', { rideId: ride.id });
  await checking;
  expect(reset).toHaveBeenCalledTimes(1);

  shown = stack('Menu');
  // Answers with Maya's ride as running, but not until the test lets it go.
  const read = service.world.switches.hold({
    match: 'GET /api/rides/passenger/*/active',
    refuse: { status: 200, body: { ride: { id: ride.id, status: 'accepted' } } },
  });
  const overtaken = guard.check();
  await read.arrived;
  // Noah signs in between the question and its answer. The ride that then arrives is Maya's and
  // must not open for him, and his own check finds none.
  await signIn(noah);
  read.release();
  await overtaken;
  await guard.check();
  expect(reset).toHaveBeenCalledTimes(1);

  // The same guard still works for the new person: once Noah has a ride of his own, that one is
  // brought to the front.
  const next = service.world.operations.run('add_ride', { phone: noah }) as { id: string };
  await guard.check();
  expect(shown).toEqual(stack('ActiveRide', { rideId: next.id }));
});

describe('with a running ride', () => {
  let rideId = '';
  // Added once for the block. The outer renewal before each test clears the phone and the
  // switches, not the rides.
  beforeAll(() => {
    rideId = (service.world.operations.run('add_ride', { phone: noah }) as { id: string }).id;
  });
  // Runs after the outer `beforeEach`, which has signed Maya in, so the tests here belong to Noah.
  beforeEach(() => signIn(noah));

  test('the start opens the trusted driver’s offer while that is pending', async () => {
    const offer = { state: 'pre_ride_ready' };
    // Just the first lookup is answered with an open offer; later ones reach the service again.
    jest.spyOn(trustedDriverAPI, 'getOfferState').mockResolvedValueOnce(offer as never);
    expect((await start()).start.getState().initialState?.routes).toMatchObject([
      { name: 'TrustedDriverFlowScreen', params: { preRideId: rideId, initialBindings: offer } },
    ]);
  });

  test('news of its search opens the offer that is still open', async () => {
    shown = stack('Menu');
    const offer = jest.spyOn(trustedDriverAPI, 'getOfferState').mockResolvedValue({ state: 'pre_ride_ready' });
    render(createElement(PassengerReservationRealtimeListener, { enabled: true }));
    // The event is sent again at each try, because one sent before the listener has connected
    // would be lost.
    await waitFor(() => {
      service.world.operations.run('ride_event', {
        phone: noah,
        type: 'ride.status',
        ride_id: rideId,
        status: 'matching',
      });
      expect(shown.routes).toMatchObject([{ name: 'TrustedDriverFlowScreen', params: { preRideId: rideId } }]);
    });
    // This mock answers each lookup, as the event may come several times, so it has to be taken
    // away for the tests that follow.
    offer.mockRestore();
  });

  test('the start and the guard find it without the summary', async () => {
    // The summary fails throughout, so both the start and the guard must learn whose ride to look
    // for in another way.
    service.world.switches.add({ match: 'GET /api/passengers/me/summary', times: 100, refuse: { status: 503 } });
    expect((await start()).start.getState().initialState).toEqual(stack('ActiveRide', { rideId }));
    shown = stack('Menu');
    await new ActiveRidePriorityGuard().check();
    expect(shown).toEqual(stack('ActiveRide', { rideId }));
  });

  test('found for the last person, it doesn’t open for the next', async () => {
    shown = stack('Menu');
    // The sign-in happens during the route lookup, the last step before the reset. Even the same
    // person signing in anew makes the answer stale.
    const resolved = jest.spyOn(lookup, 'resolvePassengerActiveRideRoute').mockImplementationOnce(async () => {
      await signIn(noah);
      return { name: 'ActiveRide', params: { rideId } };
    });
    await new ActiveRidePriorityGuard().check();
    // One lookup and no reset: the guard got as far as a route and then dropped it.
    expect([resolved.mock.calls.length, reset.mock.calls.length]).toEqual([1, 0]);
  });

  test('its tapped push opens it, also when the token has run out', async () => {
    shown = stack('Menu');
    service.world.operations.run('expire_tokens');
    // The push is there before the owner is mounted, as when a tap starts the app, so the owner
    // has to ask for it and can't rely on hearing it.
    phone.push.launch({ title: 'Your driver is here', data: { type: 'ride_status', ride_id: rideId } });
    render(createElement(PassengerPushRuntimeOwner, { enabled: true }));
    await waitFor(() => expect(shown).toEqual(stack('ActiveRide', { rideId })));
  });
});
