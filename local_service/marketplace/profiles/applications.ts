/*
 * Holds the role applications of each person and the rules about them: which one a form
 * overwrites, what still blocks a submission, and how one is shown. The store is a map from person
 * to an array, and callers change that array and its applications directly. `blockersOf` serves
 * both the submission and the record, so the person sees the same obstacles that would refuse
 * them.
 */
import { z } from 'zod';
import {
  COURIER_EVIDENCE,
  PERSON_DOCUMENT,
  PORTRAIT,
} from '../../../src/marketplace/onboarding/records/evidence_purposes';
import type { World } from '../../world';
import { isPhoneProved, type Profile } from './profiles';

export const PHONE_REQUIRED = 'EXACT_VERIFIED_PHONE_REQUIRED';

/**
 * Unknown top-level fields are dropped, while `vehicle` keeps its extra ones.
 */
export const applicationForm = z.object({
  role_kind: z.enum(['BUSINESS_REPRESENTATIVE', 'STAFF_HELPER', 'COURIER', 'ZEMRA']),
  admission_scope: z.literal('MARKET').optional(),
  country_code: z.string().length(2),
  city_id: z.string().min(1),
  market_ids: z.array(z.string()).max(10),
  category_ids: z.array(z.string()).max(50),
  legal_capacity_declared: z.boolean(),
  handling_notes: z.string(),
  vehicle: z.looseObject({ year: z.int(), load_capacity_kg: z.string() }).optional(),
  license_number: z.string().optional(),
  license_country: z.string().optional(),
  license_expiry: z.string().optional(),
});

type ApplicationForm = z.output<typeof applicationForm>;

/**
 * `data` holds the form's fields together with what the reviewer added.
 */
export type Application = {
  id: string;
  state: 'DRAFT' | 'SUBMITTED' | 'APPROVED' | 'REJECTED';
  current_revision: number;
  data: ApplicationForm & { review_reason?: string; valid_until?: string };
};

const create = () => new Map<string, Application[]>();

/** The oldest first. */
export function applicationsOf(world: World, personId: string): Application[] {
  const all = world.part(create);
  const own = all.get(personId) ?? [];
  // The array is stored even while empty, so that what a caller pushes into it is not lost.
  all.set(personId, own);
  return own;
}

/**
 * A rejected application opens again for correction; the other two states are closed.
 */
export const isEditable = ({ state }: Application): boolean => state === 'DRAFT' || state === 'REJECTED';

/** A role has one application in a city; an admission to a market has one for each market that was asked for. */
export function savedOver(own: Application[], form: ApplicationForm): Application | undefined {
  const inCity = own.filter(({ data }) => data.role_kind === form.role_kind && data.city_id === form.city_id);
  // Returned whatever its state, so a form sent while the application is under review is refused
  // as not editable and does not start a second one.
  if (!form.admission_scope) return inCity[0];
  // The first market identifies an admission. If A is approved and B is a draft, a form for A
  // finds A, while a form for C takes over the draft of B; with no draft or rejected one left, a
  // new application is made.
  return inCity.find(({ data }) => data.market_ids[0] === form.market_ids[0]) ?? inCity.find(isEditable);
}

export function blockersOf(profile: Profile, { id, data }: Application): string[] {
  // Photos that await review count as well; only rejected ones are left out.
  const photos = profile.evidence.filter(({ decision }) => decision !== 'REJECTED');
  if (data.admission_scope) {
    // For an admission a photo counts only under the profile revision it was sent with: one from
    // revision 3 no longer helps when the profile is at 4.
    const current = photos.filter(({ profile_revision }) => profile_revision === profile.current_revision);
    const hasBoth = [PORTRAIT, PERSON_DOCUMENT].every((wanted) => current.some(({ purpose }) => purpose === wanted));
    return hasBoth ? [] : ['CURRENT_PERSON_PHOTO_REQUIRED'];
  }
  // A photo without a subject serves any application, and one with a subject serves only the
  // application it names.
  const lacks = (wanted: string) =>
    !photos.some(({ purpose, subject_id }) => purpose === wanted && (subject_id ?? id) === id);
  // The order matters, because a submission reports the first code only.
  return [
    !isPhoneProved(profile) && PHONE_REQUIRED,
    !data.legal_capacity_declared && 'LEGAL_CAPACITY_DECLARATION_REQUIRED',
    lacks(PERSON_DOCUMENT) && 'PERSON_DOCUMENT_REQUIRED',
    data.role_kind === 'COURIER' && [PORTRAIT, ...COURIER_EVIDENCE].some(lacks) && 'COURIER_EVIDENCE_REQUIRED',
  ].filter((code) => code !== false);
}

export function applicationRecord(world: World, profile: Profile, application: Application) {
  const { state, data } = application;
  // Lapsing is worked out on reading and never stored: `state` stays APPROVED, and the record
  // shows EXPIRED from the very moment of `valid_until`.
  const hasLapsed = state === 'APPROVED' && Date.parse(data.valid_until ?? '') <= world.clock.now();
  return {
    ...application,
    role_kind: data.role_kind,
    country_code: data.country_code,
    city_id: data.city_id,
    effective_state: hasLapsed ? 'EXPIRED' : state,
    blockers: isEditable(application) ? blockersOf(profile, application) : [],
  };
}
