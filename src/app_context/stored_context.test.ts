/*
 * Checks that a saved context comes back up to and including its age limit, that a stale one is
 * deleted as well as refused, and that a damaged record doesn't stop the next save.
 */
import { secureStore } from '../platform/secure_store';
import { resetPhone } from '../test_kit/phone';
import { type MobileAppContext, normalizeMobileAppContext } from './mobile_app_context';
import {
  loadStoredMobileAppContext,
  MOBILE_APP_CONTEXT_MAX_AGE_MS,
  MOBILE_APP_CONTEXT_STORAGE_KEY,
  persistMobileAppContext,
} from './stored_context';

const SAVED_AT = 1_750_000_000_000;
const context = normalizeMobileAppContext({
  country_code: 'UZ',
  country_name: 'Oʻzbekiston '.repeat(200),
  brand_code: 'ORVA',
  locale: 'uz-UZ',
  currency: { currency_code: 'UZS' },
}) as MobileAppContext;

beforeEach(resetPhone);
afterEach(() => jest.restoreAllMocks());

test.each([
  ['a day old', MOBILE_APP_CONTEXT_MAX_AGE_MS, context],
  ['older than a day', MOBILE_APP_CONTEXT_MAX_AGE_MS + 1, null],
  ['from before the clock was set back', -MOBILE_APP_CONTEXT_MAX_AGE_MS, context],
])('a context %s', async (_, age, expected) => {
  // Date.now is fixed at the moment of saving and then moved by `age`, which makes the limit exact
  // to the millisecond. The negative age reads the record before it was saved.
  const now = jest.spyOn(Date, 'now').mockReturnValue(SAVED_AT);
  await persistMobileAppContext(context);
  now.mockReturnValue(SAVED_AT + age);
  expect(await loadStoredMobileAppContext()).toEqual(expected);
  // The key is read straight from the secure store: gone if the context was refused, still there
  // if it was given.
  expect((await secureStore.getItem(MOBILE_APP_CONTEXT_STORAGE_KEY)) === null).toBe(expected === null);
});

test('a damaged record gives none and is replaced by the next context', async () => {
  await secureStore.setItem(MOBILE_APP_CONTEXT_STORAGE_KEY, '{"orvaSecureChunks":"ORVA_SECURE_CHUNKS_V1","parts":0}');
  expect(await loadStoredMobileAppContext()).toBeNull();
  await persistMobileAppContext(context);
  expect(await loadStoredMobileAppContext()).toEqual(context);
});
