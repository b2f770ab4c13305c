/*
 * Checks the server's onboarding projection of a person and answers questions about it: whether
 * the phone is proved, which code challenge is open and how long the reply stays valid.
 * readPersonOnboarding comes first, since the other functions rely on the shape it has checked.
 * They keep no state and compare instants with server_time from the same reply, except
 * isPhoneProved, which takes the time from its caller.
 */
import { z } from 'zod';
import { instantOf } from '../../../localisation/dates';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { canonicalId } from '../../runtime/core/path_forms';
import { maybeText } from '../../ui_kit/format/wire_values';
import { personProfileSchema } from './person_profile';

export const evidenceSchema = z.object({
  id: z.string(),
  purpose: z.string(),
  subject_id: maybeText,
  subject_revision: z.number().nullish(),
  business_id: maybeText,
  profile_revision: z.unknown().optional(),
  sha256: z.unknown().optional(),
  decision: maybeText,
  reason: maybeText,
  valid_until: maybeText,
});

const applicationSchema = z.object({
  id: z.string(),
  role_kind: z.string(),
  country_code: maybeText,
  city_id: maybeText,
  state: maybeText,
  effective_state: maybeText,
  current_revision: z.int(),
  blockers: z.array(z.unknown()).nullish(),
  data: z.unknown().optional(),
});

/**
 * Keys not declared here are dropped by the parse, so a new server field has to be added before
 * other code can see it. The unknown ones are let through unchecked and read leniently later. More
 * than 100 evidence records or 50 applications fail the whole reply.
 */
const projectionSchema = z.object({
  actor_user_id: z.string(),
  server_time: maybeText,
  next_validity_boundary: maybeText,
  profile: z.object({ current_revision: z.int(), data: personProfileSchema }).nullish(),
  profile_seed: z.unknown().optional(),
  phone: z
    .object({
      required: z.boolean().nullish(),
      state: maybeText,
      verified: z.boolean().nullish(),
      valid_until: maybeText,
    })
    .nullish(),
  phone_challenge: z.unknown().optional(),
  real_phone_channel: z.unknown().optional(),
  portrait: z.object({ evidence_id: maybeText, current_revision: z.int().nullish() }).nullish(),
  evidence: z.array(evidenceSchema).max(100),
  applications: z.array(applicationSchema).max(50),
  working_blockers: z.array(z.unknown()).nullish(),
});

export type PersonOnboarding = z.output<typeof projectionSchema>;
export type RoleApplication = z.output<typeof applicationSchema>;
export type EvidenceRecord = z.output<typeof evidenceSchema>;

export function readPersonOnboarding(reply: unknown, actor: string): PersonOnboarding {
  const { data } = projectionSchema.safeParse(reply);
  // A reply of the wrong shape leaves data undefined, so it ends in the same error as a reply
  // about another person.
  if (data?.actor_user_id !== actor) throw new Error('ONBOARDING_ACTOR_BINDING_REQUIRED');
  return data;
}

export const profileRevision = (projection: PersonOnboarding | null): number =>
  projection?.profile?.current_revision ?? 0;

/** Without a connection nobody else says that a proof has lapsed. */
export const isPhoneProved = (projection: PersonOnboarding | null, now: number): boolean =>
  projection?.phone?.verified === true && !(instantOf(projection.phone.valid_until) <= now);

/** Judged on the server's clock. */
export function workPhoneExpired(projection: PersonOnboarding | null): boolean {
  // A verified phone is never reported as expired here, even when its state says EXPIRED.
  if (!projection?.phone || projection.phone.verified) return false;
  const { state, valid_until } = projection.phone;
  return state === 'EXPIRED' || instantOf(valid_until) <= instantOf(projection.server_time);
}

export function workPhoneUnverified(projection: PersonOnboarding | null): boolean {
  // Expiry is ruled out first, so a phone that is both lapsed and unverified counts as expired.
  if (!projection?.phone || projection.phone.verified || workPhoneExpired(projection)) return false;
  const isRequired = projection.working_blockers?.includes('EXACT_VERIFIED_PHONE_REQUIRED') === true;
  return projection.phone.state === 'FORMAT_VALID_NOT_VERIFIED' && isRequired;
}

