/*
 * Sends a person's photos to the server and fetches the small picture of one already sent. The
 * camera is open while the page's state names a purpose: requestCapture sets it, upload takes it
 * and clears it. Whether a photo may go is asked both before the camera opens and before the
 * sending, as the state can change in between.
 */
import { type CameraPhotoPayload, evidenceUpload } from '../../ui_kit/camera/photo_payload';
import { errorCode } from '../../ui_kit/format/error_code';
import { COURIER_EVIDENCE } from '../records/evidence_purposes';
import { profileRevision, thumbnailAddress } from '../records/person_onboarding';
import { currentApplication } from '../records/role_form';
import type { OnboardingPage } from './onboarding_page';
import { isBusy, isReady, type OnboardingState } from './onboarding_state';

/**
 * Courier evidence belongs to an application, so it also needs one on the server and no unsaved
 * edits in the role form.
 */
export const mayCapture = (state: OnboardingState, purpose: string): boolean =>
  isReady(state) && (!COURIER_EVIDENCE.includes(purpose) || (!state.roleDirty && Boolean(currentApplication(state))));

/**
 * Does nothing if the photo couldn't be sent anyway.
 */
export function requestCapture(page: OnboardingPage, purpose: string): void {
  if (page.isLive() && mayCapture(page.get(), purpose)) page.set({ cameraPurpose: purpose });
}

/**
 * Sends the photo for the purpose that the camera was opened for; without one it does nothing.
 */
export async function upload(page: OnboardingPage, photo: CameraPhotoPayload): Promise<void> {
  const state = page.get();
  const purpose = state.cameraPurpose;
  if (!purpose) return;
  if (!mayCapture(state, purpose)) {
    // The photo can't go, and the camera would hide the notice that says why.
    page.closeCamera();
    return;
  }
  // Binds courier evidence to the application's id and revision. Other photos go without a
  // subject.
  const subject = COURIER_EVIDENCE.includes(purpose) ? currentApplication(state) : undefined;
  await page.run(() => {
    // The purpose has been read above, so the camera can close before the sending starts.
    page.set({ cameraPurpose: null });
    return page.owner.api.uploadPersonEvidence({
      profile_revision: profileRevision(state.projection),
      purpose,
      ...(subject && { subject_id: subject.id, subject_revision: subject.current_revision }),
      ...evidenceUpload(photo),
      reason: page.reason,
    });
  });
}

/**
 * Names the portrait's revision that the person has seen, or 0 if there is none.
 */
export async function reusePortrait(page: OnboardingPage): Promise<void> {
  const { projection } = page.get();
  if (!isReady(page.get())) return;
  await page.run(() =>
    page.owner.api.reuseOwnApprovedPortrait({
      profile_revision: profileRevision(projection),
      expected_portrait_revision: projection?.portrait?.current_revision ?? 0,
      reason: page.reason,
    }),
  );
}

/**
 * Opens the preview without an address first, then fills it in. Only a photo listed in the
 * person's own record is asked for.
 */
export async function showEvidence(page: OnboardingPage, id: string): Promise<void> {
  const state = page.get();
  if (!page.isLive() || isBusy(state) || !state.projection?.evidence.some((record) => record.id === id)) return;
  page.set({ preview: { id, address: null }, error: null });
  // Another preview may have been opened, or the page left, while the picture was loading; a late
  // answer or failure is then dropped.
  const isWanted = () => page.isLive() && page.get().preview?.id === id;
  try {
    const address = thumbnailAddress(await page.owner.api.ownEvidenceThumbnail(id));
    if (isWanted()) page.set({ preview: { id, address } });
  } catch (failure) {
    if (isWanted()) page.set({ error: errorCode(failure) });
  }
}
