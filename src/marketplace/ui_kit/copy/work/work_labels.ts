/*
 * Turns raw codes, amounts, timestamps and catalogue texts into words for a working person.
 * workLabel tries an ordered list of rules, and the first that gives a text wins; what no rule
 * knows is shown as free text. Notices, blocker messages, references and translations build on
 * workLabel and add their own cases before or after it. One rule calls workLabel again, so a
 * catalogue text can itself get a plainer wording.
 */
import { enActionTexts } from '../../../../localisation/action_texts/en';
import { formatDateTime, readMoment } from '../../../../localisation/dates';
import { currencyNotConfirmed, formatCurrencyAmount } from '../../../../localisation/exact_money';
import type { AppLanguage } from '../../../../localisation/languages';
import { translate } from '../../../../localisation/translate';
import { findText } from '../../../texts/language_tuple';
import { MISSING, referenceLabel } from '../../format/labels';
import { blockerText, codesOf } from '../../recovery/eligibility';
import { catalogueText, type Translate } from '../language_from_t';
import { onboardingTranslate } from '../onboarding_copy';
import { OVERRIDES, REVIEW_MESSAGES, STATUS_KEYS, STATUS_LABELS } from './work_label_texts';
import { workText } from './work_text';

const MONEY = /^(-?\d+(?:\.\d+)?) ([A-Z]{3})$/;
const SHOPPER_TITLE = /^(?:Рыночный агент|Агент\s*№?\s*\d+|Market agent|Zemra agenti)$/i;
const SHOPPER_NAMES = /(?:Kelvo|Zemra)[ -]?Boy|Земра[ -]?Бой/gi;
/**
 * Needs an underscore, so that ordinary words in capitals aren't taken for codes.
 */
const CODE = /^[A-Z][A-Z_\d]*_[A-Z_\d]+$/;
const CODE_LIST = /^[A-Z_]+(?:, [A-Z_]+)+$/;
/**
 * A zone is required: '2024-03-05T07:09:00' names no definite moment and stays as written.
 */
const TIMESTAMPS = /\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(?:\.\d+)?(?:Z|[+-]\d{2}:\d{2})/g;
// In small letters "och" counts only as the start of a raw key: it is an everyday Uzbek word, and synthetic oil is real goods.
const TEST_MARKERS = [/^SYNTHETIC|\bOCH\b|\boch\.[A-Za-z]/, /NOT[_ ]OPERATIONAL/i];

const catalogueOf = (language: AppLanguage) => onboardingTranslate(language, (key) => translate(language, key));

/** Gives nothing for a text that it doesn't know. */
type Rule = (text: string, language: AppLanguage) => string | undefined;

const statusWord: Rule = (text, language) => {
  const key = STATUS_KEYS.get(text);
  return key && workText(language, key);
};

const money: Rule = (text, language) => {
  // Accepts the raw code and also the finished message in its default form, so that the latter is
  // put into the reader's language.
  if (text === 'currency_required' || text === currencyNotConfirmed()) return currencyNotConfirmed(language);
  const [, amount, currency] = MONEY.exec(text) ?? [];
  return amount && formatCurrencyAmount(amount, currency, { language });
};

const shopperTitle: Rule = (text, language) => (SHOPPER_TITLE.test(text) ? workText(language, 'zemra') : undefined);

const plainerWords: Rule = (text, language) => {
  const t = catalogueOf(language);
  // Compares with the catalogue in the reader's own language. A text already translated into
  // another one isn't recognised here.
  const key = Object.keys(OVERRIDES).find((row) => catalogueText(t, row) === text);
  return key && findText(OVERRIDES, key, language);
};

const statusLabel: Rule = (text, language) => findText(STATUS_LABELS, text, language);

const catalogueCode: Rule = (text, language) => {
  const known = ['kelvo.source.', 'kelvo.state.']
    .map((family) => catalogueText(catalogueOf(language), family + text))
    .find((found) => found && found !== text);
  return known && workLabel(known, language);
};

const codeList: Rule = (text, language) => {
  if (!CODE_LIST.test(text)) return undefined;
  const labels = text.split(', ').map((code) => statusLabel(code, language) ?? workText(language, 'unknown'));
  return labels.join(', ');
};

