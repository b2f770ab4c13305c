import { createStore } from 'zustand/vanilla';
import { enPassengerTexts } from '../localisation/passenger_texts/en';
import { normalizeAccessPhone, readFreePhone, readPhoneField } from './phone_habits';
import {
  canonicalizeMobilePhoneInput,
  canonicalizeRegistrationPhoneInput,
  reconcileMobilePhoneInput,
  registrationPhoneIdentityProfile,
  resolveAuthoritativePhoneIdentityProfile,
} from './phone_identity';
import { changePhone, type RegistrationForm, type RegistrationRefusal, refusalMessage } from './registration';

const profileOf = registrationPhoneIdentityProfile;

describe('a number typed for one country', () => {
  const mismatch = 'phone_country_mismatch';
  const invalid = 'phone_invalid';

  test.each([
    ['TJ', '', null],
    ['TJ', '12 345', null],
    ['TJ', '123 456 789', '+992123456789'],
    ['TJ', '992 123 456 789', '+992123456789'],
    ['TJ', '+992 12 345-67-89', '+992123456789'],
    ['TJ', '+7 123 456 78 90', mismatch],
    ['TJ', '7 123 456 78 90', mismatch],
    ['TJ', '1 123 456 78 90', mismatch],
    ['TJ', '123 456 78 90', invalid],
    ['TJ', 'abc', invalid],
    ['UZ', '(90) 123-45-67', '+998901234567'],
    ['UZ', '992 123 456 789', mismatch],
    ['RU', '7 123 456 78 90', '+71234567890'],
    ['RU', '8 123 456 78 90', invalid],
    ['US', '(212) 555-0123', '+12125550123'],
    ['US', '1-212-555-0123', '+12125550123'],
    [null, '123 456 789', 'phone_country_context_required'],
  ])('%s: "%s" is %s', (country, text, expected) => {
    const { ok, canonicalE164, error } = reconcileMobilePhoneInput(text, profileOf(country));
    expect(ok ? canonicalE164 : error).toBe(expected);
  });

  test('a finished number must have its full length, and "+" names a country of its own', () => {
    expect(canonicalizeMobilePhoneInput('12 345', profileOf('TJ'))).toMatchObject({
      ok: false,
      error: invalid,
      nationalNumber: '12345',
    });
    expect(canonicalizeRegistrationPhoneInput('+7 123 456 78 90', profileOf('TJ')).canonicalE164).toBe('+71234567890');
    expect(canonicalizeRegistrationPhoneInput('+999 123 456 78', profileOf('TJ')).error).toBe(
      'phone_country_context_required',
    );
  });
});

/** Every key in turn, as the field sees it: its kept text with one character more. */
const type = (text: string, country: string) =>
  [...text].reduce((kept, key) => readPhoneField(kept + key, profileOf(country)) ?? kept, '');

test.each([
  ['RU', '89123456789', '9123456789'],
  ['RU', '+79123456789', '9123456789'],
  ['RU', '79123456789', '9123456789'],
  ['RU', '8 (912) 345-67-89', '9123456789'],
  ['RU', '810 7 912 345 67 89', '9123456789'],
  ['TJ', '901234567', '901234567'],
  ['TJ', '+992901234567', '901234567'],
  ['TJ', '992901234567', '901234567'],
  ['TJ', '00992901234567', '901234567'],
  ['TJ', '8812345678', '881234567'],
  ['TJ', '9012345678', '901234567'],
  ['UZ', '998901234567', '901234567'],
  ['US', '12125550123', '2125550123'],
  ['US', '01112125550123', '2125550123'],
])('%s: the field takes "%s", typed or pasted, as %s', (country, text, national) => {
  expect(type(text, country)).toBe(national);
  const pasted = readPhoneField(text, profileOf(country));
  if (pasted !== null) expect(pasted).toBe(national);
});

test('a key that the field refuses is reported with what would count', () => {
  const form = createStore(() => ({ phone: '901234567' })) as unknown as RegistrationForm;
  const refused = changePhone(form, '9012345678', profileOf('TJ')) as RegistrationRefusal;
  expect(refusalMessage(refused, (key) => enPassengerTexts[key as keyof typeof enPassengerTexts])).toBe(
    'Use a number with +992 and 9 more digits.',
  );
  expect(changePhone(form, '9', null)).toMatchObject({ messageKey: 'auth.missingPhoneMessage' });
  expect(form.getState().phone).toBe('901234567');
});

test('the field refuses a pasted number of another country', () => {
  expect(readPhoneField('\u202a+45 12 34 56 78\u202c', profileOf('RU'))).toBeNull();
  expect(readPhoneField('+79123456789', profileOf('TJ'))).toBeNull();
  expect(readPhoneField('998901234567', profileOf('TJ'))).toBeNull();
});

test.each([
  ['(12) 345-67-89', 'TJ', '+992123456789'],
  ['8 (912) 345-67-89', 'RU', '+79123456789'],
  ['+999 123 456 78', null, '+99912345678'],
  ['\u202a+992 90\u2011123\u201145\u201167\u202c', 'RU', '+992901234567'],
  ['+012 345 678 9', 'TJ', null],
  ['+123 456', 'TJ', null],
  ['12.345', 'TJ', null],
])('the account of "%s" (%s) is sought under %s', (text, country, expected) => {
  expect(normalizeAccessPhone(text, profileOf(country))).toBe(expected);
});

test('free text takes the dialled form of its country', () => {
  expect(readFreePhone('8 912 345-67-89', profileOf('RU')).canonicalE164).toBe('+79123456789');
  expect(readFreePhone('\u202a+7 912 345-67-89\u202c', profileOf('TJ')).canonicalE164).toBe('+79123456789');
});

test.each([
  [{ country_code: 'tj', phone: { country_code: 'TJ', dial_code: ' +992 ' } }, 'TJ'],
  [{ country_code: 'TJ', phone: null }, undefined],
  [{ country_code: 'TJ', phone: { dial_code: '+992' } }, undefined],
  [{ country_code: 'TJ', phone: { country_code: 'TJ', dial_code: '+7' } }, undefined],
  [{ country_code: 'KZ', phone: { country_code: 'KZ', dial_code: '+7' } }, undefined],
])('the context %j vouches for %s', (context, country) => {
  expect(resolveAuthoritativePhoneIdentityProfile(context)?.countryCode).toBe(country);
});
