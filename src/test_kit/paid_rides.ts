import { requiredPerson } from '../../local_service/accounts/people';
import { settlementOf } from '../../local_service/payments/settlement';
import type { Ride } from '../../local_service/rides/ride';
import { goOnUntil } from '../../local_service/rides/ride_life';
import { rides } from '../../local_service/rides/rides';
import type { LocalService } from '../../local_service/server';
import type { Switch } from '../../local_service/switches';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount } from '../core_api/session/mobile_session';
import { startTestService } from './service';

const phoneOfMaya = '+12695550100';

/** Maya signed in on a service where nothing happens by itself, for the tests of one file. */
export function paidRidesBench() {
  let service: LocalService;
  beforeAll(async () => {
    service = await startTestService();
    service.world.operations.run('rides', { automatic: false });
    await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), phoneOfMaya, 'rivers');
  });
  afterEach(() => {
    service.world.switches.clear();
    jest.restoreAllMocks();
  });
  afterAll(() => service.close());

  const operate = (name: string, input: object = {}) =>
    service.world.operations.run(name, { phone: phoneOfMaya, ...input });
  const maya = () => requiredPerson(service.world, phoneOfMaya);
  const newest = () => rides(service.world).of(maya())[0] as Ride;
  return {
    world: () => service.world,
    meet: (entry: Switch) => service.world.switches.add(entry),
    operate,
    maya,
    newest,
    /** The answered requests whose method and path match. */
    seen: (pattern: RegExp) => service.world.requests.filter(({ method, path }) => pattern.test(`${method} ${path}`)),
    endedRide(method: Ride['paymentMethod'], { bonus = 0, isPilot = false, waited = 0 } = {}): Ride {
      operate('add_ride', { status: 'driver_arrived' });
      operate('ride_is_paid_by', { method, bonus });
      if (waited) operate('driver_has_waited', { seconds: waited });
      const ride = newest();
      settlementOf(service.world, ride).isPilot = isPilot;
      goOnUntil(rides(service.world), ride, 'completed');
      service.world.requests.length = 0;
      return ride;
    },
  };
}

/** Resolves once the store's state passes the test. */
export function untilState<State>(
  { store }: { store: { getState(): State; subscribe(listener: () => void): () => void } },
  holds: (state: State) => unknown,
): Promise<void> {
  return new Promise((resolve) => {
    const look = () => {
      if (!holds(store.getState())) return;
      stop();
      resolve();
    };
    const stop = store.subscribe(look);
    look();
  });
}
