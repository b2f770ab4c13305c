/*
 * Turns a maneuver into what the guidance banner shows: an icon, a strip of lanes, a road label
 * and a signpost line. Icons and lane directions come from lookup tables keyed by Valhalla's
 * numbers. The labels all go through one filter that takes the first candidate that really names a
 * road, so their order decides what is shown. The signpost line is built last, against the
 * upcoming road label, so that the banner doesn't say the same thing twice.
 */
import type { TranslateText } from '../../localisation/text_keys';
import { numberOrNull } from '../../toolkit/lenient_values';
import type { RouteLane, RouteManeuver } from '../route_result';
import { cleanWhiteSpace, genericStreetWords } from './street_names';

/** Names of the banner's icon font. */
export type NavigationIcon =
  | 'straight'
  | 'place'
  | 'turn-slight-right'
  | 'turn-right'
  | 'turn-sharp-right'
  | 'u-turn-right'
  | 'u-turn-left'
  | 'turn-sharp-left'
  | 'turn-left'
  | 'turn-slight-left'
  | 'merge-type'
  | 'roundabout-right'
  | 'navigation';

export type ManeuverType = RouteManeuver['maneuverType'] | undefined;

/** Valhalla's maneuver types; what isn't here has no picture of its own. */
const MANEUVER_TYPES: ReadonlyArray<[icon: NavigationIcon, types: readonly number[]]> = [
  ['straight', [1, 2, 3, 7, 8, 17, 22]],
  ['place', [4, 5, 6]],
  ['turn-slight-right', [9, 18, 20, 23, 37]],
  ['turn-right', [10]],
  ['turn-sharp-right', [11]],
  ['u-turn-right', [12]],
  ['u-turn-left', [13]],
  ['turn-sharp-left', [14]],
  ['turn-left', [15]],
  ['turn-slight-left', [16, 19, 21, 24, 38]],
  ['merge-type', [25]],
  ['roundabout-right', [26, 27]],
];
/**
 * For these the counted exit may stand in when the sign gives none.
 */
const ROUNDABOUT_TYPES = [26, 27];

export function getNavigationManeuverIcon(maneuverType: ManeuverType): NavigationIcon {
  // The type may arrive as a numeric string, so "10" finds the same icon as 10.
  const type = numberOrNull(maneuverType);
  return MANEUVER_TYPES.find(([, types]) => type !== null && types.includes(type))?.[0] ?? 'navigation';
}

/**
 * Arrival is read from the icon table, so any type that is given the "place" icon there also
 * becomes an arrival.
 */
export const isNavigationArrivalManeuver = (maneuverType: ManeuverType): boolean =>
  getNavigationManeuverIcon(maneuverType) === 'place';

/** Valhalla's lane directions from left to right; 1 stands for none. */
const LANE_DIRECTIONS: ReadonlyArray<[bit: number, icon: NavigationIcon]> = [
  [256, 'u-turn-left'],
  [4, 'turn-sharp-left'],
  [8, 'turn-left'],
  [16, 'turn-slight-left'],
  [512, 'turn-slight-left'],
  [2, 'straight'],
  [32, 'turn-slight-right'],
  [1024, 'turn-slight-right'],
  [64, 'turn-right'],
  [128, 'turn-sharp-right'],
];
const MAX_LANES = 10;
/**
 * The bits from 2 to 1024; bit 1 is left out because "none" can't be combined with a direction.
 */
const MAX_LANE_MASK = 2046;

export type NavigationLane = { icons: Array<{ icon: NavigationIcon; active: boolean; valid: boolean }> };

/** One entry for each lane, or none at all when a lane is contradictory or none is highlighted. */
export function getNavigationLaneStrip(maneuver: Pick<RouteManeuver, 'lanes'> | null | undefined): NavigationLane[] {
  const lanes = maneuver?.lanes ?? [];
  // One contradictory lane hides the strip, since a strip with a gap would mislead about which
  // lane to take.
  if (lanes.length > MAX_LANES || !lanes.every(isConsistentLane)) return [];
  // A strip without any highlight wouldn't help the driver choose.
  if (!lanes.some((lane) => lane.active || lane.valid)) return [];
  // Each table bit found in the lane's mask gives an icon: 34 is 2 + 32 and shows straight and
  // slight right. The order is the table's, not the data's. A lane with directions of 1 matches no
  // entry and gets an empty list, which keeps the other lanes in position.
  return lanes.map(({ directions, active, valid }) => ({
    icons: LANE_DIRECTIONS.filter(([bit]) => directions & bit).map(([bit, icon]) => ({
      icon,
      active: Boolean((active ?? 0) & bit),
      valid: Boolean((valid ?? 0) & bit),
    })),
  }));
}

