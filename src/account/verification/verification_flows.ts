import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { readReply } from '../../core_api/reply';
import { settleWrite } from '../../core_api/settle_write';
import type { TextKey } from '../../localisation/text_keys';
import { photoLibrary } from '../../platform/photo_library';
import { asItLooks } from '../../toolkit/copied_number';
import { createScreenStore, type ScreenStore } from '../../toolkit/screen/screen_store';
import {
  avatarFailureKey,
  formFromTruth,
  formKey,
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
  /** The key of the form as the server holds it; null after a write of which nothing is known. */
  savedKey: string | null;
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

/** Takes what the server holds. What is typed stays, unless a review has closed the form. */
async function takeTruth(screen: Verification): Promise<PassengerVerificationRecord> {
  const held = await recordOf(ridesAPI.getPassengerVerification());
  const { record, form, savedKey } = truth(held);
  screen.set({ record, savedKey, ...(isUnderReview(held) && { form }) });
  return held;
}

/**
 * The record that the next write goes out on. After one of which nothing is known the revision on the phone may be an
 * old one, which the server would refuse.
 */
async function currentRecord(screen: Verification): Promise<PassengerVerificationRecord | null> {
  if (screen.get().savedKey === null) await takeTruth(screen).catch(() => undefined);
  return screen.get().record;
}

const saveDraft = (form: PassengerVerificationForm, revision: number) =>
  recordOf(
    ridesAPI.savePassengerVerificationDraft({
      expected_revision: revision,
      first_name: form.firstName.trim(),
      last_name: form.lastName.trim(),
      residence_address: form.address.trim(),
      phone: asItLooks(form.phone),
    }),
  );

export async function saveVerification(screen: Verification, { send }: { send: boolean }): Promise<void> {
  const { form, record: shown, saving } = screen.get();
  if (!shown || saving || isUnderReview(shown)) return;
  if (!isFormValid(form)) return screen.set({ error: { key: 'passengerVerification.fieldsRequired' } });
  screen.set({ saving: true, error: null, noticeKey: null });
  const wantedKey = formKey(form);
  const noticeKey = send ? 'passengerVerification.submitted' : 'passengerVerification.draftSaved';
  const record = (await currentRecord(screen)) ?? shown;
  const isSaved = screen.get().savedKey === wantedKey;
  // An earlier press has got through after all, perhaps with other details.
  if (isUnderReview(record)) return screen.set({ saving: false, ...(send && isSaved && { noticeKey }) });
  const outcome = await settleWrite(
    async () => {
      const draft = isSaved && isDraft(record) ? record : await saveDraft(form, record.verification_revision);
      // Held at once: should the submit fail, the next try must name the draft's revision.
      screen.set(truth(draft));
      return send ? recordOf(ridesAPI.submitPassengerVerification(draft.verification_revision)) : draft;
    },
    async () => {
      const held = await takeTruth(screen);
      const isWanted = formKey(formFromTruth(held)) === wantedKey && (send ? isUnderReview(held) : isDraft(held));
      return isWanted ? held : null;
    },
  );
  if (outcome.isDone) return screen.set({ ...truth(outcome.result), noticeKey, saving: false });
  screen.set({
    saving: false,
    error: { key: 'passengerVerification.saveFailed', cause: outcome.failure },
    ...(!outcome.isKnown && { savedKey: null }),
  });
}

export async function uploadAvatar(screen: Verification): Promise<void> {
  if (screen.get().uploading) return;
  if ((screen.get().record?.verification_revision ?? 0) < 1) {
    return screen.set({ error: { key: 'passengerVerification.saveBeforeAvatar' } });
  }
  screen.set({ uploading: true, error: null });
  try {
    if (!(await photoLibrary.requestPermission())) {
      return screen.set({ error: { key: 'passengerVerification.photoPermission' } });
    }
    const photo = await photoLibrary.pickImage({ quality: 0.82, square: true });
    if (!photo) return;
    const before = await currentRecord(screen);
    // Without it a photo from before would pass for this one.
    if (screen.get().savedKey === null) throw new Error('verification_unread');
    const outcome = await settleWrite(
      () =>
        recordOf(
          ridesAPI.uploadPassengerAvatar({
            expectedRevision: before?.verification_revision ?? 0,
            uri: photo.uri,
            name: photo.fileName,
            mimeType: photo.mimeType,
          }),
        ),
      async () => {
        const held = await takeTruth(screen);
        return held.avatar_url && held.avatar_url !== before?.avatar_url ? held : null;
      },
    );
    if (outcome.isDone) return screen.set({ record: outcome.result, noticeKey: 'passengerVerification.avatarSent' });
    screen.set({ error: { key: avatarFailureKey(outcome.failure) } });
    if (!outcome.isKnown) screen.set({ savedKey: null });
  } catch (error) {
    screen.set({ error: { key: avatarFailureKey(error) } });
  } finally {
    screen.set({ uploading: false });
  }
}
