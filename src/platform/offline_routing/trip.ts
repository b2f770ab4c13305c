/*
 * Turns finished ways into a trip, one leg for each way, with maneuvers, an encoded shape and
 * totals. `legOver` cuts a way into stretches by street, takes each maneuver after the first from
 * the angle where its stretch begins, and closes with an arrival. Maneuvers point into the way's
 * line by index, and the shape encodes that same line point for point, so no point may be dropped
 * from one alone. Metres come in; kilometres and seconds go out.
 */
import { instructionTexts, MANEUVER, type ManeuverType } from './instructions';
import { type Costing, offsetMetres, type RoutePoint, type Street } from './street_graph';
import type { Way } from './way_search';

/** Part of a way that runs along one street, from the point at `begin` to the one at `end`. */
export type Stretch = { street: Street; begin: number; end: number; metres: number };
export type Narration = { costing: Costing; language: string };

/**
 * One speed serves for every street: 4500 m by car take 500 s.
 */
export const DRIVING_SPEED_MPS = 9;
const WALKING_SPEED_MPS = 1.4;
const SHORTEST_STRETCH_M = 12;

/** A Valhalla `trip` over ways that each lead from one location to the next. */
export function tripOver(ways: readonly Way[], narration: Narration) {
  const legs = ways.map((way) => legOver(way, narration));
  // Adds up the legs' rounded figures, so the total agrees with them; rounding again cuts off what
  // floating-point sums leave behind.
  const sum = (field: 'length' | 'time') => round(legs.reduce((total, { summary }) => total + summary[field], 0));
  return {
    legs,
    summary: { length: sum('length'), time: sum('time') },
    units: 'kilometers',
    language: narration.language,
    status: 0,
    status_message: 'Found route between points',
  };
}

function legOver(way: Way, narration: Narration) {
  const { line } = way;
  const speed = narration.costing === 'pedestrian' ? WALKING_SPEED_MPS : DRIVING_SPEED_MPS;
  const stretches = stretchesOf(way);
  const maneuvers = stretches.map(({ street, begin, end, metres }, index) => {
    // Missing for the first stretch alone, which has no piece before it to measure a turn from.
    // The lanes are those of the street being left, since they are given for its end.
    const before = stretches[index - 1];
    const type = before ? turnAt(line, begin) : MANEUVER.start;
    return {
      type,
      ...instructionTexts(narration, type, street.name, metres),
      street_names: street.name ? [street.name] : undefined,
      length: round(metres / 1000),
      time: round(metres / speed),
      begin_shape_index: begin,
      end_shape_index: end,
      lanes: before && narration.costing === 'auto' ? lanesFor(type, before.street) : undefined,
    };
  });
  // The arrival has no length of its own: the last stretch already runs to this point.
  const last = line.length - 1;
  const arrival = {
    type: MANEUVER.destination,
    ...instructionTexts(narration, MANEUVER.destination, '', 0),
    length: 0,
    time: 0,
    begin_shape_index: last,
    end_shape_index: last,
  };
  return {
    shape: encodePolyline6(line),
    summary: { length: round(way.distanceM / 1000), time: round(way.distanceM / speed) },
    maneuvers: [...maneuvers, arrival],
  };
}

/** Cuts a way where the street changes. Crossing a junction or a bit of driveway doesn't count. */
export function stretchesOf({ line, streets }: Way): Stretch[] {
  const stretches: Stretch[] = [];
  for (const [begin, street] of streets.entries()) {
    const metres = Math.hypot(...offsetMetres(pointOf(line[begin]), pointOf(line[begin + 1])));
    const last = stretches.at(-1);
    // After 200 m of one street, 8 m of driveway open a new stretch; the next piece finds it too
    // short and takes it over, name and all, keeping its `begin`. Nameless streets in a row count
    // as one.
    if (last && (last.street.name === street.name || last.metres < SHORTEST_STRETCH_M)) {
      if (last.metres < SHORTEST_STRETCH_M) last.street = street;
      last.end = begin + 1;
      last.metres += metres;
    } else stretches.push({ street, begin, end: begin + 1, metres });
  }
  return stretches;
}

function turnAt(line: Way['line'], index: number): ManeuverType {
  const turn = bearing(line[index], line[index + 1]) - bearing(line[index - 1], line[index]);
  // Brings the difference into -180 to 180, right being positive. From 170 to -160 degrees it is
  // -330; 210 after adding 540, so 30 to the right. The 540 keeps the left side of `%` positive,
  // whose sign the result would take.
  const right = ((turn + 540) % 360) - 180;
  const size = Math.abs(right);
  if (size < 20) return MANEUVER.becomes;
  if (size < 45) return right > 0 ? MANEUVER.slightRight : MANEUVER.slightLeft;
  if (size < 135) return right > 0 ? MANEUVER.right : MANEUVER.left;
  return right > 0 ? MANEUVER.sharpRight : MANEUVER.sharpLeft;
}

function bearing(from: Way['line'][number] | undefined, to: Way['line'][number] | undefined): number {
  const [east, north] = offsetMetres(pointOf(from), pointOf(to));
  // East comes first, so north is 0, east 90 and west -90.
  return (Math.atan2(east, north) * 180) / Math.PI;
}

/** Marks the lanes that make the turn. */
function lanesFor(type: ManeuverType, { lanes }: Street) {
  // Other types get 0, which matches no lane, so they return none.
  const taken = type === MANEUVER.left ? 8 : type === MANEUVER.right ? 64 : 0;
  if (!lanes?.some((directions) => directions & taken)) return undefined;
  // For a left turn, lanes of 8 and 72 are both marked, as 72 contains 8; a lane of 64 keeps its
  // `directions` alone.
  return lanes.map((directions) => ({ directions, ...(directions & taken && { valid: taken, active: taken }) }));
}

/** Latitude first, six decimals, as Valhalla writes its shapes. */
export function encodePolyline6(line: readonly (readonly [lon: number, lat: number])[]): string {
  let text = '';
  let [lastLat, lastLon] = [0, 0];
  const write = (delta: number) => {
    // The sign moves to the lowest bit: 3 becomes 6, and -3 becomes 5.
    let value = delta < 0 ? ~(delta << 1) : delta << 1;
    // Five bits at a time, lowest first, with 32 added while more follow: a delta of 100 is 200
    // here and gives "gE".
    for (; value >= 32; value >>= 5) text += String.fromCharCode((32 | (value & 31)) + 63);
    text += String.fromCharCode(value + 63);
  };
  for (const [lon, lat] of line) {
    // Rounded before subtracting, so that rounding errors don't add up along the line.
    const [wholeLat, wholeLon] = [Math.round(lat * 1e6), Math.round(lon * 1e6)];
    write(wholeLat - lastLat);
    write(wholeLon - lastLon);
    [lastLat, lastLon] = [wholeLat, wholeLon];
  }
  return text;
}

/**
 * A missing point reads as 0, 0 instead of throwing, so indexes must stay within the line.
 */
const pointOf = ([lon, lat]: readonly [number, number] = [0, 0]): RoutePoint => ({ lat, lon });
const round = (value: number) => Math.round(value * 1000) / 1000;
