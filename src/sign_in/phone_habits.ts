import { asItLooks, bareNumber } from '../toolkit/copied_number';
import {
  canonicalizeMobilePhoneInput,
  canonicalizeRegistrationPhoneInput,
  type PhoneIdentityProfile,
  type PhoneInputReconciliation,
  phoneDigits,
  reconcileMobilePhoneInput,
} from './phone_identity';

/** What people dial before a number at home. */
const TRUNK_PREFIX = { RU: ['8'], TJ: [], UZ: [], US: [] } as const;
/** What people dial in place of "+". */
const EXIT_PREFIXES = ['00', '810', '011'];

function dialledPrefixes({ countryCode, dialCode }: PhoneIdentityProfile): string[] {
  const dial = phoneDigits(dialCode);
  return [dial, ...TRUNK_PREFIX[countryCode], ...EXIT_PREFIXES.map((exit) => exit + dial)];
}

/**
 * A whole number as people dial it, such as "8 (912) 345-67-89" in Russia, without what they dial before it. Any other
 * text comes back unchanged.
 */
export function withoutDialledPrefix(text: string, profile: PhoneIdentityProfile | null): string {
  if (!profile || text.trim().startsWith('+')) return text;
  const digits = phoneDigits(text);
  const length = profile.nationalNumberLength;
  // The longest decides: Russia's "810 7 …" also begins with its "8".
  const [prefix] = dialledPrefixes(profile)
    .filter((dialled) => digits.startsWith(dialled))
    .sort((a, b) => b.length - a.length);
  return prefix !== undefined && digits.length === prefix.length + length ? digits.slice(prefix.length) : text;
}

/**
 * What a phone field holds after its text became `text`: the national digits as soon as they can be told, and until
 * then the beginning of a longer way to write the number. Null when no number of this country begins like that.
 */
export function readPhoneField(typed: string, profile: PhoneIdentityProfile | null): string | null {
  const text = asItLooks(typed);
  const reading = reconcileMobilePhoneInput(withoutDialledPrefix(text, profile), profile);
  if (reading.ok) return reading.nationalNumber;
  if (!profile) return null;
  const digits = phoneDigits(text);
  if (text.trim().startsWith('+')) return profile.dialCode.startsWith(`+${digits}`) ? `+${digits}` : null;
  const begins = dialledPrefixes(profile).some((prefix) => {
    return digits.startsWith(prefix) && digits.length < prefix.length + profile.nationalNumberLength;
  });
  return begins ? digits : null;
}

/** A finished number in free text, of this country or, led by "+", of any of the four. */
export function readFreePhone(text: string, profile: PhoneIdentityProfile | null): PhoneInputReconciliation {
  return canonicalizeRegistrationPhoneInput(withoutDialledPrefix(bareNumber(text), profile), profile);
}

/** The number under which an account is sought; one in international form may be of any country. */
export function normalizeAccessPhone(text: string, profile: PhoneIdentityProfile | null): string | null {
  const plain = bareNumber(text);
  if (plain.startsWith('+')) return /^\+[1-9][0-9]{6,14}$/.test(plain) ? plain : null;
  return canonicalizeMobilePhoneInput(withoutDialledPrefix(plain, profile), profile).canonicalE164;
}
