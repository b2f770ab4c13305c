import { failureDetail } from '../../../core_api/api_failure';
import { fieldsOf } from '../../../toolkit/lenient_values';
import type { CameraPhotoPayload } from '../../ui_kit/camera/photo_payload';
import { errorCode } from '../../ui_kit/format/error_code';
import { issuedChallengeSchema, profileRevision, thumbnailAddress, validPhoneCode } from '../records/person_onboarding';
import { buyerProfileProblem, settleBuyerProfileDraft } from '../records/person_profile';
import { confirmedAtSave } from '../records/saved_address';
import { type OnboardingPage, REASON } from './onboarding_page';
import { isBusy, isReady } from './onboarding_state';

/** Edits made while the save was on its way, and addresses that it didn't carry, stay a draft on the new revision. */
function settleSave(page: OnboardingPage, body: unknown, receipt: unknown): void {
  const left = settleBuyerProfileDraft(page.draft(), body, receipt, page.actor);
  page.keepDraft(left);
  page.set({
    unresolved: null,
    notice: 'saved',
    baseRevision: left?.base_revision ?? Number(fieldsOf(receipt).revision),
  });
}

export async function saveProfile(page: OnboardingPage): Promise<void> {
  const { form, section, editedAddress, projection } = page.get();
  const withAddresses = section === 'addresses';
  const saved_addresses = withAddresses
    ? form.saved_addresses.map((address) => (address.id === editedAddress ? confirmedAtSave(address) : address))
    : (projection?.profile?.data.saved_addresses ?? []);
  const problem = buyerProfileProblem({ ...form, saved_addresses }, withAddresses);
  if (problem) {
    const isPersonal = ['name', 'phone', 'country', 'birth'].includes(problem);
    page.set({ notice: problem, ...(isPersonal && { section: 'personal' }) });
    return;
  }
  const { full_name, phone, phone_country_code, person_country_code } = form;
  const body = {
    full_name,
    phone,
    phone_country_code,
    person_country_code,
    saved_addresses,
    expected_revision: profileRevision(projection),
    birth_date: form.birth_date.trim() || null,
    reason: REASON,
  };
  await page.run(async () => {
    const receipt = await page.owner.api.savePersonProfile(body);
    if (!page.isLive()) return;
    settleSave(page, body, receipt);
    if (withAddresses) page.set({ editedAddress: null });
    else if (!projection?.profile) page.set({ section: null });
  });
}

export async function retryBuyerProfileSave(page: OnboardingPage): Promise<void> {
  const { unresolved } = page.get();
  if (unresolved?.mode !== 'retry') return;
  await page.run(
    async () => {
      const receipt = await page.owner.api.resumeBuyerProfileSave(unresolved.key, true);
      if (page.isLive()) settleSave(page, unresolved.body, receipt);
    },
    { settles: true },
  );
}

export async function issue(page: OnboardingPage): Promise<void> {
  if (!isReady(page.get())) return;
  const profile_revision = profileRevision(page.get().projection);
  await page.run(
    async () => {
      const reply = await page.owner.api.issuePhoneChallenge({ profile_revision, reason: REASON });
      if (!page.isLive() || page.get().dirty) return;
      page.set({ challenge: { ...issuedChallengeSchema.parse(reply), profile_revision }, code: '', notice: null });
    },
    { readsAfter: false },
  );
}

/** A wrong code may be refused as `{accepted: false, code}`, without the usual `detail`. */
function withRefusalCode(failure: unknown): unknown {
  const response = fieldsOf(fieldsOf(failure).response);
  const { accepted, code } = fieldsOf(response.data);
  if (accepted !== false || typeof code !== 'string' || failureDetail(failure)) return failure;
  return Object.assign(new Error(code), { isAxiosError: true, response: { ...response, data: { detail: code } } });
}

export async function confirmPhone(page: OnboardingPage): Promise<void> {
  const { challenge, code } = page.get();
  if (!isReady(page.get()) || !challenge || !validPhoneCode(code)) return;
  const { profile_revision, challenge_id } = challenge;
  await page.run(async () => {
    page.set({ code: '' });
    try {
      await page.owner.api.confirmPhoneChallenge({ profile_revision, challenge_id, code, reason: REASON });
    } catch (failure) {
      throw withRefusalCode(failure);
    }
    page.set({ challenge: null });
  });
}

export function requestCapture(page: OnboardingPage, purpose: string): void {
  if (page.isLive() && isReady(page.get())) page.set({ cameraPurpose: purpose });
}

export async function upload(page: OnboardingPage, photo: CameraPhotoPayload): Promise<void> {
  const { cameraPurpose: purpose, projection } = page.get();
  if (!purpose) return;
  if (!isReady(page.get())) {
    // The photo can't go, and the camera would hide the notice that says why.
    page.closeCamera();
    return;
  }
  await page.run(() => {
    page.set({ cameraPurpose: null });
    return page.owner.api.uploadPersonEvidence({
      profile_revision: profileRevision(projection),
      purpose,
      content_base64: photo.content_base64,
      content_type: 'image/jpeg',
      sha256: photo.sha256,
      provenance: photo.capture_provenance,
      app_capture: photo.app_capture,
      reason: REASON,
    });
  });
}

export async function showEvidence(page: OnboardingPage, id: string): Promise<void> {
  if (!page.isLive() || isBusy(page.get())) return;
  page.set({ preview: null, error: null });
  try {
    const preview = thumbnailAddress(await page.owner.api.ownEvidenceThumbnail(id));
    if (page.isLive()) page.set({ preview });
  } catch (failure) {
    if (page.isLive()) page.set({ error: errorCode(failure) });
  }
}
