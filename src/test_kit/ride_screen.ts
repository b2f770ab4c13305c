import type { Ride, RideStatus } from '../../local_service/rides/ride';
import { rides } from '../../local_service/rides/rides';
import { type ActiveMapHandoffResult, createActiveRide } from '../active_ride/active_ride';
import { exactInitialSearchRide } from '../active_ride/record/initial_ride';
import type { ActiveRideToast, RideState } from '../active_ride/ride_state';
import { runActiveRide } from '../active_ride/run_active_ride';
import { passengerId } from '../active_ride/selectors';
import { pollPassengerRideTruthNow } from '../active_ride/truth/poll';
import { getActiveMobileAppContext } from '../app_context/active_context';
import * as chunks from '../map_clients/chunk_prefetch';
import { pause, signedInBench, until } from './home_screen';

/** The ride screen without its drawing: the store and flows, with a navigator that only takes notes. */
function openRide(screenRideId: string, handedOver: unknown) {
  const opened: [how: 'navigate' | 'replace' | 'reset', name: string, params: unknown][] = [];
  const toasts: ActiveRideToast[] = [];
  const handoffs: ActiveMapHandoffResult[] = [];
  const ride = createActiveRide(
    {
      screenRideId,
      initialRide: exactInitialSearchRide(screenRideId, handedOver),
      context: getActiveMobileAppContext(),
      language: 'en',
      topInset: 24,
      bottomInset: 0,
      windowHeight: 740,
      fontScale: 1,
    },
    {
      navigate: (name, params) => opened.push(['navigate', name, params]),
      replace: (name, params) => opened.push(['replace', name, params]),
      reset: (name, params) => opened.push(['reset', name, params]),
      onActiveMapHandoffResolved: (result) => handoffs.push(result),
    },
  );
  ride.set({ rootLayout: { width: 360, height: 740 } });
  ride.store.subscribe((s, before) => s.toast && s.toast !== before.toast && toasts.push(s.toast));
  const close = runActiveRide(ride);
  /** Also lets the reactions take what came true. */
  async function reaches(isSo: (s: RideState) => unknown): Promise<void> {
    await until(() => isSo(ride.get()), isSo);
    await pause(0);
  }
  return { ride, opened, toasts, handoffs, close, reaches, poll: () => pollPassengerRideTruthNow(ride) };
}

export type OpenRide = ReturnType<typeof openRide>;

/** Gives each test of the file a new service whose rides go on only when told, and a new phone. */
export function rideScreenBench() {
  const bench = signedInBench();
  let phone = '';
  let rideId = '';
  // This phone has no map, and its download would outlive the test.
  beforeEach(() => void jest.spyOn(chunks, 'prefetchOfflineMapChunksForRoute').mockImplementation(() => {}));
  /** An operation of the other side on this passenger's ride. */
  const run = (name: string, values: object = {}) => bench.world().operations.run(name, { phone, ...values });

  function reopen(handedOver?: unknown): OpenRide {
    const screen = openRide(rideId, handedOver);
    bench.endAfterTest(screen.close);
    return screen;
  }

  /** Signs in and gives the passenger a ride. Returns its record. */
  async function order(status: RideStatus, account = '+12695550100') {
    phone = account;
    await bench.signIn(account);
    const record = (await run('add_ride', { status })) as { id: string };
    rideId = record.id;
    return record;
  }

  return {
    world: bench.world,
    asked: bench.asked,
    passengerId: bench.passengerId,
    rideId: () => rideId,
    /** The ride as the service holds it. */
    served: () => rides(bench.world()).get(rideId) as Ride,
    run,
    order,
    /** The screen built anew, as after a restart; nothing is waited for. */
    reopen,
    /** A ride in that status, on a screen that has read it, its stops and the profile, and has joined its room. */
    async open(status: RideStatus = 'accepted', { account = '+12695550100' } = {}): Promise<OpenRide> {
      await order(status, account);
      const screen = reopen();
      await screen.reaches((s) => s.rideHydrated && passengerId(s) && s.rideStopsLoaded && s.rideRoomHealthy);
      return screen;
    },
  };
}
