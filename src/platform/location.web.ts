import { simulatedPhone } from './browser_phone/phone.web';
import { metresBetween } from './browser_phone/receiver.web';
import type { LocationPermission, LocationService, PhonePosition } from './location.types';
import { askPermission } from './system_dialogs_shown.web';

const { position: receiver, permissions } = simulatedPhone;
/** A satellite receiver has one fix a second, whatever interval is asked for. */
const fastestFixMs = 1000;

const isAllowed = () => permissions.get('location').status === 'granted';

const withPrecision = (permission: ReturnType<typeof permissions.get>): LocationPermission => ({
  ...permission,
  isApproximate: permission.status === 'granted' && receiver.isApproximate(),
});

function assertUsable(): void {
  if (!isAllowed()) throw new Error('Not authorized to use location services.');
  if (!receiver.servicesEnabled()) throw new Error('Location services are disabled.');
}

function placeOf({ coords }: PhonePosition): { lat: number; lon: number } {
  return { lat: coords.latitude, lon: coords.longitude };
}

export const locationService: LocationService = {
  getForegroundPermission: async () => withPrecision(permissions.get('location')),
  requestForegroundPermission: async () => withPrecision(await askPermission('location')),
  areServicesEnabled: async () => receiver.servicesEnabled(),

  async getLastKnownPosition() {
    assertUsable();
    return receiver.lastFix();
  },

  async getCurrentPosition() {
    assertUsable();
    if (receiver.givesFixes()) return receiver.fix();
    return new Promise((resolve, reject) => {
      const unsubscribe = receiver.subscribe(() => {
        if (receiver.servicesEnabled() && !receiver.givesFixes()) return;
        unsubscribe();
        if (receiver.givesFixes()) resolve(receiver.fix());
        else reject(new Error('Location services are disabled.'));
      });
    });
  },

  async watchPosition({ timeIntervalMs, distanceIntervalM }, onPosition) {
    assertUsable();
    let told: PhonePosition | null = null;
    const tell = () => {
      if (!receiver.givesFixes() || !isAllowed()) return;
      const position = receiver.fix();
      if (told && metresBetween(placeOf(told), placeOf(position)) < distanceIntervalM) return;
      told = position;
      onPosition(position);
    };
    const first = setTimeout(tell, 0);
    const timer = setInterval(tell, Math.max(timeIntervalMs, fastestFixMs));
    const unsubscribe = receiver.subscribe(tell);
    return {
      remove() {
        clearTimeout(first);
        clearInterval(timer);
        unsubscribe();
      },
    };
  },
};
