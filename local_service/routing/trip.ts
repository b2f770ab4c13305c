/*
 * Tells found lines as a trip with legs, maneuvers, lengths, times and encoded shapes. Each line
 * is cut into stretches where the street beneath it changes; a stretch becomes one maneuver, typed
 * by the turn at its first point, and an arrival closes the leg. Lengths are metres while they are
 * added up and kilometres in the answer; times are seconds. The cut is remembered per line, so
 * asking for its stretches again costs nothing.
 */
import type { TownPoint } from '../map_packs/town';
import type { Point, TownCountry } from '../town/countries';
import { offsetMetres, type Street, streetMapOf } from '../town/street_map';
import { DRIVING_SPEED_MPS } from '../town/streets';
import { instructionTexts, MANEUVER, type ManeuverType } from './instructions';

export type Costing = 'auto' | 'pedestrian';
export type TripQuestion = { town: TownCountry; costing: Costing; language: string };

/** Part of a line that runs along one street, from the point at `begin` to the one at `end`. */
export type Stretch = { street: Street; begin: number; end: number; metres: number };

const WALKING_SPEED_MPS = 1.4;
const SHORTEST_STRETCH_M = 12;
const WIDE_STREETS = ['primary', 'secondary'];

/** A Valhalla `trip` over lines that each lead from one location to the next. */
export function tripOver(lines: readonly TownPoint[][], question: TripQuestion) {
  const legs = lines.map((line) => legOver(line, question));
  // Adds the rounded figures of the legs, so the total agrees with what they show. The outer
  // rounding removes floating-point dust.
  const sum = (field: 'length' | 'time') => round(legs.reduce((total, { summary }) => total + summary[field], 0));
  return {
    legs,
    summary: { length: sum('length'), time: sum('time') },
    units: 'kilometers',
    language: question.language,
    status: 0,
    status_message: 'Found route between points',
  };
}

function legOver(line: TownPoint[], { town, costing, language }: TripQuestion) {
  const speed = costing === 'pedestrian' ? WALKING_SPEED_MPS : DRIVING_SPEED_MPS;
  const stretches = stretchesOf(line, town);
  const maneuvers = stretches.map(({ street, begin, end, metres }, index) => {
    const before = stretches[index - 1];
    // A later stretch begins at index 1 or beyond, so the point has a neighbour on both sides for
    // `turnAt` to compare.
    const type = before ? turnAt(line, begin) : MANEUVER.start;
    return {
      type,
      ...instructionTexts(language, type, street.name, metres),
      street_names: street.name ? [street.name] : undefined,
      length: round(metres / 1000),
      time: round(metres / speed),
      begin_shape_index: begin,
      end_shape_index: end,
      lanes: before && costing === 'auto' ? lanesFor(type, before.street) : undefined,
    };
  });
  const last = line.length - 1;
  const arrival = {
    type: MANEUVER.destination,
    ...instructionTexts(language, MANEUVER.destination, '', 0),
    length: 0,
    time: 0,
    begin_shape_index: last,
    end_shape_index: last,
  };
  const metres = stretches.reduce((total, stretch) => total + stretch.metres, 0);
  return {
    shape: encodePolyline6(line),
    summary: { length: round(metres / 1000), time: round(metres / speed) },
    maneuvers: [...maneuvers, arrival],
  };
}

/**
 * Keyed by the array itself, not its content: an equal copy is cut anew, and a line changed after
 * the first call would keep its old stretches. The town isn't part of the key.
 */
const known = new WeakMap<readonly TownPoint[], Stretch[]>();

export function stretchesOf(line: readonly TownPoint[], town: TownCountry): Stretch[] {
  const stretches = known.get(line) ?? cutByStreet(line, town);
  known.set(line, stretches);
  return stretches;
}

