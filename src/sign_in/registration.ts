import { createStore, type StoreApi } from 'zustand';
import type { MobileAppContext } from '../app_context/mobile_app_context';
import { failureDetail, failureStatus, isRequestFailure } from '../core_api/api_failure';
import { authAPI } from '../core_api/endpoints/auth_api';
import { usersAPI } from '../core_api/endpoints/users_api';
import { recordIn } from '../core_api/reply';
import {
  getPassengerMobileDeviceBinding,
  getPassengerPushTokenAfterPermission,
} from '../core_api/session/device_binding';
import { connectionFailedText } from '../localisation/failure_text';
import { fillText } from '../localisation/fill_text';
import type { AppLanguage } from '../localisation/languages';
import type { TextKey, TranslateText } from '../localisation/text_keys';
import { phoneCrypto } from '../platform/crypto';
import { existingAccountEntryHint } from './existing_account_copy';
import { passengerRegistrationCopy } from './login_copy';
import { readPhoneField } from './phone_habits';
import {
  canonicalizeMobilePhoneInput,
  type PhoneIdentityProfile,
  resolveAuthoritativePhoneIdentityProfile,
} from './phone_identity';
import { registerOnce } from './registration_attempt';

/** What a person reads about a refused registration: the text of a key, or one of this area's own. */
export type RegistrationRefusal = { titleKey: TextKey } & (
  | { messageKey: TextKey; values?: Readonly<Record<string, string | number>> }
  | { message: string }
);

export const refusalMessage = (refusal: RegistrationRefusal, t: TranslateText): string =>
  'message' in refusal ? refusal.message : fillText(t(refusal.messageKey), refusal.values ?? {});

export type RegistrationState = {
  fullName: string;
  /** The national digits; the dial code stands beside the field. */
  phone: string;
  /** Whose numbers `phone` was typed as. */
  phoneCountry: string | null;
  submitting: boolean;
};

export type RegistrationForm = StoreApi<RegistrationState>;

export const createRegistrationForm = (): RegistrationForm =>
  createStore<RegistrationState>()(() => ({ fullName: '', phone: '', phoneCountry: null, submitting: false }));

/** A number typed for one country means nothing in another. */
export function followPhoneCountry(form: RegistrationForm, profile: PhoneIdentityProfile | null): void {
  const phoneCountry = profile?.countryCode ?? null;
  if (form.getState().phoneCountry !== phoneCountry) form.setState({ phoneCountry, phone: '' });
}

const missingPhone: RegistrationRefusal = {
  titleKey: 'auth.missingPhoneTitle',
  messageKey: 'auth.missingPhoneMessage',
};

/** Says which numbers count, once there is one to correct. */
const refusedPhone = (phone: string, profile: PhoneIdentityProfile | null): RegistrationRefusal =>
  phone && profile
    ? {
        titleKey: 'auth.phonePlaceholder',
        messageKey: 'auth.phoneRule',
        values: { dialCode: profile.dialCode, digits: profile.nationalNumberLength },
      }
    : missingPhone;

const loginFailed = (message: string): RegistrationRefusal => ({ titleKey: 'auth.loginFailedTitle', message });

/** The server hasn't said in which country the account would be. */
const missingCountry: RegistrationRefusal = {
  titleKey: 'auth.loginFailedTitle',
  messageKey: 'auth.networkErrorMessage',
};

/** Takes the field's whole new text. One that is refused leaves the number as it was, and is reported. */
export function changePhone(
  form: RegistrationForm,
  text: string,
  profile: PhoneIdentityProfile | null,
): RegistrationRefusal | null {
  const phone = readPhoneField(text, profile);
  if (phone !== null) {
    form.setState({ phone });
    return null;
  }
  return refusedPhone(text, profile);
}

const oneLine = (text: string): string => text.trim().replace(/\s+/g, ' ');

type AccountFields = {
  full_name: string;
  phone: string;
  country_code: string;
  country_context_source: string;
  country_context_resolution_id: string;
  language: AppLanguage;
  locale: string;
};

/**
 * Creates the passenger's account in the country that the server sees them in. Null when a registration runs already;
 * `refused` is null when the account stands and this phone is signed in to it.
 */