/** Why the person gets no new tasks, if the phone is why. */
export function workPhoneTrouble(projection: PersonOnboarding | null): 'expired' | 'unverified' | null {
  if (workPhoneExpired(projection)) return 'expired';
  return workPhoneUnverified(projection) ? 'unverified' : null;
}

export const issuedChallengeSchema = z.object({
  challenge_id: z.string().regex(canonicalId),
  generation: z.unknown().optional(),
  deadline: z.string(),
});

const openChallengeSchema = issuedChallengeSchema.extend({
  profile_revision: z.int().min(1),
  generation: z.int().min(1),
  purpose: z.literal('PHONE_POSSESSION'),
  state: z.literal('AWAITING'),
});

export type PhoneChallenge = z.output<typeof issuedChallengeSchema> & { profile_revision: number };

/**
 * Returns the challenge only while a code for it can still be used: the phone is unverified, the
 * deadline lies ahead and the profile hasn't moved on. A challenge for revision 4 is dropped once
 * the profile is at revision 5.
 */
export function currentPhoneChallenge(projection: PersonOnboarding): PhoneChallenge | null {
  const sent = fieldsOf(projection.phone_challenge);
  const { data } = openChallengeSchema.safeParse(sent);
  if (!data || projection.phone?.verified || data.profile_revision !== profileRevision(projection)) return null;
  // Looks at the raw entry because the parsed one has already lost undeclared keys. The mere
  // presence of such a key, even with null, discards the challenge.
  if (['code', 'qr_payload', 'token', 'password'].some((secret) => secret in sent)) return null;
  return instantOf(data.deadline) > instantOf(projection.server_time) ? data : null;
}

/** A typed code belongs to one challenge. The page itself belongs to one person. */
export const phoneChallengeScope = (challenge: PhoneChallenge | null): string | null =>
  challenge && JSON.stringify([challenge.profile_revision, challenge.challenge_id, challenge.generation]);

export const validPhoneCode = (code: string): boolean => /^[0-9]{6}$/.test(code);

/** From the server's time of the reply to the first thing in it that lapses; infinite when nothing does. */
export function validityMs(projection: PersonOnboarding): number {
  // Only approved applications put a limit on validity; the dates of a draft or a rejected one are
  // ignored.
  const approved = projection.applications
    .filter(({ state }) => state === 'APPROVED')
    .map(({ data }) => fieldsOf(data));
  const instants = [
    projection.next_validity_boundary,
    projection.phone?.valid_until,
    fieldsOf(projection.phone_challenge).deadline,
    projection.evidence.find(({ id }) => id === projection.portrait?.evidence_id)?.valid_until,
    ...approved.flatMap((data) => [data.valid_until, fieldsOf(data.vehicle).capability_valid_until]),
  ];
  const now = instantOf(projection.server_time);
  // Instants already past and differences that aren't numbers fail the test above zero. With the
  // server at 10:00:00, a phone valid until 10:05:00 and a deadline of 09:59:00 give 300000 and
  // -60000, so the result is 300000.
  return Math.min(...instants.map((instant) => instantOf(instant) - now).filter((ms) => ms > 0));
}

export function thumbnailAddress(reply: unknown): string {
  const { content_base64, thumbnail_base64, content_type } = fieldsOf(reply);
  const content = content_base64 ?? thumbnail_base64;
  const isPicture = ['image/jpeg', 'image/png', 'image/webp'].includes(textOf(content_type));
  // The limit counts base64 characters, so 90,000 of them hold about 67,500 bytes of picture. The
  // type must be one of the three listed before it becomes part of the data address.
  if (typeof content !== 'string' || content.length > 90_000 || !isPicture) {
    throw new Error('ONBOARDING_THUMBNAIL_INVALID');
  }
  return `data:${content_type};base64,${content}`;
}