/** Cuts a line where the street changes. Crossing a junction or a bit of driveway doesn't count. */
function cutByStreet(line: readonly TownPoint[], town: TownCountry): Stretch[] {
  const map = streetMapOf(town);
  const stretches: Stretch[] = [];
  for (let end = 1; end < line.length; end++) {
    const [a, b] = [pointOf(line[end - 1]), pointOf(line[end])];
    const metres = Math.hypot(...offsetMetres(a, b));
    // Looks up the street at the middle of the segment, since an end at a junction is equally near
    // to several streets.
    const middle = { lat: (a.lat + b.lat) / 2, lon: (a.lon + b.lon) / 2 };
    const street = map.nearest(middle)?.street ?? { name: '', kind: 'service' };
    const last = stretches.at(-1);
    // A stretch under 12 m takes in the next segment whatever its street. 5 m on A and then 40 m
    // on B give one stretch of 45 m on B.
    if (last && (last.street.name === street.name || last.metres < SHORTEST_STRETCH_M)) {
      // Must come before the metres are added: afterwards the short stretch could pass the limit
      // and keep its old street.
      if (last.metres < SHORTEST_STRETCH_M) last.street = street;
      last.end = end;
      last.metres += metres;
    } else stretches.push({ street, begin: end - 1, end, metres });
  }
  return stretches;
}

function turnAt(line: readonly TownPoint[], index: number): ManeuverType {
  const turn = bearing(line[index], line[index + 1]) - bearing(line[index - 1], line[index]);
  // Brings the difference into -180 up to below 180, with right as positive. From bearing 170 to
  // -170 the raw turn is -340; plus 540 is 200, minus 180 is 20 to the right. An exact turn back
  // gives -180 and counts as left.
  const right = ((turn + 540) % 360) - 180;
  const size = Math.abs(right);
  if (size < 20) return MANEUVER.becomes;
  if (size < 45) return right > 0 ? MANEUVER.slightRight : MANEUVER.slightLeft;
  if (size < 135) return right > 0 ? MANEUVER.right : MANEUVER.left;
  return right > 0 ? MANEUVER.sharpRight : MANEUVER.sharpLeft;
}

function bearing(from: TownPoint | undefined, to: TownPoint | undefined): number {
  // East comes first in `atan2`, which gives compass degrees: 0 is north, 90 east, -90 west.
  const [east, north] = offsetMetres(pointOf(from), pointOf(to));
  return (Math.atan2(east, north) * 180) / Math.PI;
}

/** The wide streets have a lane for each turn and one straight on, in Valhalla's bits. */
function lanesFor(type: ManeuverType, street: Street) {
  const [left, through, right] = [8, 2, 64];
  const taken = type === MANEUVER.left ? left : type === MANEUVER.right ? right : null;
  if (!taken || !WIDE_STREETS.includes(street.kind)) return undefined;
  // For a right turn the lanes are 8, 2 and 66. Just 66 shares a bit with 64, so the last lane
  // alone is marked, with 64 and not 66 as its valid direction.
  return [left, through, through | right].map((directions) => ({
    directions,
    ...(directions & taken ? { valid: taken, active: taken } : {}),
  }));
}

/** Latitude first, six decimals, as Valhalla writes its shapes. */
export function encodePolyline6(line: readonly TownPoint[]): string {
  let text = '';
  let [lastLat, lastLon] = [0, 0];
  const write = (delta: number) => {
    // Moves the sign into the lowest bit: 3 becomes 6 and -3 becomes 5.
    let value = delta < 0 ? ~(delta << 1) : delta << 1;
    // Writes five bits at a time, lowest first; the added 32 says that more follow. A delta of 20
    // is 40 here: 8 + 32 + 63 gives `g`, then 1 + 63 gives `@`.
    for (; value >= 32; value >>= 5) text += String.fromCharCode((32 | (value & 31)) + 63);
    text += String.fromCharCode(value + 63);
  };
  for (const [lon, lat] of line) {
    // Rounds before taking differences, so rounding errors don't add up along the line.
    const [wholeLat, wholeLon] = [Math.round(lat * 1e6), Math.round(lon * 1e6)];
    write(wholeLat - lastLat);
    write(wholeLon - lastLon);
    [lastLat, lastLon] = [wholeLat, wholeLon];
  }
  return text;
}

export const pointOf = ([lon, lat]: TownPoint = [0, 0]): Point => ({ lat, lon });
const round = (value: number) => Math.round(value * 1000) / 1000;
