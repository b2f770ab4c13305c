/*
 * Builds the sentences shown and spoken for a maneuver from its type, street and length, in
 * English, Russian or Spanish. Each language is one `Wording`: a phrase for each type and two
 * functions that add a street or a distance. `instructionTexts` picks the wording by the language
 * tag and the phrase by the type, then joins on the street where there is one. The phrase tables
 * are keyed by the type numbers, so a new type doesn't compile until all three languages word it.
 */
import type { Costing } from './street_graph';

/** Valhalla's maneuver types, as far as plain streets need them. */
export const MANEUVER = {
  start: 1,
  destination: 4,
  becomes: 7,
  continue: 8,
  slightRight: 9,
  right: 10,
  sharpRight: 11,
  sharpLeft: 14,
  left: 15,
  slightLeft: 16,
} as const;

export type ManeuverType = (typeof MANEUVER)[keyof typeof MANEUVER];

type Wording = {
  turns: Record<ManeuverType, string>;
  walk: string;
  onto: (turn: string, street: string) => string;
  /** Spoken after a turn. */
  goOn: (metres: number) => string;
};

const WORDINGS: Record<'en' | 'ru' | 'es', Wording> = {
  en: {
    turns: {
      [MANEUVER.start]: 'Drive',
      [MANEUVER.destination]: 'You have arrived at your destination',
      [MANEUVER.becomes]: 'Continue',
      [MANEUVER.continue]: 'Continue',
      [MANEUVER.slightRight]: 'Bear right',
      [MANEUVER.right]: 'Turn right',
      [MANEUVER.sharpRight]: 'Make a sharp right',
      [MANEUVER.sharpLeft]: 'Make a sharp left',
      [MANEUVER.left]: 'Turn left',
      [MANEUVER.slightLeft]: 'Bear left',
    },
    walk: 'Walk',
    // The pattern matches whole phrases: "Continue on Main Street", but "Turn right onto Main
    // Street". Whoever rewords one of these three must change the pattern too, or the phrase gets
    // "onto".
    onto: (turn, street) => `${turn} ${/^(Drive|Walk|Continue)$/.test(turn) ? 'on' : 'onto'} ${street}`,
    goOn: (metres) => `Continue for ${metres} meters.`,
  },
  ru: {
    turns: {
      [MANEUVER.start]: 'Начните движение',
      [MANEUVER.destination]: 'Вы прибыли на место',
      [MANEUVER.becomes]: 'Продолжайте движение',
      [MANEUVER.continue]: 'Продолжайте движение',
      [MANEUVER.slightRight]: 'Держитесь правее',
      [MANEUVER.right]: 'Поверните направо',
      [MANEUVER.sharpRight]: 'Резко поверните направо',
      [MANEUVER.sharpLeft]: 'Резко поверните налево',
      [MANEUVER.left]: 'Поверните налево',
      [MANEUVER.slightLeft]: 'Держитесь левее',
    },
    walk: 'Идите',
    // A colon spares the name its case ending.
    onto: (turn, street) => `${turn}: ${street}`,
    goOn: (metres) => `Продолжайте движение ${metres} м.`,
  },
  es: {
    turns: {
      [MANEUVER.start]: 'Conduzca',
      [MANEUVER.destination]: 'Ha llegado a su destino',
      [MANEUVER.becomes]: 'Continúe',
      [MANEUVER.continue]: 'Continúe',
      [MANEUVER.slightRight]: 'Manténgase a la derecha',
      [MANEUVER.right]: 'Gire a la derecha',
      [MANEUVER.sharpRight]: 'Gire bruscamente a la derecha',
      [MANEUVER.sharpLeft]: 'Gire bruscamente a la izquierda',
      [MANEUVER.left]: 'Gire a la izquierda',
      [MANEUVER.slightLeft]: 'Manténgase a la izquierda',
    },
    walk: 'Camine',
    onto: (turn, street) => `${turn} por ${street}`,
    goOn: (metres) => `Continúe ${metres} metros.`,
  },
};

/** The written and spoken texts of a maneuver in the language of a tag; English for a language without any. */
export function instructionTexts(
  { language, costing }: { language: string; costing: Costing },
  type: ManeuverType,
  street: string,
  lengthM: number,
) {
  // "es-MX" and "ES" both give "es"; "de" or an empty tag ends up with English.
  const primary = language.slice(0, 2).toLowerCase();
  const { turns, walk, onto, goOn } = WORDINGS[primary === 'ru' || primary === 'es' ? primary : 'en'];
  // A nameless street leaves the bare phrase, "Turn left.", and an arrival names no street even
  // when it is given one.
  const named = type !== MANEUVER.destination && street !== '';
  // On foot only the start is worded differently; the turns are the same for both.
  const turn = type === MANEUVER.start && costing === 'pedestrian' ? walk : turns[type];
  const instruction = `${named ? onto(turn, street) : turn}.`;
  const isTurn = type !== MANEUVER.start && type !== MANEUVER.destination;
  // Distances are spoken in tens of metres and never below 10: 87 m becomes 90, and 3 m, which
  // would round to 0, becomes 10. Start and arrival get no alert, as there is no turn to announce.
  return {
    instruction,
    verbal_transition_alert_instruction: isTurn ? instruction : undefined,
    verbal_pre_transition_instruction: instruction,
    verbal_post_transition_instruction:
      type === MANEUVER.destination ? undefined : goOn(Math.max(10, Math.round(lengthM / 10) * 10)),
  };
}
