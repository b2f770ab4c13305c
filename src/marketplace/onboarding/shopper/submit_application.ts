/*
 * Takes one applicant from a filled-in form to an application under review, in a fixed order:
 * profile, photos, application, submission. Each step needs what the one before it produced: the
 * photos are tied to the profile revision, and the submission names the id and revision that the
 * saved application came back with. Progress is judged from what the server reports, first in
 * `current` and then in a fresh read after the photos.
 */
import { z } from 'zod';
import { fieldsOf } from '../../../toolkit/lenient_values';
import type { KelvoOwner } from '../../runtime/owner';
import { evidenceUpload } from '../../ui_kit/camera/photo_payload';
import { type PersonOnboarding, profileRevision, readPersonOnboarding } from '../records/person_onboarding';
import { isEditable } from '../records/role_form';
import {
  applicationFor,
  heldPhotos,
  isUnderReview,
  PHOTO_PURPOSES,
  type Submission,
  shopperApplications,
} from './application_form';

const FACTS = ['full_name', 'phone', 'phone_country_code', 'person_country_code', 'birth_date'] as const;
const applicationReceipt = z.object({ application_id: z.string().min(1), revision: z.int() });

type Sequence = Submission & {
  api: KelvoOwner['api'];
  /** Read just before. */
  current: PersonOnboarding;
  /** Asked before every step. */
  isCurrent: () => boolean;
};

/** Sends only what the server doesn't hold yet, so that a run that broke off can simply be run again. */
export async function submitSimpleZemra({ api, profile, market, photos, current, isCurrent }: Sequence): Promise<void> {
  // Ownership is checked again at each call, because the owner may change while an earlier request
  // is awaited. Call the server through this, never through `api` directly.
  function liveApi() {
    if (!isCurrent()) throw new Error('ONBOARDING_OWNER_CHANGED');
    return api;
  }
  if (isUnderReview(applicationFor(current, market.id))) return;

  const stored = current.profile?.data;
  let revision = profileRevision(current);
  if (!stored || FACTS.some((name) => stored[name] !== profile[name])) {
    const receipt = await liveApi().savePersonProfile({
      ...profile,
      saved_addresses: stored?.saved_addresses ?? [],
      expected_revision: revision,
      reason: 'Applicant submitted own Kelvo Boy profile',
    });
    // An unreadable revision becomes 0, which the check below refuses, so no photo is tied to a
    // revision that nobody confirmed.
    revision = z.int().catch(0).parse(fieldsOf(receipt).revision);
  }
  if (revision < 1) throw new Error('PERSON_PROFILE_RECEIPT_REQUIRED');

  for (const purpose of PHOTO_PURPOSES) {
    const photo = photos[purpose];
    // With no new photo, any photo held for this revision will do. With a new one, only a held
    // photo with the same hash spares the upload.
    if (heldPhotos(current, purpose, revision).some(({ sha256 }) => !photo || sha256 === photo.sha256)) continue;
    if (!photo) throw new Error('CURRENT_PERSON_PHOTO_REQUIRED');
    await liveApi().uploadPersonEvidence({
      profile_revision: revision,
      purpose,
      ...evidenceUpload(photo),
      reason: `Applicant submitted ${purpose}`,
    });
  }

  const fresh = readPersonOnboarding(await liveApi().personOnboarding(), current.actor_user_id);
  // One that is under review for another market of the city says nothing of this one.
  const application =
    applicationFor(fresh, market.id) ??
    shopperApplications(fresh).find(
      (one) => one.country_code === market.country_code && one.city_id === market.city_id && !isUnderReview(one),
    );
  if (isUnderReview(application)) return;
  if (!isEditable(application)) throw new Error('ROLE_REVIEW_STATE_INVALID');

  // A first application expects revision 0; an editable one is saved over at the revision just
  // read.
  const reply = await liveApi().saveRoleApplication({
    expected_revision: application?.current_revision ?? 0,
    role_kind: 'ZEMRA',
    admission_scope: 'MARKET',
    country_code: market.country_code,
    city_id: market.city_id,
    market_ids: [market.id],
    category_ids: [],
    legal_capacity_declared: false,
    handling_notes: '',
    reason: 'Applicant requested work at selected market',
  });
  const { data: saved } = applicationReceipt.safeParse(reply);
  if (!saved) throw new Error('ROLE_APPLICATION_RECEIPT_REQUIRED');
  await liveApi().submitRoleApplication(saved.application_id, {
    expected_revision: saved.revision,
    reason: 'Applicant submitted market application for Admin review',
  });
}
