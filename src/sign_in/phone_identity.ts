import type { MobileAppContext } from '../app_context/mobile_app_context';
import { deviceLocales } from '../platform/locale';

export type PhoneIdentityProfile = {
  countryCode: 'US' | 'TJ' | 'UZ' | 'RU';
  dialCode: string;
  nationalNumberLength: number;
};

/** In the order in which country lists show them. */
export const PHONE_IDENTITY_PROFILES: readonly PhoneIdentityProfile[] = [
  { countryCode: 'US', dialCode: '+1', nationalNumberLength: 10 },
  { countryCode: 'TJ', dialCode: '+992', nationalNumberLength: 9 },
  { countryCode: 'UZ', dialCode: '+998', nationalNumberLength: 9 },
  { countryCode: 'RU', dialCode: '+7', nationalNumberLength: 10 },
];

export type PhoneInputError = 'phone_country_context_required' | 'phone_invalid' | 'phone_country_mismatch';

export type PhoneInputReconciliation = {
  /** Acceptable so far. */
  ok: boolean;
  complete: boolean;
  lockedPrefix: string;
  nationalNumber: string;
  /** Only of a complete number. */
  canonicalE164: string | null;
  error: PhoneInputError | null;
};

type Profile = PhoneIdentityProfile | null;

export const phoneDigits = (text: string): string => text.replace(/[^0-9]/g, '');

export const registrationPhoneCountryCodes = (): string[] =>
  PHONE_IDENTITY_PROFILES.map(({ countryCode }) => countryCode);

export function registrationPhoneIdentityProfile(countryCode: unknown): Profile {
  const code = String(countryCode ?? '')
    .trim()
    .toUpperCase();
  return PHONE_IDENTITY_PROFILES.find((profile) => profile.countryCode === code) ?? null;
}

type PhoneContext = {
  country_code?: unknown;
  phone?: { country_code?: unknown; dial_code?: unknown } | null;
};

/** The profile that the server's context vouches for: its country and its phone rule must agree. */
export function resolveAuthoritativePhoneIdentityProfile(context: MobileAppContext | PhoneContext | null): Profile {
  const profile = registrationPhoneIdentityProfile(context?.country_code);
  const dialCode = String(context?.phone?.dial_code ?? '').replace(/\s/g, '');
  const agrees = registrationPhoneIdentityProfile(context?.phone?.country_code) === profile;
  return profile && agrees && dialCode === profile.dialCode ? profile : null;
}

/** The server's country, else the one the phone is set to. */
export function suggestedAccessPhoneProfile(context: MobileAppContext | null = null): Profile {
  return (
    resolveAuthoritativePhoneIdentityProfile(context) ??
    registrationPhoneIdentityProfile(deviceLocales.locales()[0]?.regionCode)
  );
}

const isFullNumberOf = (profile: PhoneIdentityProfile, digits: string): boolean => {
  const dial = phoneDigits(profile.dialCode);
  return digits.length === dial.length + profile.nationalNumberLength && digits.startsWith(dial);
};

/** Reads a number of one country while it is being typed. */
export function reconcileMobilePhoneInput(
  input: string | null | undefined,
  profile: Profile,
): PhoneInputReconciliation {
  const lockedPrefix = profile?.dialCode ?? '';
  const refused = (error: PhoneInputError): PhoneInputReconciliation => ({
    ok: false,
    complete: false,
    lockedPrefix,
    nationalNumber: '',
    canonicalE164: null,
    error,
  });
  if (!profile) return refused('phone_country_context_required');

  const text = (input ?? '').trim();
  const digits = phoneDigits(text);
  if (text !== '' && digits === '') return refused('phone_invalid');

  const dial = phoneDigits(profile.dialCode);
  let nationalNumber = digits;
  if (text.startsWith('+')) {
    if (!digits.startsWith(dial)) return refused('phone_country_mismatch');
    nationalNumber = digits.slice(dial.length);
  } else if (isFullNumberOf(profile, digits)) {
    nationalNumber = digits.slice(dial.length);
  } else if (PHONE_IDENTITY_PROFILES.some((other) => other !== profile && isFullNumberOf(other, digits))) {
    return refused('phone_country_mismatch');
  }
  if (nationalNumber.length > profile.nationalNumberLength) return refused('phone_invalid');

  const complete = nationalNumber.length === profile.nationalNumberLength;
  const canonicalE164 = complete ? profile.dialCode + nationalNumber : null;
  return { ok: true, complete, lockedPrefix, nationalNumber, canonicalE164, error: null };
}

/** For a finished number: one that is still too short is refused. */
export function canonicalizeMobilePhoneInput(
  input: string | null | undefined,
  profile: Profile,
): PhoneInputReconciliation {
  const reading = reconcileMobilePhoneInput(input, profile);
  return reading.ok && !reading.complete ? { ...reading, ok: false, error: 'phone_invalid' } : reading;
}

/** A number led by "+" belongs to the country of its own dial code. */
export function canonicalizeRegistrationPhoneInput(
  input: string | null | undefined,
  profile: Profile,
): PhoneInputReconciliation {
  const text = (input ?? '').trim();
  if (!text.startsWith('+')) return canonicalizeMobilePhoneInput(text, profile);
  const international = text.replace(/[^+0-9]/g, '');
  const own = PHONE_IDENTITY_PROFILES.find(({ dialCode }) => international.startsWith(dialCode)) ?? null;
  return canonicalizeMobilePhoneInput(text, own);
}

export const accessPhonePlaceholder = (profile: Profile, fallback: string): string =>
  profile ? `${profile.dialCode} …` : fallback;
