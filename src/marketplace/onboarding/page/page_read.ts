import { type KelvoPendingIntent, PERSON_PROFILE_PATH } from '../../runtime/core/scope';
import type { KelvoOwner } from '../../runtime/owner';
import type { KelvoSessionState } from '../../runtime/pages/session';
import { buyerProfileFactsMatch } from '../../runtime/records/draft_forms';
import { errorCode } from '../../ui_kit/format/error_code';
import { readCountries } from '../records/list_page';
import {
  currentPhoneChallenge,
  type PersonOnboarding,
  phoneChallengeScope,
  profileRevision,
  readPersonOnboarding,
} from '../records/person_onboarding';
import {
  BLANK_PROFILE,
  type PersonProfile,
  type ProfileDraft,
  personProfileSchema,
  settleBuyerProfileDraft,
} from '../records/person_profile';
import { roleFormOf } from '../records/role_form';
import { isOutdated, type OnboardingState, type UnresolvedSave } from './onboarding_state';
import type { ProfileKeeping } from './profile_keeping';

type Page = {
  owner: KelvoOwner;
  actor: string;
  isBuyer: boolean;
  keeping: ProfileKeeping;
  get(): OnboardingState;
  set(change: Partial<OnboardingState>): void;
  draft(): ProfileDraft | null;
  keepDraft(draft: ProfileDraft | null): void;
};
type Account = KelvoSessionState['account'];

export const isProfileSave = (intent: KelvoPendingIntent | null): intent is KelvoPendingIntent =>
  intent?.method === 'PUT' && intent.path === PERSON_PROFILE_PATH;

const prefilled = (account: Account): PersonProfile => ({
  ...BLANK_PROFILE,
  full_name: account?.full_name ?? '',
  phone: account?.phone ?? '',
  person_country_code: account?.country_code ?? '',
  phone_country_code: account?.country_code ?? '',
});

/**
 * Reads all that the page shows and settles a journaled save. The returned function gives the new state from the form
 * as it is by then, so that nothing typed during the read is lost.
 */
export async function readPage(page: Page, account: Account, isCurrent: () => boolean) {
  const { api } = page.owner;
  async function own<T>(step: Promise<T>): Promise<T> {
    const result = await step;
    if (!isCurrent()) throw new Error('KELVO_READ_SUPERSEDED');
    return result;
  }
  const readProjection = async () => readPersonOnboarding(await own(api.personOnboarding()), page.actor);

  let projection = await readProjection();
  const countries = readCountries(await own(api.onboardingCountries()));
  let intent = await own(api.unsettled());
  const isFirst = page.get().projection === null;

  if (isFirst && !page.get().dirty) {
    const stored = await own(page.keeping.loadDraft().catch(() => page.set({ notice: 'storage' })));
    const profile = personProfileSchema.safeParse(stored?.profile).data;
    if (stored && profile) {
      page.set({ section: stored.section, editedAddress: stored.edit_address });
      page.keepDraft({ base_revision: stored.base_revision, profile });
    }
  }

  let unresolved: UnresolvedSave | null = null;
  let wasSaved = false;
  if (isProfileSave(intent)) {
    const { key, body } = intent;
    const answer = await own(
      page.keeping.resumeSave(key).then(
        (receipt) => ({ receipt }),
        (failure) => ({ code: errorCode(failure) }),
      ),
    );
    if ('receipt' in answer) {
      page.keepDraft(settleBuyerProfileDraft(page.draft(), body, answer.receipt, page.actor));
      page.set({ unresolved: null, pending: false });
      intent = null;
      wasSaved = true;
      projection = await readProjection();
    } else {
      const mayRetry = answer.code === 'PERSON_PROFILE_ORIGINAL_NOT_SENT_RETRY_AVAILABLE';
      unresolved = { key, body, mode: mayRetry ? 'retry' : 'waiting' };
    }
  }

  const pending = intent !== null;
  return (): Partial<OnboardingState> => {
    const isHeld = !pending && isHeldByServer(page.draft(), projection);
    if (isHeld) page.keepDraft(null);
    const state = page.get();
    const opensPersonal = page.isBuyer && isFirst && !state.dirty && !projection.profile;
    return {
      ...shownOver(state, projection, account),
      ...((wasSaved || isHeld) && afterProvedSave(state)),
      ...(opensPersonal && { section: 'personal' }),
      countries,
      pending,
      unresolved,
    };
  };
}

const isHeldByServer = (draft: ProfileDraft | null, projection: PersonOnboarding): boolean =>
  draft !== null &&
  profileRevision(projection) > draft.base_revision &&
  buyerProfileFactsMatch(draft.profile, projection.profile?.data);

function afterProvedSave({ dirty, section }: OnboardingState): Partial<OnboardingState> {
  if (dirty) return { notice: 'saved' };
  const closes = section === 'personal' || section === 'contact';
  return { notice: 'saved', editedAddress: null, section: closes ? null : section };
}

function shownOver(state: OnboardingState, projection: PersonOnboarding, account: Account): Partial<OnboardingState> {
  const revision = profileRevision(projection);
  const challenge = currentPhoneChallenge(projection);
  const keepsCode = challenge !== null && phoneChallengeScope(challenge) === phoneChallengeScope(state.challenge);
  return {
    projection,
    challenge,
    code: keepsCode ? state.code : '',
    stale: isOutdated({ ...state, projection }),
    ...(!state.dirty && { form: projection.profile?.data ?? prefilled(account), baseRevision: revision }),
    ...(!state.roleDirty && {
      roleForm: roleFormOf(
        projection,
        state.role,
        projection.profile?.data.person_country_code,
        state.roleForm.city_id,
      ),
    }),
  };
}
