import { failureDetail } from '../../../core_api/api_failure';
import { serverNow } from '../../../core_api/server_clock';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { sendAgain } from '../../runtime/pages/send_again';
import { issuedChallengeSchema, profileRevision, validPhoneCode } from '../records/person_onboarding';
import {
  buyerProfileProblem,
  namesPerson,
  type PersonProfile,
  type ProfileProblem,
  settleBuyerProfileDraft,
} from '../records/person_profile';
import { confirmedAtSave, type SavedAddress, withDoubtfulPin } from '../records/saved_address';
import type { OnboardingPage } from './onboarding_page';
import { isReady, needsPersonSave, type OnboardingState } from './onboarding_state';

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

/** Where the buyer can mend it; null when that is an address. */
function sectionOf(problem: ProfileProblem, { person_country_code }: PersonProfile, hasProfile: boolean) {
  if (problem === 'city' || problem === 'address' || problem === 'point') return null;
  const isOfPhone = problem === 'phone' || (problem === 'country' && person_country_code !== '');
  return isOfPhone && hasProfile ? 'contact' : 'personal';
}

/** False, and the page says why, when a buyer's profile can't be sent. */
function passesBuyerCheck(page: OnboardingPage, profile: PersonProfile, withAddresses: boolean): boolean {
  const problem = buyerProfileProblem(profile, withAddresses, serverNow());
  if (!problem) return true;
  const { refusals, section, projection } = page.get();
  const mends = sectionOf(problem, profile, Boolean(projection?.profile));
  page.set({ notice: problem, refusals: refusals + 1, section: mends ?? section });
  return false;
}

type SaveOptions = {
  businessLook?: boolean;
  /** Asks about the pins of these addresses in place of the save, which then comes without it. */
  askAboutPins?: (addresses: SavedAddress[]) => void;
};

/** A page that doesn't show the addresses sends the server's own back. */
export async function saveProfile(
  page: OnboardingPage,
  { businessLook = false, askAboutPins }: SaveOptions = {},
): Promise<void> {
  const { form, section, projection } = page.get();
  const { isBuyer } = page;
  const before = projection?.profile?.data.saved_addresses ?? [];
  const withAddresses = isBuyer ? section === 'addresses' : !businessLook;
  const edited = isBuyer ? form.saved_addresses.map(confirmedAtSave) : form.saved_addresses;
  const saved_addresses = withAddresses ? edited : before;
  if (!(isBuyer ? passesBuyerCheck(page, { ...form, saved_addresses }, withAddresses) : namesPerson(form))) return;
  const doubtful = withDoubtfulPin(saved_addresses, before);
  if (askAboutPins && doubtful.length > 0) return askAboutPins(doubtful);
  const { full_name, phone, phone_country_code, person_country_code } = form;
  const body = {
    full_name,
    phone,
    phone_country_code,
    person_country_code,
    saved_addresses,
    expected_revision: profileRevision(projection),
    birth_date: form.birth_date.trim() || null,
    reason: page.reason,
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
      const { key } = unresolved;
      const { resumeSave } = page.keeping;
      const receipt = await sendAgain(
        page.owner.api,
        () => resumeSave(key, true),
        () => resumeSave(key, false),
      );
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
      page.set({ notice: null });
      const reply = await page.owner.api.issuePhoneChallenge({ profile_revision, reason: page.reason });
      if (!page.isLive() || needsPersonSave(page.get())) return;
      page.set({ challenge: { ...issuedChallengeSchema.parse(reply), profile_revision }, code: '' });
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

export const mayConfirmPhone = (state: OnboardingState): boolean => isReady(state) && validPhoneCode(state.code);

export async function confirmPhone(page: OnboardingPage): Promise<void> {
  const { challenge, code } = page.get();
  if (!challenge || !mayConfirmPhone(page.get())) return;
  const { profile_revision, challenge_id } = challenge;
  await page.run(async () => {
    page.set({ code: '', notice: null });
    try {
      await page.owner.api.confirmPhoneChallenge({ profile_revision, challenge_id, code, reason: page.reason });
    } catch (failure) {
      const refusal = withRefusalCode(failure);
      // The frame has no words for these codes, and would speak of the connection.
      if (refusal !== failure) page.set({ notice: 'codeRefused' });
      throw refusal;
    }
    page.set({ challenge: null });
  });
}
