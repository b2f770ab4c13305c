import { DeviceEventEmitter } from 'react-native';

type Options = { mayShowUserSettingsDialog?: boolean };

/**
 * `dialogs` counts how often the system would ask to switch its location accuracy on. Without `google` the phone refuses
 * to say where it is, yet takes a watch.
 */
export const receiver = { accuracy: 'fine' as 'fine' | 'coarse', dialogs: 0, google: true };

export const Accuracy = { Balanced: 3, High: 4 };

function fix() {
  const place = { latitude: 30.332, longitude: -81.6557, accuracy: receiver.accuracy === 'fine' ? 8 : 2000 };
  return {
    coords: { ...place, altitude: 0, altitudeAccuracy: 0, heading: 0, speed: 0 },
    timestamp: Date.now(),
    mocked: false,
  };
}

function countDialog({ mayShowUserSettingsDialog = true }: Options): void {
  if (mayShowUserSettingsDialog) receiver.dialogs += 1;
}

export const getForegroundPermissionsAsync = async () => ({
  status: 'granted',
  canAskAgain: true,
  android: { accuracy: receiver.accuracy },
});
export const requestForegroundPermissionsAsync = getForegroundPermissionsAsync;
export const hasServicesEnabledAsync = async () => true;
export const getLastKnownPositionAsync = async () => null;

export async function getCurrentPositionAsync(options: Options) {
  countDialog(options);
  if (receiver.google) return fix();
  throw new Error('Location request has been rejected: 17: API: LocationServices.API is not available on this device.');
}

export async function watchPositionAsync(options: Options, onPosition: (position: object) => void) {
  countDialog(options);
  const timer = setInterval(() => receiver.google && onPosition(fix()), 500);
  return { remove: () => clearInterval(timer) };
}

type BareOptions = { enableHighAccuracy: boolean; maximumAge: number; timeout: number; distanceFilter: number };

const bareFix = (accuracy: number, timestamp = Date.now()) => ({
  coords: { latitude: 38.56, longitude: 68.79, altitude: 0, accuracy, heading: 0, speed: 0 },
  timestamp,
  mocked: false,
});

/** Android's own location service, an hour behind the satellites, which answer with an accuracy of `sky` or not. */
export function bareReceiver({ sky, network }: { sky?: number; network: boolean }) {
  let watched: BareOptions | null = null;
  const ignored = () => {};
  return {
    setConfiguration: ignored,
    addListener: ignored,
    removeListeners: ignored,
    getCurrentPosition(wanted: BareOptions, tell: (position: object) => void, fail: (error: object) => void) {
      const kept = bareFix(5, Date.now() + 3_600_000);
      if (Date.now() - kept.timestamp < wanted.maximumAge) tell(kept);
      else if (wanted.enableHighAccuracy && sky) tell(bareFix(sky));
      else if (network && !wanted.enableHighAccuracy) setTimeout(tell, 1000, bareFix(40));
      else setTimeout(fail, wanted.timeout, { code: 3, message: 'Location request timed out' });
    },
    startObserving(wanted: BareOptions) {
      watched ??= wanted;
    },
    stopObserving() {
      watched = null;
    },
    /** The satellites find a phone that hasn't moved. */
    find(accuracy: number) {
      if (watched?.enableHighAccuracy && watched.distanceFilter === 0) {
        DeviceEventEmitter.emit('geolocationDidChange', bareFix(accuracy));
      }
    },
  };
}
