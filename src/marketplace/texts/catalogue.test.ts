/*
 * Checks the marketplace texts from two sides: through `translate` after a language is loaded, and
 * through `readCatalogue` directly. The second way compares four languages with English key by
 * key. They must have the same keys, no blank text and the same fixed parts, and may repeat the
 * English wording only in narrow cases.
 */
import { enActionTexts } from '../../localisation/action_texts/en';
import { hasLanguageTexts, translate } from '../../localisation/translate';
import { loadMarketplaceTexts } from '../../test_kit/marketplace_texts';
import { readCatalogue } from './catalogue';

/** What no translation may change: fields, numbers and the names that stay in Latin letters. */
const fixedParts = (text = '') => [...new Set(text.match(/\{\w+\}|\d+|ORVA|Kelvo Boy|ZEMRA|DEV/g))].sort().join();

test('the texts come with the edition, for the language in use, above the passenger texts and action labels', async () => {
  // Before a load the key comes back as itself, so a missing text shows up as its own key.
  expect(translate('en', 'kelvo.back')).toBe('kelvo.back');
  const t = await loadMarketplaceTexts('tg');
  expect(['kelvo.back', 'kelvo.reconcile', 'kelvo.map.group.STORE_DECLINED'].map(t)).toEqual([
    'Бозгашт',
    'Санҷиш',
    'Рад шуд',
  ]);
  expect(t('language.title')).not.toBe('language.title');
  expect([hasLanguageTexts('en'), hasLanguageTexts('ru')]).toEqual([false, false]);
});

test('no key of the catalogue hides an action label', async () => {
  expect(Object.keys(await readCatalogue('en')).filter((key) => key in enActionTexts)).toEqual([]);
});

test.each([
  ['ru', 'Назад'],
  ['tg', 'Бозгашт'],
  ['es-419', 'Volver'],
  ['uz', 'Orqaga'],
] as const)('%s has every text in its own words, and the "Back" that it is known by', async (language, back) => {
  const [english, texts] = await Promise.all([readCatalogue('en'), readCatalogue(language)]);
  const keys = Object.keys(english);
  expect(Object.keys(texts).sort()).toEqual([...keys].sort());
  // Order and repeats don't count: "{n} of 5, {n}" and "5: {n}" both reduce to "5,{n}".
  expect(keys.filter((key) => !texts[key]?.trim() || fixedParts(texts[key]) !== fixedParts(english[key]))).toEqual([]);
  // Only the listed names and single words of two to six Latin letters, digits or underscores may
  // stay as in English.
  expect(
    keys.filter((key) => texts[key] === english[key] && !/^(ORVA Kelvo|Kelvo Boy|\w{2,6})$/.test(texts[key] ?? '')),
  ).toEqual([]);
  expect(texts['kelvo.back']).toBe(back);
});
