// `npm run bench:routes`: how long the work on a route takes for each new route and for each new position, and how the
// time grows with the route's length. Growth is the factor from one column to the next: 10 is in step with the length.
import type { MapPoint } from '../src/platform/map.types';
import { encodePolyline6 } from '../src/platform/offline_routing/trip';
import { adaptValhallaRouteResponse } from '../src/route_guidance/engines/valhalla_adapter';
import { buildActiveRideRouteOverviewCameraStop } from '../src/route_guidance/presentation/active_map_layout';
import { buildRemainingActiveRouteLineCoordinates } from '../src/route_guidance/presentation/guidance_line';
import { cumulativeDistancesMeters } from '../src/route_guidance/route_line';
import { selectCurrentManeuverRoadLabel } from '../src/route_guidance/route_progress';
import { extractRouteFromRouteResult, normalizeStoredRouteResult } from '../src/route_guidance/stored_route';

const LENGTHS = [1_000, 10_000, 100_000];
const ROUNDS = Number(process.env.ROUNDS ?? 15);
const POINTS_PER_MANEUVER = 50;

/** A winding route with an instruction every fifty points. */
function replyOf(length: number) {
  const line = Array.from({ length }, (_, index): MapPoint => [68 + index * 1e-4, 38 + Math.sin(index / 40) * 1e-2]);
  const maneuvers = Array.from({ length: length / POINTS_PER_MANEUVER }, (_, index) => ({
    type: 10,
    instruction: 'Turn right.',
    length: 0.5,
    time: 40,
    begin_shape_index: index * POINTS_PER_MANEUVER,
    end_shape_index: (index + 1) * POINTS_PER_MANEUVER - 1,
    street_names: [`Street ${index}`],
  }));
  return { trip: { legs: [{ shape: encodePolyline6(line), maneuvers }] } };
}

function median(work: () => unknown): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now();
    work();
    return performance.now() - start;
  });
  return times.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)] ?? 0;
}

function measure(length: number): Record<string, number> {
  const reply = replyOf(length);
  const route = { ...adaptValhallaRouteResponse(reply), isFallback: false, source: 'online' as const };
  const { coordinates } = route.geometry;
  const progressMeters = (cumulativeDistancesMeters(coordinates).at(-1) ?? 0) / 2;
  return {
    'adapt a server reply': median(() => adaptValhallaRouteResponse(reply)),
    'read a stored route': median(() => normalizeStoredRouteResult(route)),
    // A line is measured once; a copy is a line that hasn't been.
    'measure the line': median(() => cumulativeDistancesMeters([...coordinates])),
    'draw it': median(() => extractRouteFromRouteResult(route)),
    'frame it': median(() =>
      buildActiveRideRouteOverviewCameraStop({
        routeCoordinates: coordinates,
        padding: { paddingTop: 0, paddingRight: 0, paddingBottom: 0, paddingLeft: 0 },
        compassMode: 'north',
      }),
    ),
    'position: cut the line': median(() => buildRemainingActiveRouteLineCoordinates({ coordinates, progressMeters })),
    'position: name the road': median(() =>
      selectCurrentManeuverRoadLabel({
        maneuvers: route.maneuvers,
        cumulativeDistancesMeters: cumulativeDistancesMeters(coordinates),
        progressMeters,
      }),
    ),
  };
}

for (const length of LENGTHS) measure(length);
const results = LENGTHS.map(measure);
const cell = (text: string, width = 12) => text.padStart(width);
console.log(
  `median of ${ROUNDS}, ms`.padEnd(26) + LENGTHS.map((length) => cell(`${length} pts`)).join('') + cell('growth', 16),
);
for (const name of Object.keys(results[0] ?? {})) {
  const times = results.map((result) => result[name] ?? 0);
  const growth = times.slice(1).map((time, index) => `×${(time / (times[index] || Number.NaN)).toFixed(1)}`);
  console.log(name.padEnd(26) + times.map((time) => cell(time.toFixed(3))).join('') + cell(growth.join(' '), 16));
}
