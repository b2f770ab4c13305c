/*
 * Renders the language provider inside the commerce region provider, with a simulated phone and a
 * local test service behind them, and checks which title a person reads. `Title` hands the current
 * context value to `state`, through which the tests choose a language, and `start` waits until the
 * stored choice has been read. The phone is reset before each test and spies are restored after
 * it, while the service is shared by the whole file.
 */
import { act, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import type { LocalService } from '../../local_service/server';
import * as edition from '../core_api/edition_profile';
import { secureStore } from '../platform/secure_store';
import { phone, resetPhone } from '../test_kit/phone';
import { startTestService } from '../test_kit/service';
import { CommerceRegionProvider, useCommerceBrowsingCountry } from './commerce_region';
import { LanguagePreferenceProvider, type LanguagePreferenceState, useLanguagePreference } from './language_preference';
import { type AppLanguage, LANGUAGE_PREFERENCE_KEY } from './languages';
import { loadLanguageTexts, translate } from './translate';

let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(resetPhone);
afterEach(() => jest.restoreAllMocks());

/**
 * Replaced at each render of `Title`, so a test has to render before it chooses a language.
 */
let state: LanguagePreferenceState;

function Title({ browsing }: { browsing?: string }) {
  useCommerceBrowsingCountry(browsing, 'shop');
  state = useLanguagePreference();
  // The test id appears only once `ready` is true; the title may be on screen earlier, in the
  // language guessed from the phone, and `start` must not take that one.
  return <Text testID={state.ready ? 'title' : undefined}>{state.t('language.title')}</Text>;
}

const app = (browsing?: string) => (
  <CommerceRegionProvider>
    <LanguagePreferenceProvider>
      <Title browsing={browsing} />
    </LanguagePreferenceProvider>
  </CommerceRegionProvider>
);

/** The title as it stands when the stored choice has been read. */
async function start(): Promise<string> {
  render(app());
  return (await screen.findByTestId('title')).props.children;
}

/**
 * Gives the language on success and the error's message on failure, so a test can compare either
 * one without catching.
 */
const choose = (code: AppLanguage) => act(() => state.setLanguagePreference(code).catch((error) => error.message));

// Row by row: a stored code beats the phone's language; "es-ES" leads to Latin American Spanish by
// its prefix; the region RU beats the "en" of "en-RU"; a stored "ru-RU" is none of the five codes,
// so the phone's Tajik decides; German is not offered and ends in English.
test.each([
  ['uz', 'ru-RU', 'Til'],
  [null, 'es-ES', 'Idioma'],
  [null, 'en-RU', 'Язык'],
  ['ru-RU', 'tg-TJ', 'Забон'],
  [null, 'de-DE', 'Language'],
])('with %p stored, a phone set to %s starts with "%s" and writes nothing', async (stored, locale, title) => {
  phone.region.set({ languageTags: [locale] });
  if (stored) await secureStore.setItem(LANGUAGE_PREFERENCE_KEY, stored);
  expect(await start()).toBe(title);
  // Even the unusable "ru-RU" has to stay in the store: reading a preference never corrects it.
  expect(await secureStore.getItem(LANGUAGE_PREFERENCE_KEY)).toBe(stored);
});

test('a choice survives a restart, and one that can not be saved is taken back', async () => {
  await start();
  await choose('uz');
  await screen.findByText('Til');
  // The next tree starts with fresh component state, so "Til" can only come from the store.
  screen.unmount();
  expect(await start()).toBe('Til');

  // Only writing fails. The provider shows Russian first, then reads the store again, finds "uz"
  // there and passes the error on.
  jest.spyOn(secureStore, 'setItem').mockRejectedValue(new Error('disk full'));
  expect(await choose('ru')).toBe('disk full');
  await screen.findByText('Til');
});

test('a text comes from its language, else from English, else it is the key', async () => {
  await Promise.all([loadLanguageTexts('ru'), loadLanguageTexts('uz')]);
  expect(translate(' RU', 'menu.ratingCount.other')).toBe('{count} оценок');
  // Russian has no text of its own for this key and falls through to the English passenger layer,
  // while Uzbek has to hold every passenger key.
  expect(translate('ru', 'language.saveError')).toBe(translate('en', 'language.saveError'));
  expect(translate('uz', 'language.saveError')).not.toBe(translate('en', 'language.saveError'));
  expect(translate('fr', 'language.title')).toBe('Language');
  // "constructor" exists on the prototype of every plain object; only the own-property check in
  // `translate` keeps it from being returned as a text.
  expect(['pilot.status.NEW', 'constructor'].map((key) => translate('ru', key))).toEqual([
    'pilot.status.NEW',
    'constructor',
  ]);
});

describe('in the marketplace', () => {
  // A hint that is accepted as it stands; the refused cases below each change one field of it.
  const hint = {
    version: 1,
    country: 'TJ',
    city: 'Dushanbe',
    region: null,
    area: 'dushanbe',
    source: 'IP',
    supported: true,
  };
  const answerHint = (body: object) =>
    service.world.switches.add({ match: 'GET /api/context', refuse: { status: 200, body } });

  beforeEach(() => {
    // The namespace given here is the first part of the key under which the choice for a country
    // is stored.
    jest.spyOn(edition, 'kelvoProfile').mockReturnValue({ storageNamespace: 'shop' } as edition.KelvoEditionProfile);
  });

  test('each country has its own languages and keeps its own choice', async () => {
    answerHint(hint);
    await start();
    await screen.findByText('Забон');
    // Uzbek is one of the app's languages but is not to be had for this country, so the choice is
    // rejected and nothing changes.
    expect(await choose('uz')).toBe('LANGUAGE_CHANGE_UNAVAILABLE');
    await choose('en');
    await screen.findByText('Language');
    expect(await secureStore.getItem('shop_commerce_language_TJ')).toBe('en');
    expect(await secureStore.getItem(LANGUAGE_PREFERENCE_KEY)).toBeNull();

    // Browsing another country shows its language without touching the choice for TJ: back home
    // the saved English returns, not the Tajik it started with.
    screen.rerender(app('RU'));
    await screen.findByText('Язык');
    screen.rerender(app());
    await screen.findByText('Language');
  });

  // An undefined region drops out of the JSON, unlike the null of the good hint. Had a hint been
  // accepted, the title would be the Tajik one instead of the stored Uzbek.
  test.each([{ city: 'Dushanb%65' }, { region: undefined }, { area: 'moscow' }])(
    'a hint with %p is refused, and the language stays the app’s own',
    async (fault) => {
      answerHint({ ...hint, ...fault });
      await secureStore.setItem(LANGUAGE_PREFERENCE_KEY, 'uz');
      expect(await start()).toBe('Til');
    },
  );
});
