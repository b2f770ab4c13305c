import type { ManeuverType } from '../../route_guidance/presentation/maneuver_presentation';
import { numberOrNull } from '../../toolkit/lenient_values';

/** Valhalla's maneuver types. */
const BY_TYPE = {
  arrive: [4, 5, 6, 35, 36],
  continue: [1, 2, 3, 7, 8, 17, 22, 25, 28, 29, 30, 31, 32, 33, 34],
  slightRight: [9],
  right: [10],
  sharpRight: [11],
  uTurnRight: [12],
  uTurnLeft: [13],
  sharpLeft: [14],
  left: [15],
  slightLeft: [16],
  keepRight: [18, 20, 23],
  keepLeft: [19, 21, 24],
  roundaboutEnter: [26],
  roundaboutExit: [27],
};

/** For a maneuver of no known type, by its English words; the first that fits holds. */
const BY_WORDS = {
  uTurn: ['u-turn', 'uturn'],
  sharpRight: ['sharp right'],
  sharpLeft: ['sharp left'],
  slightRight: ['slight right', 'bear right'],
  slightLeft: ['slight left', 'bear left'],
  keepRight: ['keep right', 'merge right'],
  keepLeft: ['keep left', 'merge left'],
  right: ['turn right'],
  left: ['turn left'],
  roundaboutEnter: ['roundabout'],
  continue: ['continue', 'head', 'proceed', 'drive', 'straight'],
};

const STATUS_ICONS = {
  'person-search': ['finding'],
  place: ['arrived'],
  'near-me': ['destination'],
  'directions-car': ['driver'],
  'check-circle': ['completed'],
};

export type StatusIcon = keyof typeof STATUS_ICONS;
type InstructionKey = `activeRide.nav.instruction.${keyof typeof BY_TYPE | keyof typeof BY_WORDS}`;

const firstWith = <Name extends string, Entry>(table: Record<Name, Entry[]>, fits: (entry: Entry) => boolean) =>
  (Object.keys(table) as Name[]).find((name) => table[name].some(fits)) ?? null;

const isIn = (text: string | null | undefined) => (words: string) => (text ?? '').toLowerCase().includes(words);

/** The maneuver in the app's language. The route's own wording is only matched, never shown. */
export function localizeTurnInstruction({
  maneuverType,
  instruction,
  t,
}: {
  maneuverType: ManeuverType;
  instruction: string | null | undefined;
  t: (key: InstructionKey) => string;
}): string | null {
  const type = numberOrNull(maneuverType);
  const name = firstWith(BY_TYPE, (listed) => listed === type) ?? firstWith(BY_WORDS, isIn(instruction));
  return name && t(`activeRide.nav.instruction.${name}`);
}

export const getStatusIcon = (title: string | null | undefined): StatusIcon | null =>
  firstWith(STATUS_ICONS, isIn(title));
