/*
 * Builds a short text that stands for a route's line, source and revision, so that routes can be
 * compared without walking their points. The hash of a line is kept by array object in a WeakMap,
 * which doesn't hold the array in memory.
 */
import { preparePassengerRouteGeometry, type RouteCoordinates } from '../../../route_guidance/geometry/prepared_route';

const hashed = new WeakMap<object, string>();

function hashOf(line: readonly (readonly [number, number])[]): string {
  let [first, second] = [0x811c9dc5, 0x9e3779b9];
  for (const [lon, lat] of line) {
    // The separators keep numbers apart: 1 and 23 must not read like 12 and 3.
    const text = `${lon.toPrecision(15)},${lat.toPrecision(15)};`;
    for (let index = 0; index < text.length; index++) {
      first = Math.imul(first ^ text.charCodeAt(index), 0x01000193);
      second = Math.imul(second ^ text.charCodeAt(index), 0x85ebca6b);
    }
  }
  // Math.imul gives signed numbers; without >>> 0 a minus sign would get into the 16 hex digits.
  return [first, second].map((hash) => (hash >>> 0).toString(16).padStart(8, '0')).join('');
}

/** Changes whenever a route's line, source or revision does, and not when the same route is read again. */
export function buildPassengerActiveRouteSourceIdentity(route: {
  source: string;
  routeRevision: string | null;
  coordinates: RouteCoordinates;
}): string | null {
  const line = preparePassengerRouteGeometry(route.coordinates)?.coordinates;
  if (!line) return null;
  // The lookup goes by object, so an array changed in place would keep its old hash.
  const hash = hashed.get(line) ?? hashOf(line);
  hashed.set(line, hash);
  return [route.source || 'route', route.routeRevision || 'unversioned', line.length, hash].join(':');
}
