import type { LocationObject, LocationPermissionResponse } from 'expo-location';
import { bareLocation } from './bare_location';
import type { LocationAccuracy, LocationPermission, LocationService, PhonePosition } from './location.types';
import { duringSystemDialog } from './system_dialogs';

const system = () => require('expo-location') as typeof import('expo-location');

/** How Google's location client refuses on a phone without its services. */
const GOOGLE_MISSING = /LocationServices\.API is not available/;
/** Since that refusal, and until Google's client finds the phone. */
let isGoogleMissing = false;

function readPermission({ status, canAskAgain, android }: LocationPermissionResponse): LocationPermission {
  return { status: status as LocationPermission['status'], canAskAgain, isApproximate: android?.accuracy === 'coarse' };
}

function readPosition({ coords, timestamp, mocked }: LocationObject): PhonePosition {
  return { coords, timestamp, ...(mocked === undefined ? {} : { mocked }) };
}

/** Left on, the system's dialog about location accuracy would come with every poll, for as long as it is declined. */
function optionsOf(accuracy: LocationAccuracy) {
  const { Accuracy } = system();
  return { accuracy: accuracy === 'high' ? Accuracy.High : Accuracy.Balanced, mayShowUserSettingsDialog: false };
}

export const locationService: LocationService = {
  getForegroundPermission: async () => readPermission(await system().getForegroundPermissionsAsync()),
  requestForegroundPermission: async () =>
    readPermission(await duringSystemDialog(() => system().requestForegroundPermissionsAsync())),
  areServicesEnabled: () => system().hasServicesEnabledAsync(),
  async getLastKnownPosition() {
    const position = await system().getLastKnownPositionAsync();
    return position && readPosition(position);
  },
  async getCurrentPosition({ accuracy }) {
    try {
      const position = await system().getCurrentPositionAsync(optionsOf(accuracy));
      isGoogleMissing = false;
      return readPosition(position);
    } catch (refusal) {
      if (!GOOGLE_MISSING.test(String(refusal)) || !bareLocation.isBuiltIn()) throw refusal;
      isGoogleMissing = true;
      return bareLocation.getCurrentPosition();
    }
  },
  async watchPosition({ accuracy, timeIntervalMs, distanceIntervalM }, onPosition) {
    // Google's client would take the watch, and stay silent.
    if (isGoogleMissing) return bareLocation.watchPosition(distanceIntervalM, onPosition);
    return system().watchPositionAsync(
      { ...optionsOf(accuracy), timeInterval: timeIntervalMs, distanceInterval: distanceIntervalM },
      (position) => onPosition(readPosition(position)),
    );
  },
};
