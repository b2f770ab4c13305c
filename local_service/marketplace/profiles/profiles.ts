import type { FastifyRequest } from 'fastify';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { changes } from '../ground/changes';
import { requireRevision } from '../ground/revisions';

export const ROOT = '/api/kelvo/onboarding';
export const APPROVAL_LIFE_MS = 365 * 24 * 3_600_000;

export type Write = { Body: Record<string, unknown> };
export type ProfileData = { full_name: string; phone: string; saved_addresses: unknown[] } & Record<string, unknown>;
export type Challenge = { id: string; generation: number; code: string; deadline: string; attempts: number };
export type Evidence = {
  id: string;
  purpose: string;
  thumbnail: string;
  sha256?: string;
  profile_revision?: number;
  /** The application or point that the photo belongs to. */
  subject_id?: unknown;
  subject_revision?: unknown;
  decision?: 'APPROVED' | 'REJECTED';
  reason?: string;
  valid_until?: string;
};

export type Profile = {
  current_revision: number;
  data: ProfileData;
  /** The number that was proved, which the profile may have left since. */
  provedPhone?: string;
  /** When the last proof of the phone ran out. */
  proofLapsedAt?: string;
  challenge?: Challenge;
  issuedChallenges: number;
  /** The newest first. */
  evidence: Evidence[];
  portrait?: { evidence_id: string; current_revision: number };
  /** Counts every change, also those that leave the revision as it is. */
  changeCount: number;
};

const create = () => new Map<string, Profile>();
/** By the person's id. */
export const profiles = (world: World): Map<string, Profile> => world.part(create);

export const isPhoneProved = (profile: Profile): boolean => profile.provedPhone === profile.data.phone;

export function profileChanged(world: World, personId: string, profile: Profile): void {
  profile.changeCount += 1;
  changes(world).wake(personId, personId, profile.changeCount);
}

/** The profile that a write names by its revision. */
export function namedProfile(world: World, request: FastifyRequest<Write>) {
  const { id } = passengerOf(world, request);
  const profile = profiles(world).get(id);
  if (!profile) throw new Refusal(409, { code: 'PERSON_PROFILE_REQUIRED' });
  requireRevision(request.body.profile_revision, profile.current_revision);
  return { profile, changed: () => profileChanged(world, id, profile) };
}

/** A challenge belongs to one revision, and ends with it. */
export function saveProfile(world: World, personId: string, data: ProfileData): Profile {
  const before = profiles(world).get(personId) ?? {
    current_revision: 0,
    issuedChallenges: 0,
    evidence: [],
    changeCount: 0,
  };
  const profile = { ...before, data, challenge: undefined, current_revision: before.current_revision + 1 };
  profiles(world).set(personId, profile);
  profileChanged(world, personId, profile);
  return profile;
}
