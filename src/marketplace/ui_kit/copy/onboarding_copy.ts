/*
 * Merges the onboarding texts into one flat table with full catalogue keys, once at load, and
 * wraps a translate function so that this table is asked first.
 */
import type { AppLanguage } from '../../../localisation/languages';
import type { Translate } from '../../../localisation/text_keys';
import { findText, type TupleTable } from '../../texts/language_tuple';
import { PERSON_TEXTS } from './onboarding/person_texts';
import { EVIDENCE_PURPOSES, PLACE_TEXTS } from './onboarding/place_texts';
import { VEHICLE_TEXTS } from './onboarding/vehicle_texts';

/**
 * Turns a name into a full key: 'evidence.' rows aside, a row x under 'och.' becomes 'och.x'.
 */
const under = (prefix: string, table: TupleTable) =>
  Object.entries(table).map(([name, texts]) => [prefix + name, texts] as const);

/**
 * When two tables share a name, the later one wins.
 */
const ONBOARDING_TRANSLATIONS: TupleTable = Object.fromEntries([
  ...under('och.', { ...PERSON_TEXTS, ...VEHICLE_TEXTS, ...PLACE_TEXTS }),
  ...under('och.evidence.', EVIDENCE_PURPOSES),
  ...under('kelvo.cameraPurpose.', EVIDENCE_PURPOSES),
]);

/** Answers the onboarding keys itself and hands every other key to `t`. */
export function onboardingTranslate(language: AppLanguage, t: Translate): Translate {
  // Only a missing text falls through to t, as ?? lets an empty one stand.
  return (key) => findText(ONBOARDING_TRANSLATIONS, key, language) ?? t(key);
}