const timestamps: Rule = (text, language) => {
  const written = text.replace(TIMESTAMPS, (timestamp) => {
    const moment = readMoment(timestamp);
    // A timestamp that can't be read, such as one with month 13, gives the unknown wording while
    // the words around it stay.
    return moment ? formatDateTime(moment, language, { padded: true }) : workText(language, 'unknown');
  });
  // An unchanged text counts as no match, which lets the later rules see it.
  return written === text ? undefined : written;
};

const testData: Rule = (text, language) =>
  TEST_MARKERS.some((marker) => marker.test(text)) ? workText(language, 'test') : undefined;

const rawCode: Rule = (text, language) => (CODE.test(text) ? workText(language, 'unknown') : undefined);

/**
 * Order matters. SYNTHETIC_MARKET fits both of the last two rules and must reach testData first,
 * and rawCode stands last because it would swallow codes that earlier rules can name.
 */
const RULES = [
  statusWord,
  money,
  shopperTitle,
  plainerWords,
  statusLabel,
  catalogueCode,
  codeList,
  timestamps,
  testData,
  rawCode,
];

/** Any value as a working person reads it: a code, an amount, a timestamp, a catalogue text or free text. */
export function workLabel(value: unknown, language: AppLanguage): string {
  const text = String(value ?? '');
  // Must come before the empty check: [] turns into '' and would otherwise read as missing instead
  // of unknown.
  if (value && typeof value === 'object') return workText(language, 'unknown');
  if (text === '') return MISSING;
  for (const rule of RULES) {
    const label = rule(text, language);
    if (label) return label;
  }
  return referenceLabel(text.replace(SHOPPER_NAMES, workText(language, 'zemra')));
}

export function workNotice(text: string | null | undefined, language: AppLanguage): string {
  if (!text) return '';
  const label = workLabel(text, language);
  if (label.includes('A2 ')) return workText(language, 'funds');
  const saysNoOffers = /Нет действующих подходящих предложений|No current suitable offers/.test(label);
  return saysNoOffers ? workText(language, 'noOffers') : label;
}

function workMessage(code: string, language: AppLanguage, t: Translate): string {
  const review = findText(REVIEW_MESSAGES, code, language);
  if (review) return review;
  // The patterns cover whole families of codes, so several phone codes share one message.
  if (/PHONE|POSSESSION/.test(code)) return workText(language, 'phone');
  if (/A2|FUNDS|BANK_SOURCE/.test(code)) return workText(language, 'funds');
  const known = blockerText(t, code);
  return known ? workLabel(known, language) : workText(language, 'review');
}

/** `values` are codes and blocker records. */
export function workMessages(values: readonly unknown[], language: AppLanguage, t: Translate): string[] {
  const codes = values.flatMap(codesOf);
  // Duplicates are removed by message, not by code, and the first occurrence keeps its place.
  if (codes.length > 0) return [...new Set(codes.map((code) => workMessage(code, language, t)))];
  // Something was reported but bears no code, so it still asks for checking. An empty list, or one
  // of null and undefined alone, gives no message.
  return values.some((value) => value !== null && value !== undefined) ? [workText(language, 'review')] : [];
}

/** All test data bear one label, so the end of their reference tells them apart. */
export function workReferenceLabel(
  value: unknown,
  reference: string | number | null | undefined,
  language: AppLanguage,
): string {
  const label = workLabel(value, language);
  // '123456789012' gives '56789012'; a shorter reference is kept whole, and a missing one adds
  // nothing.
  const end = String(reference ?? '').slice(-8);
  return end && label === workText(language, 'test') ? `${label} · #${end}` : label;
}

/** The work look's wording of a catalogue text; the short action labels stay as they are. */
export function workTranslation(key: string, text: string, language: AppLanguage): string {
  // Comes first because an action label may also have a row in OVERRIDES, as 'kelvo.capability'
  // does.
  if (Object.hasOwn(enActionTexts, key)) return text;
  return findText(OVERRIDES, key, language) ?? workLabel(text, language);
}
