import { createStore, type StoreApi } from 'zustand';
import type { MobileAppContext } from '../app_context/mobile_app_context';
import { failureDetail, failureStatus, isRequestFailure } from '../core_api/api_failure';
import { type CurrentUser, usersAPI } from '../core_api/endpoints/users_api';
import { readUntilAnswered } from '../core_api/read_until_answered';
import { settleWrite } from '../core_api/settle_write';
import type { TranslateText } from '../localisation/text_keys';
import { readFreePhone } from './phone_habits';
import { type PhoneIdentityProfile, resolveAuthoritativePhoneIdentityProfile } from './phone_identity';

export type ProfileFormState = {
  loading: boolean;
  saving: boolean;
  userId: string;
  fullName: string;
  /** As typed: a national number, or one led by "+". */
  phone: string;
  /** The country that a number without "+" is read for, fixed when its typing began. */
  phoneProfile: PhoneIdentityProfile | null;
};

export type ProfileForm = StoreApi<ProfileFormState>;

/** The passenger's id once the profile is complete, else what to tell them. */
export type ProfileOutcome = { passengerId: string } | { title: string; message: string } | null;

type RefreshContext = () => Promise<MobileAppContext | null>;

export const createProfileForm = (): ProfileForm =>
  createStore<ProfileFormState>()(() => ({
    loading: true,
    saving: false,
    userId: '',
    fullName: '',
    phone: '',
    phoneProfile: null,
  }));

export function changeProfilePhone(form: ProfileForm, phone: string, current: PhoneIdentityProfile | null): void {
  form.setState((before) => ({ phone, phoneProfile: before.phone === '' ? current : before.phoneProfile }));
}

/** What would be saved of the phone; null while it is no whole number. */
export function profilePhone({ phone, phoneProfile }: ProfileFormState, current: PhoneIdentityProfile | null) {
  return readFreePhone(phone, phoneProfile ?? current).canonicalE164;
}

/**
 * Reads the account and tells `settle` what follows. After a failure it goes on behind the form, where it leaves alone
 * what has been typed by then. Returns the function that ends it.
 */
export function loadProfile(
  form: ProfileForm,
  refresh: RefreshContext,
  t: TranslateText,
  settle: (outcome: ProfileOutcome) => void,
): () => void {
  let phoneProfile: PhoneIdentityProfile | null = null;
  let isWanted = true;
  const end = readUntilAnswered(
    async () => {
      // Only before the form shows: a context that is read again may lock the field that somebody types in.
      if (form.getState().loading) phoneProfile = resolveAuthoritativePhoneIdentityProfile(await refresh());
      const user = await usersAPI.getMe();
      if (isWanted) settle(takeAccount(form, user, phoneProfile));
      return true;
    },
    (failure) => {
      const isFirst = form.getState().loading;
      form.setState({ loading: false });
      if (isFirst) settle(failed(t, 'profile.complete.loadFailed', failure));
    },
  );
  return () => {
    isWanted = false;
    end();
  };
}

function takeAccount(form: ProfileForm, user: CurrentUser, phoneProfile: PhoneIdentityProfile | null): ProfileOutcome {
  const typed = form.getState();
  form.setState({ loading: false, userId: user.id ?? '' });
  if (typed.fullName !== '' || typed.phone !== '') return null;
  form.setState({ fullName: user.full_name ?? '', phone: user.phone ?? '', phoneProfile });
  return user.id && user.full_name && user.phone ? { passengerId: user.id } : null;
}

export async function saveProfile(
  form: ProfileForm,
  current: MobileAppContext | null,
  refresh: RefreshContext,
  t: TranslateText,
): Promise<ProfileOutcome> {
  if (form.getState().saving) return null;
  form.setState({ saving: true });
  try {
    const context = (await refresh()) ?? current;
    const { fullName, userId } = form.getState();
    const phone = profilePhone(form.getState(), resolveAuthoritativePhoneIdentityProfile(context));
    if (!fullName.trim() || !phone) {
      return { title: t('profile.complete.missingInfoTitle'), message: t('profile.complete.missingInfoBody') };
    }
    const wanted = { full_name: fullName.trim(), phone };
    const outcome = await settleWrite(
      () => usersAPI.updateMe(wanted),
      async () => {
        const user = await usersAPI.getMe();
        return user.full_name === wanted.full_name && user.phone === wanted.phone ? user : null;
      },
    );
    if (!outcome.isDone) throw outcome.failure;
    const passengerId = outcome.result.id || userId;
    return passengerId
      ? { passengerId }
      : { title: t('profile.complete.errorTitle'), message: t('profile.complete.savedMissingUserId') };
  } catch (error) {
    return failed(t, 'profile.complete.saveFailed', error);
  } finally {
    form.setState({ saving: false });
  }
}

function failed(
  t: TranslateText,
  key: `profile.complete.${'load' | 'save'}Failed`,
  error: unknown,
): { title: string; message: string } {
  const title = t('profile.complete.errorTitle');
  if (!isRequestFailure(error)) return { title, message: t(key) };
  const status = failureStatus(error);
  const detail = detailText(failureDetail(error));
  const message = t(`${key}WithDetails`)
    .replaceAll('{status}', () => (status === null ? '' : ` (${t('auth.httpStatus')} ${status})`))
    .replaceAll('{detail}', () => detail && `\n${detail}`);
  return { title, message };
}

/** The server explains itself in a text, or in a record with a code. */
function detailText(detail: unknown): string {
  const text = typeof detail === 'object' && detail !== null && 'code' in detail ? detail.code : detail;
  return typeof text === 'string' ? text : '';
}