function isConsistentLane({ directions, active, valid }: RouteLane): boolean {
  const isMask = (mask: number) => Number.isInteger(mask) && mask >= 0 && mask <= MAX_LANE_MASK && mask % 2 === 0;
  // A highlight may only use directions the lane has. With directions 2 and active 8, the 8 is
  // left over and the lane is refused. An absent mask is fine.
  const isPart = (mask: number | null | undefined) => mask == null || (isMask(mask) && (mask & ~directions) === 0);
  return (directions === 1 || isMask(directions)) && isPart(active) && isPart(valid);
}

/** What a label may say without naming a road, in lower case. */
export const GENERIC_STREET_LABELS: ReadonlySet<string> = new Set([
  ...genericStreetWords,
  'улицы',
  ...['destination', 'the end', 'end', 'arrive', 'arrival', 'you have arrived'],
  ...['left', 'right', 'left side', 'right side', 'the left', 'the right', 'the left side', 'the right side'],
]);

export type RoadLabelCandidate = string | null | undefined | readonly (string | null | undefined)[];

/** The first text that names a road, or "". */
export function getNavigationRoadLabel(...candidates: RoadLabelCandidate[]): string {
  // Lists are opened one level deep in place, so their entries keep their rank among the other
  // candidates.
  for (const candidate of candidates.flat()) {
    if (typeof candidate !== 'string') continue;
    // White space goes first, then punctuation at both ends; a text made of nothing else becomes
    // empty and is skipped.
    const label = cleanWhiteSpace(candidate)
      .replace(/^[ ,.;:]+/, '')
      .replace(/[ ,.;:]+$/, '');
    // Only the whole label is compared: "Street" is skipped, "Rudaki Avenue" stays. The lower case
    // is for the comparison alone, and the label keeps its own spelling.
    if (label && !GENERIC_STREET_LABELS.has(label.toLowerCase())) return label;
  }
  return '';
}

type Maneuver = RouteManeuver | null | undefined;

/**
 * Uses the maneuver's own names and leaves the signs out.
 */
export const getStructuredNavigationRoadLabel = (maneuver: Maneuver): string =>
  getNavigationRoadLabel(maneuver?.streetName, maneuver?.roadName);

/** What the signs ahead will say comes before the name on the map. */
export const getUpcomingNavigationRoadLabel = (maneuver: Maneuver): string =>
  getNavigationRoadLabel(
    maneuver?.sign?.branches,
    maneuver?.beginStreetName,
    maneuver?.streetName,
    maneuver?.roadName,
    maneuver?.sign?.toward,
  );

/** The signpost line: which exit, and where it leads unless the road label says so already. */
export function getNavigationSignText(maneuver: Maneuver, translate: TranslateText): string {
  if (!maneuver) return '';
  // A type that can't be read becomes 0, which is no roundabout.
  const isRoundabout = ROUNDABOUT_TYPES.includes(numberOrNull(maneuver.maneuverType) ?? 0);
  // The exit written on the sign comes first, as with 12B over a count of 2.
  const exit =
    getNavigationRoadLabel(maneuver.sign?.exits) || (isRoundabout && maneuver.roundaboutExitCount?.toString());
  const toward = getNavigationRoadLabel(maneuver.sign?.toward);
  // With the road label M41 and a sign toward Hisor, the line reads "Exit 12B · Hisor". Without a
  // street name the road label falls back to Hisor, and the second part is dropped.
  const parts = [
    exit && `${translate('activeRide.nav.exitNumber')} ${exit}`,
    toward !== getUpcomingNavigationRoadLabel(maneuver) && toward,
  ];
  // Missing parts are false or empty here, so no separator is left hanging.
  return parts.filter(Boolean).join(' · ');
}
