import type { RouteBounds } from '../../../route_guidance/stored_route';
import type { GeoPoint } from '../../../toolkit/points';

/** About 40 m: closer than that, a map says nothing about where its two points are. */
const SMALLEST_SPAN_DEGREES = 0.00036;
const SEARCH_MARGIN = { share: 0.02, leastDegrees: 0.00018 };

function widen({ northeast: [east, north], southwest: [west, south] }: RouteBounds, margin: (span: number) => number) {
  const [across, up] = [margin(east - west), margin(north - south)];
  return { northeast: [east + across, north + up], southwest: [west - across, south - up] } satisfies RouteBounds;
}

export const searchFrameBounds = (bounds: RouteBounds): RouteBounds =>
  widen(bounds, (span) => Math.max(SEARCH_MARGIN.leastDegrees, span * SEARCH_MARGIN.share));

export function boundsOfPair(a: GeoPoint, b: GeoPoint): RouteBounds {
  const box: RouteBounds = {
    northeast: [Math.max(a.lon, b.lon), Math.max(a.lat, b.lat)],
    southwest: [Math.min(a.lon, b.lon), Math.min(a.lat, b.lat)],
  };
  return widen(box, (span) => Math.max(0, SMALLEST_SPAN_DEGREES - span) / 2);
}

/** The passenger and the waiting car together. The key stays while neither moves by more than about ten metres. */
export function buildPassengerRendezvousCameraFrame(meeting: {
  phase: string;
  rideId: string;
  passenger: GeoPoint | null;
  driver: GeoPoint | null;
}): (RouteBounds & { key: string }) | null {
  const { passenger, driver } = meeting;
  if (meeting.phase !== 'waiting' || !passenger || !driver) return null;
  const places = [passenger.lon, passenger.lat, driver.lon, driver.lat].map((degrees) => degrees.toFixed(4));
  return { key: [meeting.rideId, 'pickup-waiting', ...places].join(':'), ...boundsOfPair(passenger, driver) };
}
