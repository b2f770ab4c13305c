/*
 * Turns agents' messages and subjects into the passenger's language with the help of fixed tables.
 * A body is tried in a set order: whole verification letters, whole ride check texts, then the
 * phrases of the finance agent, the onboarding agent and reservations. The first kind that fits
 * decides, and a body that fits none comes back unchanged. Whole-text lookups ignore differences
 * in whitespace; phrase replacement doesn't.
 */
import { type AppLanguage, normalizeLanguage } from '../../localisation/languages';
import type { TranslateText } from '../../localisation/text_keys';
import {
  type AgentCopy,
  type AgentTable,
  agentSubjects,
  confirmationCopy,
  confirmationText,
  figureSentences,
  financePhrases,
  greetings,
  onboardingPhrases,
  reservationMarks,
  reservationPhrases,
  rideCheckTexts,
  verificationTexts,
} from './agent_text_tables';

const normalizeAgentText = (text: string) => text.replace(/\s+/g, ' ').trim();

const localizeText = (english: string, copy: AgentCopy, language: AppLanguage): string =>
  (language !== 'en' && copy[language]) || english;

/**
 * Each replacement works on the outcome of the one before, so a phrase that contains another has
 * to stand earlier in its table; otherwise part of it is already translated when its turn comes.
 */
const applyKnownPhraseReplacements = (text: string, table: AgentTable, language: AppLanguage): string =>
  Object.entries(table).reduce(
    (current, [phrase, copy]) => current.replaceAll(phrase, localizeText(phrase, copy, language)),
    text,
  );

function localizeFinanceDynamicCopy(text: string, language: AppLanguage): string {
  const sentences =
    language === 'en'
      ? text
      : figureSentences.reduce((current, { pattern, copy }) => current.replace(pattern, copy[language]), text);
  // A greeting must fill a paragraph of its own. The name runs to the last full stop of the line,
  // so 'Hi A. B.' yields 'A. B'. It is inserted by a function because '$' has a special meaning in
  // a replacement string.
  return sentences.replace(
    /(^|\r?\n\r?\n)Hi ([^\r\n]+)\.(?=\r?\n\r?\n|$)/g,
    (_, before: string, name: string) => before + greetings[language].replace('NAME', () => name.trim()),
  );
}

/** The company's agents write in English; a subject that isn't known stays as it is. */
export function localizePassengerAgentSubject(subject: string | null | undefined, language: string): string {
  const text = subject ?? '';
  const known = text.trim();
  const copy = Object.hasOwn(agentSubjects, known) && agentSubjects[known];
  return copy ? localizeText(known, copy, normalizeLanguage(language)) : text;
}

export function localizePassengerRideCheckAgentBody(body: string | null | undefined, t: TranslateText): string {
  const text = body ?? '';
  const known = normalizeAgentText(text);
  const key = Object.hasOwn(rideCheckTexts, known) && rideCheckTexts[known];
  return key ? t(key) : text;
}

/** An agent's message in the passenger's language as far as its sentences are known. */
export function localizePassengerAgentMessageBody(
  body: string | null | undefined,
  language: string,
  t: TranslateText,
): string {
  const text = body ?? '';
  const shown = normalizeLanguage(language);
  // The prefix goes for this comparison only; the branches further down look at the full text.
  const bare = text.replace(/^Onboarding Agent:\s*/i, '');
  if (verificationTexts.has(normalizeAgentText(text)) || verificationTexts.has(normalizeAgentText(bare))) {
    return localizeText(confirmationText, confirmationCopy, shown);
  }
  const rideCheck = localizePassengerRideCheckAgentBody(text, t);
  // Getting the same text back is the sign that no ride check text was recognised.
  if (rideCheck !== text) return rideCheck;
  if (text.startsWith('Finance Agent:')) {
    return localizeFinanceDynamicCopy(applyKnownPhraseReplacements(text, financePhrases, shown), shown);
  }
  if (text.startsWith('Onboarding Agent:')) return applyKnownPhraseReplacements(text, onboardingPhrases, shown);
  if (reservationMarks.some((mark) => text.includes(mark)))
    return applyKnownPhraseReplacements(text, reservationPhrases, shown);
  return text;
}
