import type { LocationObject, LocationPermissionResponse } from 'expo-location';

import type { LocationAccuracy, LocationPermission, LocationService, PhonePosition } from './location.types';

const system = () => require('expo-location') as typeof import('expo-location');

function readPermission({ status, canAskAgain }: LocationPermissionResponse): LocationPermission {
  return { status: status as LocationPermission['status'], canAskAgain };
}

function readPosition({ coords, timestamp, mocked }: LocationObject): PhonePosition {
  return { coords, timestamp, ...(mocked === undefined ? {} : { mocked }) };
}

function accuracyOf(accuracy: LocationAccuracy) {
  const { Accuracy } = system();
  return accuracy === 'high' ? Accuracy.High : Accuracy.Balanced;
}

export const locationService: LocationService = {
  getForegroundPermission: async () => readPermission(await system().getForegroundPermissionsAsync()),
  requestForegroundPermission: async () => readPermission(await system().requestForegroundPermissionsAsync()),
  areServicesEnabled: () => system().hasServicesEnabledAsync(),
  async getLastKnownPosition() {
    const position = await system().getLastKnownPositionAsync();
    return position && readPosition(position);
  },
  getCurrentPosition: async ({ accuracy }) =>
    readPosition(await system().getCurrentPositionAsync({ accuracy: accuracyOf(accuracy) })),
  watchPosition: ({ accuracy, timeIntervalMs, distanceIntervalM }, onPosition) =>
    system().watchPositionAsync(
      { accuracy: accuracyOf(accuracy), timeInterval: timeIntervalMs, distanceInterval: distanceIntervalM },
      (position) => onPosition(readPosition(position)),
    ),
};
