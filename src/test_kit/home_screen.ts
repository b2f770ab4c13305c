import { requiredPerson } from '../../local_service/accounts/people';
import { rides } from '../../local_service/rides/rides';
import type { LocalService } from '../../local_service/server';
import { getActiveMobileAppContext, setActiveMobileAppContext } from '../app_context/active_context';
import { createMobileAppContextOwner } from '../app_context/mobile_app_context_owner';
import { setAccessToken } from '../core_api/core_client';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount } from '../core_api/session/mobile_session';
import { useLocationPipelineStore } from '../location/location_store';
import type { HomeRouteParams } from '../navigation/routes';
import type { MapCameraStop, MapRegion } from '../platform/map.types';
import type { PilotOrderState } from '../ride_request/cards/pilot_order';
import { attachCamera } from '../ride_request/home/flows/camera';
import { chooseDestination } from '../ride_request/home/flows/destination';
import { handleMapRegionChange, handleMapRegionWillChange } from '../ride_request/home/flows/map_gestures';
import { confirmHomePrimaryAction } from '../ride_request/home/flows/order/create';
import { selectPaymentMethod } from '../ride_request/home/flows/order/payment';
import type { HomeState } from '../ride_request/home/home_state';
import { createHomeAtPhone, runHome } from '../ride_request/home/run_home';
import { isPreview, requestBlocker } from '../ride_request/home/selectors';
import type { GeoPoint } from '../toolkit/points';
import { phone, resetPhone } from './phone';
import { startTestService } from './service';

/** Where the simulated phone is parked, and places so many metres north and east of it. */
export const HERE = { lat: 30.332, lon: -81.6557 };
export const at = (north: number, east = 0): GeoPoint => ({
  lat: HERE.lat + north / 111_195,
  lon: HERE.lon + east / 95_975,
});
export const SCHOOL = { ...at(700, -40), label: 'School', address: '1 School Lane' };

export const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

export async function until(isSo: () => unknown, awaited: unknown = isSo): Promise<void> {
  const limit = performance.now() + 15_000;
  while (!(await isSo())) {
    if (performance.now() > limit) throw new Error(`Never came true: ${awaited}`);
    await pause(5);
  }
}

const noProgramme: PilotOrderState = {
  members: [],
  selected: null,
  preview: null,
  choosing: false,
  error: false,
  ready: true,
  select() {},
  refresh() {},
};

/** The home screen without its drawing: the store and flows, with a navigator and a camera that only take notes. */
function openHome(passengerId: string, params: HomeRouteParams) {
  const opened: [name: string, params: unknown][] = [];
  const cameraStops: MapCameraStop[] = [];
  const notices: string[] = [];
  let cover: 'none' | 'screen' | 'ride' = 'none';
  let onFocusChange = (_: boolean) => {};
  const inputs = { passengerId, screenCountryCode: 'US', language: 'en', params, topInset: 24 } as const;
  const home = createHomeAtPhone(
    { ...inputs, context: getActiveMobileAppContext() },
    {
      navigate: (name, given) => opened.push([name, given]),
      replace: (name, given) => opened.push([name, given]),
      setParams: (change) => home.set({ params: { ...home.get().params, ...change } }),
      isFocused: () => cover === 'none',
      isUnderRide: () => cover === 'ride',
      onFocusChange(listener) {
        onFocusChange = listener;
        return () => {};
      },
    },
  );
  home.store.subscribe((s, before) => s.noticeText && s.noticeText !== before.noticeText && notices.push(s.noticeText));
  attachCamera(home, { setCamera: (stop) => cameraStops.push(stop), fitBounds() {} });
  home.set({ mapLoaded: true, pilot: noProgramme });
  const close = runHome(home);
  const reaches = (isSo: (s: HomeState) => unknown) => until(() => isSo(home.get()));
  const press = () => confirmHomePrimaryAction(home);

  async function confirmPickup(): Promise<void> {
    await reaches((s) => s.provedLocation && s.intentState !== 'HYDRATING' && s.paymentMethodCatalog);
    press();
    await pause(0);
  }

  async function preview(place = SCHOOL): Promise<void> {
    await confirmPickup();
    chooseDestination(home, place);
    await pause(0);
    press();
    await reaches(isPreview);
  }

  return {
    home,
    opened,
    cameraStops,
    notices,
    close,
    reaches,
    press,
    confirmPickup,
    preview,
    /** Another screen opens over this one, 'ride' for the screen of a running ride. */
    cover(by: 'screen' | 'ride' = 'screen'): void {
      cover = by;
      onFocusChange(false);
    },
    uncover(): void {
      cover = 'none';
      onFocusChange(true);
    },
    /** Up to where one press orders the ride. */
    async prepare(): Promise<void> {
      await preview();
      selectPaymentMethod(home, 'cash');
      await reaches((s) => requestBlocker(s) === null);
    },
    /** A finger moves the map, well after the screen last moved it itself. */
    async drag({ lat, lon }: GeoPoint): Promise<void> {
      const region = { center: [lon, lat], zoom: 17.5, isUserInteraction: true } as MapRegion;
      home.set({ ignoreRegionChangesUntilMs: 0 });
      handleMapRegionWillChange(home, region);
      handleMapRegionChange(home, region);
      await pause(0);
    },
  };
}

export type OpenHome = ReturnType<typeof openHome>;

/** Gives each test of the file a new service, and a new phone that has found its place. */
export function signedInBench() {
  let service: LocalService;
  let passengerId = '';
  let endings: (() => void)[] = [];

  beforeEach(async () => {
    service = await startTestService();
    service.world.operations.run('rides', { automatic: false });
    await resetPhone();
    phone.permissions.allow('location');
  });
  afterEach(async () => {
    for (const end of endings) end();
    endings = [];
    useLocationPipelineStore.getState().stop();
    setAccessToken(null);
    setActiveMobileAppContext(null);
    jest.restoreAllMocks();
    await service.close();
  });

  return {
    world: () => service.world,
    passengerId: () => passengerId,
    asked: (call: RegExp) => service.world.requests.filter(({ method, path }) => call.test(`${method} ${path}`)),
    endAfterTest: (end: () => void) => endings.push(end),
    async signIn(account: string): Promise<void> {
      await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), account, 'rivers');
      passengerId = requiredPerson(service.world, account).id;
      const endOwner = createMobileAppContextOwner().run();
      await until(getActiveMobileAppContext);
      const context = getActiveMobileAppContext();
      endOwner();
      setActiveMobileAppContext(context);
    },
  };
}

export function homeScreenBench() {
  const { world, passengerId, asked, endAfterTest, signIn } = signedInBench();

  function reopen(params: HomeRouteParams = {}): OpenHome {
    const screen = openHome(passengerId(), params);
    endAfterTest(screen.close);
    return screen;
  }

  return {
    world,
    passengerId,
    asked,
    rides: () => rides(world()).of(requiredPerson(world(), '+12695550100')),
    /** The screen built anew, as after a restart or behind the gate. */
    reopen,
    async open({ account = '+12695550100', params = {} as HomeRouteParams } = {}): Promise<OpenHome> {
      await signIn(account);
      return reopen(params);
    },
  };
}
