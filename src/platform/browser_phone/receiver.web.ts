import type { PhonePosition } from '../location.types';
import { Listeners } from './listeners.web';
import { simulatedMemory } from './memory.web';

type Place = { lat: number; lon: number };

type Receiver = {
  place: Place;
  drive: { path: Place[]; metresPerSecond: number; startedAtMs: number } | null;
  accuracy: number;
  /** The app may know only the approximate place. */
  approximate: boolean;
  mocked: boolean;
  /** How far the satellites' time is ahead of this phone's clock. */
  aheadMs: number;
  jitterM: number;
  /** Without a signal the service is on, but no fix comes. */
  signal: boolean;
  services: boolean;
};

// Each edition's phone begins where its service is.
const isMarketplace = (globalThis as { phoneEdition?: string }).phoneEdition === 'marketplace';

const parked: Receiver = {
  place: isMarketplace ? { lat: 38.5598, lon: 68.787 } : { lat: 30.332, lon: -81.6557 },
  drive: null,
  accuracy: 8,
  approximate: false,
  mocked: false,
  aheadMs: 0,
  jitterM: 0,
  signal: true,
  services: true,
};
const metresPerDegree = 111_320;
const changes = new Listeners<void>();
let receiver: Receiver = { ...parked, ...simulatedMemory.read<Partial<Receiver>>('receiver') };

function update(change: Partial<Receiver>): void {
  receiver = { ...receiver, ...change };
  simulatedMemory.write('receiver', receiver);
  changes.tell();
}

function eastAndNorth(from: Place, to: Place): [number, number] {
  const shrink = Math.cos((from.lat * Math.PI) / 180);
  return [(to.lon - from.lon) * metresPerDegree * shrink, (to.lat - from.lat) * metresPerDegree];
}

export function metresBetween(from: Place, to: Place): number {
  return Math.hypot(...eastAndNorth(from, to));
}

function whereNow(): Place & { heading: number; speed: number } {
  const { place, drive } = receiver;
  if (!drive) return { ...place, heading: 0, speed: 0 };
  let left = ((Date.now() - drive.startedAtMs) / 1000) * drive.metresPerSecond;
  let from = place;
  for (const to of drive.path) {
    const length = metresBetween(from, to);
    if (left < length) {
      const part = left / length;
      const [east, north] = eastAndNorth(from, to);
      const heading = (Math.atan2(east, north) * 180) / Math.PI;
      return {
        lat: from.lat + (to.lat - from.lat) * part,
        lon: from.lon + (to.lon - from.lon) * part,
        heading: (heading + 360) % 360,
        speed: drive.metresPerSecond,
      };
    }
    left -= length;
    from = to;
  }
  return { ...from, heading: 0, speed: 0 };
}

function standStill(): Place {
  const { lat, lon } = whereNow();
  return { lat, lon };
}

/** The satellite receiver: stands in Three Rivers with a good fix until it is moved. */
export const simulatedReceiver = {
  subscribe: changes.add,
  isApproximate: (): boolean => receiver.approximate,
  servicesEnabled: () => receiver.services,
  givesFixes: () => receiver.services && receiver.signal,

  fix(): PhonePosition {
    const { lat, lon, heading, speed } = whereNow();
    const jitter = () => ((Math.random() * 2 - 1) * receiver.jitterM) / metresPerDegree;
    const coords = {
      latitude: lat + jitter(),
      longitude: lon + jitter(),
      accuracy: receiver.approximate ? 2000 : receiver.accuracy,
      altitude: 245,
      altitudeAccuracy: 3,
      heading,
      speed,
    };
    const position = { coords, timestamp: Date.now() + receiver.aheadMs, mocked: receiver.mocked };
    simulatedMemory.write('last_fix', position);
    return position;
  },
  lastFix: () => simulatedMemory.read<PhonePosition>('last_fix'),

  where: standStill,
  moveTo(place: Place): void {
    update({ place, drive: null });
  },
  /** From here through the given places. */
  drive(path: Place[], kilometresPerHour = 40): void {
    const drive = { path, metresPerSecond: kilometresPerHour / 3.6, startedAtMs: Date.now() };
    update({ place: standStill(), drive });
  },
  stop(): void {
    update({ place: standStill(), drive: null });
  },
  /** Worsens or marks the fixes to come. */
  set(
    quality: Partial<Pick<Receiver, 'accuracy' | 'approximate' | 'mocked' | 'aheadMs' | 'jitterM' | 'signal'>>,
  ): void {
    update(quality);
  },
  /** The switch "Location" of the phone's settings. */
  setServices(services: boolean): void {
    update({ services });
  },
  reset(): void {
    update(parked);
  },
};
