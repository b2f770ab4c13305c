/*
 * Takes in the photos that prove who a person is, serves their thumbnails and keeps track of the
 * working portrait. An upload is checked and shrunk, then put at the front of the profile's
 * evidence without a decision. An operation later approves or rejects it, and an approved portrait
 * becomes the current one at once. The person can also return to an approved portrait through the
 * reuse route.
 */
import { randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import { COURIER_EVIDENCE } from '../../../src/marketplace/onboarding/records/evidence_purposes';
import { requiredPerson } from '../../accounts/people';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import { sha256 } from '../../sha256';
import type { World } from '../../world';
import { shrunk } from '../goods/pictures';
import { requireRevision } from '../ground/revisions';
import { applicationsOf } from './applications';
import {
  APPROVAL_LIFE_MS,
  type Evidence,
  namedProfile,
  type Profile,
  profileChanged,
  profiles,
  ROOT,
  type Write,
} from './profiles';

/**
 * Two mebibytes, 2,097,152 bytes, counted after decoding from base64.
 */
const LARGEST_PHOTO = 2 * 1024 * 1024;
const THUMBNAIL_SIDE = 160;

const isApprovedPortrait = ({ purpose, decision }: Evidence) =>
  purpose === 'WORKING_PORTRAIT' && decision === 'APPROVED';

/**
 * The portrait has a revision of its own, which starts at 1 and rises with each change, even to
 * the same photo. Announcing the change is left to the caller.
 */
function setPortrait(profile: Profile, { id }: Evidence): void {
  profile.portrait = { evidence_id: id, current_revision: (profile.portrait?.current_revision ?? 0) + 1 };
}

export function registerEvidence(app: FastifyInstance, world: World): void {
  app.post<Write>(`${ROOT}/evidence`, async (request) => {
    const { profile, changed } = namedProfile(world, request);
    // Node's base64 decoding skips characters it does not know and does not throw, so damaged
    // content shows up only in the digest check below.
    const photo = Buffer.from(String(request.body.content_base64), 'base64');
    if (photo.length > LARGEST_PHOTO) throw new Refusal(422, { code: 'EVIDENCE_TOO_LARGE' });
    if (sha256(photo) !== request.body.sha256) {
      throw new Refusal(422, { code: 'EVIDENCE_DIGEST_MISMATCH' });
    }
    const { purpose, subject_id, subject_revision } = request.body;
    // A courier's photo belongs to one of the person's own applications, at the revision that the
    // client saw.
    if (COURIER_EVIDENCE.includes(String(purpose))) {
      const subject = applicationsOf(world, passengerOf(world, request).id).find(({ id }) => id === subject_id);
      if (!subject) throw new Refusal(404, { code: 'ROLE_APPLICATION_NOT_FOUND' });
      requireRevision(subject_revision, subject.current_revision);
    }
    // Only this thumbnail is stored; the full photo is dropped once the request ends.
    const thumbnail = shrunk(photo, THUMBNAIL_SIDE, 'EVIDENCE_IMAGE_INVALID').picture.toString('base64');
    const evidence = { id: randomUUID(), purpose: String(purpose), subject_id, subject_revision, thumbnail };
    // The profile's revision is noted because an admission accepts only photos sent under the
    // current one.
    const taken = { sha256: String(request.body.sha256), profile_revision: profile.current_revision };
    // Newest first, which the searches below depend on. The list holds 100 at most, so the 101st
    // photo pushes out the oldest.
    profile.evidence = [{ ...evidence, ...taken }, ...profile.evidence].slice(0, 100);
    changed();
    return { id: evidence.id };
  });

  app.get<{ Params: { id: string } }>(`${ROOT}/evidence/:id/thumbnail`, async (request) => {
    // Looks only among the person's own photos, so a foreign id is simply not found.
    const own = profiles(world).get(passengerOf(world, request).id)?.evidence;
    const evidence = own?.find(({ id }) => id === request.params.id);
    if (!evidence) throw new Refusal(404, { code: 'EVIDENCE_NOT_FOUND' });
    return { content_base64: evidence.thumbnail, content_type: 'image/jpeg' };
  });

  app.post<Write>(`${ROOT}/portrait/reuse-own-approved`, async (request) => {
    const { profile, changed } = namedProfile(world, request);
    // A person without a portrait must expect revision 0.
    requireRevision(request.body.expected_portrait_revision, profile.portrait?.current_revision ?? 0);
    // The first match is the most recently uploaded approved portrait.
    const approved = profile.evidence.find(isApprovedPortrait);
    if (!approved) throw new Refusal(409, { code: 'APPROVED_PORTRAIT_REQUIRED' });
    setPortrait(profile, approved);
    changed();
    return profile.portrait;
  });

  world.operations.add(
    'market_photo_review',
    "Approves or rejects a person's newest photo that awaits review",
    { phone: '+992900000155', approve: true, reason: '' },
    ({ phone, approve, reason }) => {
      const { id } = requiredPerson(world, phone);
      const profile = profiles(world).get(id);
      // A missing decision means that the photo still awaits review.
      const evidence = profile?.evidence.find(({ decision }) => !decision);
      if (!profile || !evidence) throw new Refusal(404, 'No photo of this person awaits review.');
      evidence.decision = approve ? 'APPROVED' : 'REJECTED';
      evidence.reason = reason;
      if (approve) evidence.valid_until = world.clock.iso(APPROVAL_LIFE_MS);
      // Must follow the decision above, since the check reads it. Other purposes and rejected
      // photos leave the portrait alone.
      if (isApprovedPortrait(evidence)) setPortrait(profile, evidence);
      profileChanged(world, id, profile);
      return { evidence_id: evidence.id, decision: evidence.decision };
    },
  );
}
