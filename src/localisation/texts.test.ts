/*
 * Holds the catalogues of four languages against the English one: the same keys, fields, numbers,
 * terms and line layout. Passenger, pilot and action texts are first merged into one record per
 * language. Most checks collect the offending keys and expect an empty list, so a failure names
 * the keys to look at.
 */
import {
  MOBILE_ACTION_COPY,
  MOBILE_ACTION_LANGUAGES,
  PASSENGER_PAYMENT_TRANSLATIONS,
  PASSENGER_TRANSLATIONS,
  PILOT_TRANSLATIONS,
} from './catalogues';
import type { AppLanguage } from './languages';

type Texts = Readonly<Record<string, string>>;

/**
 * Action texts are stored per key as a list with one place per language; a missing place becomes
 * an empty text, which the checks for empty texts then report.
 */
const actionTexts = (language: AppLanguage): Texts =>
  Object.fromEntries(
    Object.entries(MOBILE_ACTION_COPY).map(([key, texts]) => [
      key,
      texts[MOBILE_ACTION_LANGUAGES.indexOf(language)] ?? '',
    ]),
  );

const textsOf = (language: AppLanguage): Texts => ({
  ...PASSENGER_TRANSLATIONS[language],
  ...PILOT_TRANSLATIONS[language],
  ...actionTexts(language),
});
const english = textsOf('en');

/**
 * Sorted, because a translation may put its fields in another order; numbers are compared in the
 * order they stand.
 */
const fields = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort();
const numbers = (text: string) => text.match(/\d+/g) ?? [];
const latinTerms = (text: string) => [...new Set(text.match(/\b(SOS|XL|HTTP|OTP|ORVA)/g))].sort();
/** Lines that hold nothing but a field; the fare change fills them with whole sentences. */
const lineLayout = (text: string) => text.split('\n').map((line) => (/^\{\w+\}$/.test(line) ? line : 'words'));

test('no English text is empty', () => {
  expect(Object.values(english).filter((text) => text.trim() === '')).toEqual([]);
});

describe.each(['ru', 'tg', 'es-419', 'uz'] as const)('%s', (language) => {
  const translated = textsOf(language);
  // Compares through JSON because the readers return new arrays, which are never equal by
  // identity.
  const differing = (read: (text: string) => unknown) =>
    Object.keys(translated).filter(
      (key) => JSON.stringify(read(translated[key] ?? '')) !== JSON.stringify(read(english[key] ?? '')),
    );

  test('holds the English keys except those that stay English', () => {
    const missing = Object.keys(english).filter((key) => !(key in translated));
    // Only keys under these three prefixes may be missing.
    expect(missing.filter((key) => !/^(map\.offlineGate|language|auth)\./.test(key))).toEqual([]);
    expect(Object.keys(translated).filter((key) => !(key in english))).toEqual([]);
    expect(Object.keys(translated).filter((key) => translated[key]?.trim() === '')).toEqual([]);
  });

  test('keeps the fields, numbers, Latin terms and lines of the English texts', () => {
    expect(differing(fields)).toEqual([]);
    expect(differing(numbers)).toEqual([]);
    expect(differing(latinTerms)).toEqual([]);
    expect(differing(lineLayout)).toEqual([]);
  });

  test('says in its own words how a ride is paid', () => {
    const payment = Object.entries(PASSENGER_PAYMENT_TRANSLATIONS[language]);
    // The fixed count makes a payment key that was added or lost show up here.
    expect(payment).toHaveLength(46);
    expect(payment.filter(([key, text]) => text === english[key])).toEqual([]);
  });

  test('names the one who receives the goods differently for oneself and for an invited person', () => {
    expect(translated['kelvo.confirmSelf']).not.toBe(translated['kelvo.recipient.affirm']);
  });
});