export async function registerPassenger(
  form: RegistrationForm,
  language: AppLanguage,
  refreshContext: () => Promise<MobileAppContext | null>,
): Promise<{ refused: RegistrationRefusal | null } | null> {
  const { submitting, phone, phoneCountry, fullName } = form.getState();
  if (submitting) return null;
  form.setState({ submitting: true });
  try {
    const context = await refreshContext();
    const profile = resolveAuthoritativePhoneIdentityProfile(context);
    if (!context || !profile) return { refused: missingCountry };
    const typedFor = profile.countryCode === phoneCountry ? profile : null;
    const number = canonicalizeMobilePhoneInput(phone, typedFor);
    if (!number.canonicalE164) return { refused: refusedPhone(phone, typedFor) };
    const name = oneLine(fullName);
    if (name.length < 2) return { refused: loginFailed(passengerRegistrationCopy[language].name) };
    const source = context.context_resolution?.trim().toLowerCase() ?? '';
    const resolutionId = (context.resolution_id || context.country_resolution?.resolution_id || '').trim();
    if (!['gps', 'dev_location_preset'].includes(source) || !resolutionId) return { refused: missingCountry };

    await createAccount({
      full_name: name,
      phone: number.canonicalE164,
      country_code: context.country_code,
      country_context_source: source,
      country_context_resolution_id: resolutionId,
      language,
      locale: context.locale || language,
    });
    // The account exists: should this fail, the owner of the context writes it again.
    await usersAPI
      .updateOperatingContext({ country_code: context.country_code, city_code: context.city_code })
      .catch(() => undefined);
    finishInBackground(language);
    return { refused: null };
  } catch (error) {
    return { refused: registrationRefusal(error, language) };
  } finally {
    form.setState({ submitting: false });
  }
}

/** Creates a buyer's account in the country they chose, and tells the new person's id. */
export async function registerBuyer(
  form: RegistrationForm,
  language: AppLanguage,
  profile: PhoneIdentityProfile | null,
): Promise<{ passengerId: string } | { refused: RegistrationRefusal } | null> {
  const { submitting, phone, phoneCountry, fullName } = form.getState();
  if (submitting) return null;
  if (!profile) return { refused: missingCountry };
  const typedFor = profile.countryCode === phoneCountry ? profile : null;
  const number = canonicalizeMobilePhoneInput(phone, typedFor);
  if (!number.canonicalE164) return { refused: refusedPhone(phone, typedFor) };
  const name = oneLine(fullName);
  if (name.length < 2) return { refused: loginFailed(passengerRegistrationCopy[language].name) };

  form.setState({ submitting: true });
  try {
    const reply = await createAccount({
      full_name: name,
      phone: number.canonicalE164,
      country_code: profile.countryCode,
      country_context_source: 'explicit',
      country_context_resolution_id: phoneCrypto.uuidv4(),
      language,
      locale: language,
    });
    finishInBackground(language);
    const passengerId = recordIn(reply, 'user')?.id;
    if (!passengerId) throw new Error('BUYER_CREATED_SESSION_REQUIRED');
    return { passengerId: String(passengerId) };
  } catch (error) {
    return { refused: registrationRefusal(error, language) };
  } finally {
    form.setState({ submitting: false });
  }
}

async function createAccount(fields: AccountFields): Promise<unknown> {
  const binding = await getPassengerMobileDeviceBinding();
  return registerOnce({ ...fields, ...binding });
}

/** The app's language wins over the one that the server keeps. */
export function syncProfileLanguage(language: AppLanguage): void {
  usersAPI.updateMe({ language }).catch(() => undefined);
}

function finishInBackground(language: AppLanguage): void {
  syncProfileLanguage(language);
  registerPushToken().catch(() => undefined);
}

async function registerPushToken(): Promise<void> {
  const token = await getPassengerPushTokenAfterPermission();
  if (!token) return;
  const { installation_id, app_package } = await getPassengerMobileDeviceBinding();
  await authAPI.registerMobilePushToken({ installation_id, app_package, expo_push_token: token });
}

function registrationRefusal(error: unknown, language: AppLanguage): RegistrationRefusal {
  if (!isRequestFailure(error)) return { titleKey: 'auth.loginFailedTitle', messageKey: 'auth.loginFailedMessage' };
  const status = failureStatus(error);
  if (status === null) return { titleKey: 'auth.networkErrorTitle', messageKey: 'auth.networkErrorMessage' };
  const hasAccount = status === 409 && failureDetail(error) === 'registration_unavailable';
  return loginFailed(hasAccount ? existingAccountEntryHint[language] : connectionFailedText[language]);
}
