/*
 * Turns the loosely typed fields of one maneuver into the guidance record that the rest of the
 * program uses. Each field is read on its own, so a malformed one becomes null, undefined or empty
 * without spoiling the others. Lists and texts are bounded in size, and spoken cues are also
 * checked for control characters.
 */
import { type Fields, fieldsOf, isRecord, listOf, textOf } from '../../toolkit/lenient_values';
import type { RouteLane, RouteManeuverGuidance, RouteSign, RouteVerbalInstructions } from '../route_result';
import { pickBestStreetName } from './street_names';

const MAX_SIGN_TEXTS = 4;
const MAX_LANES = 10;
/**
 * The lowest eleven bits set, so lane directions from bit 1 up to bit 1024 pass.
 */
const MAX_LANE_MASK = 2047;
const MAX_TEXT_LENGTH = 2048;
// biome-ignore lint/suspicious/noControlCharactersInRegex: these would reach the speech engine
const UNSPEAKABLE = /[\u0000-\u0008\u000B\u000C\u000E-\u001F]/;

/** Reads what the guidance needs of a maneuver in the program's own field names; what is malformed is left out. */
export function normalizeTypedManeuverGuidance(maneuver: Fields, pointCount: number): RouteManeuverGuidance {
  return {
    beginShapeIndex: shapeIndex(maneuver.beginShapeIndex, pointCount),
    endShapeIndex: shapeIndex(maneuver.endShapeIndex, pointCount),
    maneuverType: readManeuverType(maneuver.maneuverType),
    modifier: textOf(maneuver.modifier),
    direction: textOf(maneuver.direction),
    streetName: pickBestStreetName(maneuver.streetName),
    roadName: pickBestStreetName(maneuver.roadName),
    beginStreetName: pickBestStreetName(maneuver.beginStreetName),
    sign: readSign(maneuver.sign),
    roundaboutExitCount: isCount(maneuver.roundaboutExitCount) ? maneuver.roundaboutExitCount : null,
    lanes: readLanes(maneuver.lanes),
    verbalInstructions: readVerbalInstructions(fieldsOf(maneuver.verbalInstructions)),
  };
}

const isWhole = (value: unknown): value is number => Number.isInteger(value);
/**
 * Zero is no count: an exit number starts at 1.
 */
const isCount = (value: unknown): value is number => isWhole(value) && value > 0;

/**
 * An index outside the line is dropped rather than clamped, since a clamped one would point at the
 * wrong place. With 5 points, 4 passes and 5 doesn't.
 */
function shapeIndex(value: unknown, pointCount: number): number | undefined {
  return isWhole(value) && value >= 0 && value < pointCount ? value : undefined;
}

/**
 * Strings pass unchanged; turning "10" into a number is left to whoever reads the type.
 */
function readManeuverType(value: unknown): number | string | null {
  return typeof value === 'number' || typeof value === 'string' ? value : null;
}

function readSign(value: unknown): RouteSign | null {
  if (!isRecord(value)) return null;
  // Unfit texts are filtered out before the cut, so they don't use up one of the four places.
  const texts = (list: unknown) =>
    listOf(list)
      .filter((text): text is string => typeof text === 'string' && text !== '' && text.length <= MAX_TEXT_LENGTH)
      .slice(0, MAX_SIGN_TEXTS);
  // A sign without usable texts still comes back as a record, with three empty lists.
  return { exits: texts(value.exits), branches: texts(value.branches), toward: texts(value.toward) };
}

function readLanes(value: unknown): RouteLane[] | null {
  const entries = listOf(value);
  // Too many lanes are refused whole, not shortened, because a shortened strip would show a road
  // that isn't there.
  if (entries.length === 0 || entries.length > MAX_LANES) return null;
  const lanes: RouteLane[] = [];
  for (const entry of entries) {
    const { directions, valid, active } = fieldsOf(entry);
    // One bad lane discards them all: leaving it out would shift its neighbours to the wrong
    // position.
    if (!isLaneMask(directions) || !isOptionalLaneMask(valid) || !isOptionalLaneMask(active)) return null;
    // Null and undefined both mean "not given"; only undefined goes on.
    lanes.push({ directions, valid: valid ?? undefined, active: active ?? undefined });
  }
  return lanes;
}

const isLaneMask = (value: unknown): value is number => isWhole(value) && value >= 0 && value <= MAX_LANE_MASK;
const isOptionalLaneMask = (value: unknown): value is number | null | undefined => value == null || isLaneMask(value);

function readVerbalInstructions(cues: Fields): RouteVerbalInstructions | null {
  const spoken = {
    alert: readCue(cues.alert),
    before: readCue(cues.before),
    after: readCue(cues.after),
    depart: readCue(cues.depart),
    arrive: readCue(cues.arrive),
  };
  // The multiCue flag says nothing without a cue to speak, so it doesn't keep the record alive.
  if (Object.values(spoken).every((cue) => cue === null)) return null;
  return { ...spoken, multiCue: typeof cues.multiCue === 'boolean' ? cues.multiCue : null };
}

function readCue(value: unknown): string | null {
  const cue = textOf(value).trim();
  // A cue that is too long or holds a control character is dropped whole, not repaired. Tabs and
  // line breaks inside it are allowed. The length is measured after trimming.
  return cue !== '' && cue.length <= MAX_TEXT_LENGTH && !UNSPEAKABLE.test(cue) ? cue : null;
}
