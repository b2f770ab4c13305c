import type { GeolocationResponse } from '@react-native-community/geolocation';
import { TurboModuleRegistry } from 'react-native';
import type { PhonePosition, PositionWatch } from './location.types';

const ROUGH_M = 100;
/** Who asks gives up after 10 s, and would miss a rough fix that has waited for a better one. */
const ANSWER_LIMIT_MS = 8_000;
/** Longer than an answer may take: a watch that is opened after it finds the satellites' search under way. */
const SEARCH_LIMIT_MS = 15_000;
/** The age of a kept fix is reckoned by the phone's clock, which people set by hand. */
const NO_KEPT_FIX = -Number.MAX_SAFE_INTEGER;

function system() {
  const { default: android } =
    require('@react-native-community/geolocation') as typeof import('@react-native-community/geolocation');
  // Else the library asks for the permission by itself.
  android.setRNConfiguration({ skipPermissionRequests: true, locationProvider: 'android' });
  return android;
}

/** Undated, it is of now: the satellites write the true time and the network the phone's, and one would seem older. */
const readPosition = ({ coords, mocked }: GeolocationResponse & { mocked?: boolean }): PhonePosition => ({
  coords: { ...coords, altitudeAccuracy: null },
  mocked,
});

/** Through a window the satellites may say no more for as long as somebody sits there. Nobody can order with that. */
const isRough = ({ coords }: { coords: { accuracy: number | null } }): boolean => Number(coords.accuracy) > ROUGH_M;

const ask = (enableHighAccuracy: boolean) =>
  new Promise<PhonePosition>((resolve, reject) => {
    setTimeout(() => reject(new Error('Android has found no location in time.')), ANSWER_LIMIT_MS);
    system().getCurrentPosition(
      (position) => resolve(readPosition(position)),
      ({ message }) => reject(new Error(message)),
      { enableHighAccuracy, maximumAge: NO_KEPT_FIX, timeout: SEARCH_LIMIT_MS },
    );
  });

/** Android's own location service, which every phone has. It doesn't join its sources as Google's does. */
export const bareLocation = {
  /** A package may be built without the library's native half. Loading the rest of it then ends the app. */
  isBuiltIn: () => TurboModuleRegistry.get('RNCGeolocation') !== null,
  /** From the satellites or the network, whichever answers first: in a house the satellites don't, or only roughly. */
  async getCurrentPosition(): Promise<PhonePosition> {
    const [satellites, network] = [ask(true), ask(false)];
    const sky = satellites.then((found) => (isRough(found) ? network.catch(() => found) : found));
    return Promise.race([sky.catch(() => network), network.catch(() => satellites)]);
  },
  /** From the satellites alone. Who hears nothing asks for the current position. */
  watchPosition(distanceIntervalM: number, onPosition: (position: PhonePosition) => void): PositionWatch {
    const android = system();
    const watch = android.watchPosition(
      (position) => isRough(position) || onPosition(readPosition(position)),
      () => undefined,
      { enableHighAccuracy: true, distanceFilter: distanceIntervalM },
    );
    return { remove: () => android.clearWatch(watch) };
  },
};
