import type { LocationObject, LocationPermissionResponse } from 'expo-location';
import type { LocationAccuracy, LocationPermission, LocationService, PhonePosition } from './location.types';
import { duringSystemDialog } from './system_dialogs';

const system = () => require('expo-location') as typeof import('expo-location');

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
  getCurrentPosition: async ({ accuracy }) => readPosition(await system().getCurrentPositionAsync(optionsOf(accuracy))),
  watchPosition: ({ accuracy, timeIntervalMs, distanceIntervalM }, onPosition) =>
    system().watchPositionAsync(
      { ...optionsOf(accuracy), timeInterval: timeIntervalMs, distanceInterval: distanceIntervalM },
      (position) => onPosition(readPosition(position)),
    ),
};
