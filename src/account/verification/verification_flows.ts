import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { readReply } from '../../core_api/reply';
import type { TextKey } from '../../localisation/text_keys';
import { photoLibrary } from '../../platform/photo_library';
import { createScreenStore, type ScreenStore } from '../../toolkit/screen/screen_store';
import {
  avatarFailureKey,
  formFromTruth,
  formKey,
  isAvatarRefused,
  isDraft,
  isFormValid,
  isUnderReview,
  type PassengerVerificationForm,
  type PassengerVerificationRecord,
  passengerVerificationRecord,
} from './verification_rules';

type VerificationState = {
  record: PassengerVerificationRecord | null;
  form: PassengerVerificationForm;
  /** The key of the form as it was last built from a record. */
  savedKey: string;
  loading: boolean;
  saving: boolean;
  uploading: boolean;
  /** The text of `key` shows unless `cause` has a message of its own. */
  error: { key: TextKey; cause?: unknown } | null;
  noticeKey: TextKey | null;
};

/** `loads` is the number of the latest load; only its answer is taken. */
export type Verification = ScreenStore<VerificationState> & { loads: number };

function truth(record: PassengerVerificationRecord | null) {
  const form = formFromTruth(record);
  return { record, form, savedKey: formKey(form) };
}

const recordOf = async (reply: Promise<unknown>): Promise<PassengerVerificationRecord> =>
  readReply(passengerVerificationRecord, await reply, 'passenger_verification_invalid');

/** A write's answer may be all that was lost, and the next write must name the revision that it made. */
const readAfterFailure = () => recordOf(ridesAPI.getPassengerVerification()).catch(() => null);

export const createVerification = (): Verification => ({
  ...createScreenStore<VerificationState>({
    ...truth(null),
    loading: true,
    saving: false,
    uploading: false,
    error: null,
    noticeKey: null,
  }),
  loads: 0,
});

export async function loadVerification(screen: Verification): Promise<void> {
  const load = ++screen.loads;
  screen.set({ loading: true, error: null });
  const outcome = await recordOf(ridesAPI.getPassengerVerification()).then(truth, (cause) => ({
    error: { key: 'passengerVerification.loadFailed' as const, cause },
  }));
  if (load === screen.loads) screen.set({ ...outcome, loading: false });
}

export async function saveVerification(screen: Verification, { send }: { send: boolean }): Promise<void> {
  const { form, savedKey, saving } = screen.get();
  let { record } = screen.get();
  if (!record || saving || isUnderReview(record)) return;
  if (!isFormValid(form)) return screen.set({ error: { key: 'passengerVerification.fieldsRequired' } });
  const noticeKey = send ? 'passengerVerification.submitted' : 'passengerVerification.draftSaved';
  screen.set({ saving: true, error: null, noticeKey: null });
  try {
    if (formKey(form) !== savedKey || !isDraft(record)) {
      record = await recordOf(
        ridesAPI.savePassengerVerificationDraft({
          expected_revision: record.verification_revision,
          first_name: form.firstName.trim(),
          last_name: form.lastName.trim(),
          residence_address: form.address.trim(),
          phone: form.phone.trim(),
        }),
      );
      // Held at once: should the submit fail, the next try must name the draft's revision.
      screen.set(truth(record));
    }
    if (send) record = await recordOf(ridesAPI.submitPassengerVerification(record.verification_revision));
    screen.set({ ...truth(record), noticeKey });
  } catch (cause) {
    const held = await readAfterFailure();
    const isSaved = held !== null && formKey(formFromTruth(held)) === formKey(form);
    if (isSaved) screen.set(truth(held));
    if (isSaved && (send ? isUnderReview(held) : isDraft(held))) screen.set({ noticeKey });
    else screen.set({ error: { key: 'passengerVerification.saveFailed', cause } });
  } finally {
    screen.set({ saving: false });
  }
}

export async function uploadAvatar(screen: Verification): Promise<void> {
  const revision = () => screen.get().record?.verification_revision ?? 0;
  if (screen.get().uploading) return;
  if (revision() < 1) return screen.set({ error: { key: 'passengerVerification.saveBeforeAvatar' } });
  screen.set({ uploading: true, error: null });
  try {
    if (!(await photoLibrary.requestPermission())) {
      return screen.set({ error: { key: 'passengerVerification.photoPermission' } });
    }
    const photo = await photoLibrary.pickImage({ quality: 0.82, square: true });
    if (!photo) return;
    const { uri, fileName: name, mimeType } = photo;
    const record = await recordOf(
      ridesAPI.uploadPassengerAvatar({ expectedRevision: revision(), uri, name, mimeType }),
    );
    screen.set({ record, noticeKey: 'passengerVerification.avatarSent' });
  } catch (error) {
    const held = isAvatarRefused(error) ? null : await readAfterFailure();
    if (held?.avatar_url && held.avatar_url !== screen.get().record?.avatar_url) {
      screen.set({ record: held, noticeKey: 'passengerVerification.avatarSent' });
    } else screen.set({ error: { key: avatarFailureKey(error) } });
  } finally {
    screen.set({ uploading: false });
  }
}
