type Options = { mayShowUserSettingsDialog?: boolean };

/** `dialogs` counts how often the system would ask to switch its location accuracy on. */
export const receiver = { accuracy: 'fine' as 'fine' | 'coarse', dialogs: 0 };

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
  return fix();
}

export async function watchPositionAsync(options: Options, onPosition: (position: object) => void) {
  countDialog(options);
  const timer = setInterval(() => onPosition(fix()), 500);
  return { remove: () => clearInterval(timer) };
}
