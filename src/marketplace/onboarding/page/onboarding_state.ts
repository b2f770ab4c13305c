import type { BuyerProfileDraft } from '../../runtime/records/draft_forms';
import type { OnboardingCountry } from '../records/list_page';
import { type PersonOnboarding, type PhoneChallenge, profileRevision } from '../records/person_onboarding';
import { BLANK_PROFILE, type PersonProfile, type ProfileProblem, personFactsMatch } from '../records/person_profile';
import { blankRole, type RoleForm } from '../records/role_form';

export type ProfileSection = NonNullable<BuyerProfileDraft['section']>;

/** A profile save that is journaled and not proved. "retry": the server says that it never arrived. */
export type UnresolvedSave = { key: string; body: unknown; mode: 'waiting' | 'retry' };

export type OnboardingState = {
  projection: PersonOnboarding | null;
  countries: OnboardingCountry[];

  /** Null is the index. */
  section: ProfileSection | null;
  editedAddress: string | null;

  form: PersonProfile;
  dirty: boolean;
  /** The server's revision that the form's edits stand on. */
  baseRevision: number;
  notice: ProfileProblem | 'saved' | 'storage' | 'codeRefused' | 'vehicle' | null;

  role: string | null;
  roleForm: RoleForm;
  roleDirty: boolean;

  running: boolean;
  loading: boolean;
  error: string | null;
  /** Counts the presses that ended in a problem or a failure. */
  refusals: number;
  /** The last write succeeded, and nothing was edited since. */
  savedOnServer: boolean;
  pending: boolean;
  unresolved: UnresolvedSave | null;
  /** The page must be read again before the next write. */
  stale: boolean;

  challenge: PhoneChallenge | null;
  code: string;
  cameraPurpose: string | null;
  /** The photo last asked for; its address is null until it has come. */
  preview: { id: string; address: string | null } | null;
};

export const INITIAL_STATE: OnboardingState = {
  projection: null,
  countries: [],
  section: null,
  editedAddress: null,
  form: BLANK_PROFILE,
  dirty: false,
  baseRevision: 0,
  notice: null,
  role: null,
  roleForm: blankRole(),
  roleDirty: false,
  running: false,
  loading: false,
  error: null,
  refusals: 0,
  savedOnServer: false,
  pending: false,
  unresolved: null,
  stale: false,
  challenge: null,
  code: '',
  cameraPurpose: null,
  preview: null,
};

export const isBusy = (state: OnboardingState): boolean => state.running || state.loading;

/** An unresolved save is being asked about, or can be sent again. Otherwise the frame offers the ways out of it. */
export const isSettling = (state: OnboardingState): boolean =>
  state.unresolved !== null && (state.unresolved.mode === 'retry' || isBusy(state));

export const hasEdits = (state: OnboardingState): boolean => state.dirty || state.roleDirty;

/** The server holds another profile than the one that the form's edits stand on. */
export const isOutdated = ({ dirty, projection, baseRevision }: OnboardingState): boolean =>
  dirty && projection !== null && profileRevision(projection) !== baseRevision;

export const isWriteBarred = (state: OnboardingState): boolean => isBusy(state) || state.pending || state.stale;

/** The server doesn't know yet who the phone and the photo belong to. Unsaved addresses don't matter for that. */
export const needsPersonSave = ({ projection, dirty, form }: OnboardingState): boolean =>
  !projection?.profile || (dirty && !personFactsMatch(form, projection.profile.data));

export const isReady = (state: OnboardingState): boolean => !needsPersonSave(state) && !isWriteBarred(state);
