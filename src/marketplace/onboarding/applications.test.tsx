/*
 * Runs the work applications of a market shopper and a courier against a local service started
 * afresh for each test. Some tests drive the drawn workspace as a person would, others call the
 * page objects directly, and both then compare the page's state with what the service has stored.
 * All of them share one `owner`, so a test has to sign in before it draws or opens a page, and the
 * cleanup has to log the owner out again.
 */
import '../../test_kit/marketplace_edition';
import { createHash } from 'node:crypto';
import { act, cleanupAsync, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { encode } from 'jpeg-js';
import { VENUES } from '../../../local_service/marketplace/goods/venues';
import { WORKBENCH_PEOPLE } from '../../../local_service/marketplace/ground/people';
import { workbenchPersonId } from '../../../local_service/marketplace/ground/workbench_people';
import { applicationsOf } from '../../../local_service/marketplace/profiles/applications';
import { profiles } from '../../../local_service/marketplace/profiles/profiles';
import type { LocalService } from '../../../local_service/server';
import { api, setAccessToken } from '../../core_api/core_client';
import { noConnection, refusal } from '../../test_kit/marketplace';
import { loadMarketplaceTexts } from '../../test_kit/marketplace_texts';
import { drawInApp } from '../../test_kit/render';
import { workbenchPerson } from '../../test_kit/seller';
import { startTestService } from '../../test_kit/service';
import { WorkVisualContext } from '../../visual_kit/shop/looks';
import { customerKelvo } from '../runtime/owner';
import { CameraCapture } from '../ui_kit/camera/camera_capture';
import { photoPayload } from '../ui_kit/camera/photo_payload';
import { OnboardingWorkspace } from './onboarding_workspace';
import { requestCapture, upload } from './page/evidence_writes';
import { OnboardingPage } from './page/onboarding_page';
import { maySaveRole, maySubmitRole, saveRoleDraft, submitRole } from './page/role_writes';
import { COURIER_EVIDENCE, PERSON_DOCUMENT, PORTRAIT } from './records/evidence_purposes';
import { blankRole } from './records/role_form';
import { ApplicationPage } from './shopper/application_page';

/**
 * Given to lookups that wait for answers from the service, which can outlast the library's default
 * wait.
 */
const PATIENT = { timeout: 10_000 };
/**
 * Two venues from the same country, in the order of the list. The second-market test further down
 * also relies on their being in one city.
 */
const [FIRST, SECOND] = VENUES.filter(({ town }) => town.countryCode === 'TJ') as [
  (typeof VENUES)[0],
  (typeof VENUES)[0],
];
/**
 * A town in another country; the type allows for there being none, hence the optional chaining
 * where it is used.
 */
const ABROAD = VENUES.find(({ town }) => town.countryCode !== 'TJ')?.town;
/**
 * Maps the role applied for to the workbench person who applies: the ZEMRA role belongs to
 * 'shopper'.
 */
const WORKERS = { COURIER: 'courier', ZEMRA: 'shopper' } as const;
const owner = customerKelvo();
let service: LocalService;
/**
 * Replaced by a test that opens a page, so that afterEach can close it even when the test fails
 * halfway.
 */
let closePage = () => {};

beforeEach(async () => {
  service = await startTestService();
});
// The order matters: screens and page go first, while the service still answers, then the mocks
// are lifted so that the logout runs on the real calls, and the service closes last.
afterEach(async () => {
  await cleanupAsync();
  closePage();
  closePage = () => {};
  jest.restoreAllMocks();
  await owner.runtime.logout();
  await service.close();
});

/**
 * Makes a real JPEG of 2 by 2 pixels at four bytes each, hence the 16 bytes. The digest is taken
 * from the encoded data, so another shade gives a photo with another digest.
 */
function photoOf(shade: number) {
  const { data } = encode({ width: 2, height: 2, data: Buffer.alloc(16, shade) });
  const digest = createHash('sha256').update(data).digest('hex');
  return photoPayload(data.toString('base64'), digest, '2026-01-01T10:00:00Z', 'CURRENT_APP_CAMERA');
}

const signIn = async (name: 'courier' | 'shopper') => setAccessToken((await workbenchPerson(service, name)).token);
/**
 * Reads the applications from the service's own world, not from the page, so a test sees what
 * really arrived.
 */
const sentBy = (name: 'courier' | 'shopper') => applicationsOf(service.world, workbenchPersonId(name));
/**
 * Runs an operation inside the service, such as a review, on the person picked out by phone
 * number. Entries in `input` come later and would override the phone.
 */
const operate = (operation: string, name: 'courier' | 'shopper', input = {}) =>
  service.world.operations.run(operation, { phone: WORKBENCH_PEOPLE[name].phone, ...input });

/**
 * Waits for a control that is enabled, not merely present, so a press can't land while the button
 * is still barred. The async act lets the work it sets off settle.
 */
async function press(name: string | RegExp, role = 'button') {
  const control = await screen.findByRole(role, { name, disabled: false }, PATIENT);
  await act(async () => void fireEvent.press(control));
}

async function draw(context: keyof typeof WORKERS) {
  const t = await loadMarketplaceTexts();
  await drawInApp(
    <WorkVisualContext value={{ role: context, language: 'en' }}>
      <OnboardingWorkspace
        owner={owner}
        context={context}
        initialRole={context}
        language="en"
        t={t}
        onBack={() => {}}
      />
    </WorkVisualContext>,
  );
}

/**
 * Signs in first and reads the generation afterwards, so that the runtime and the returned session
 * hold the one that belongs to this sign-in.
 */
async function enter(context: keyof typeof WORKERS) {
  await signIn(WORKERS[context]);
  const [actor, generation] = [workbenchPersonId(WORKERS[context]), owner.authGeneration()];
  owner.runtime.enter({ actor, authGeneration: generation, context });
  return { actor, generation, active: true, error: null, revision: 1 };
}

describe("a market shopper's application", () => {
  // keepPhoto is given no purpose, so the page has to be set to the right one before each photo.
  // The index serves as the shade: 0 for the portrait and 200 for the document, which keeps the
  // two pictures different.
  function photograph(page: ApplicationPage) {
    for (const [shade, cameraPurpose] of (['WORKING_PORTRAIT', 'PERSON_DOCUMENT'] as const).entries()) {
      page.set({ cameraPurpose });
      page.keepPhoto(photoOf(shade * 200));
    }
  }

  // Fills in everything the submission needs but sends nothing. It loads before it edits, so the
  // typed values come on top of what the service returned.
  async function filledPage() {
    const page = new ApplicationPage(owner, await enter('ZEMRA'));
    closePage = page.open();
    await page.load();
    page.edit('birth_date', '05.03.2000');
    page.chooseMarket(FIRST.id);
    photograph(page);
    return page;
  }
  const profile = () => profiles(service.world).get(workbenchPersonId('shopper'));

  // Signing in again stands for the renewed token, and unmounting and drawing anew for the
  // restart. The typed 05.03.2000 must reach the service as 2000-03-05, day before month. The
  // longer limit leaves room for several waits of up to ten seconds.
  test('its draft with two photos survives a renewed token and a restart, and ends with the submission', async () => {
    await signIn('shopper');
    await draw('ZEMRA');
    fireEvent.changeText(await screen.findByLabelText(/Date of birth/, {}, PATIENT), '05.03.2000');
    await press(/Choose market/, 'combobox');
    fireEvent.press(screen.getByText(new RegExp(FIRST.names.en)));
    for (const [shade, name] of ['Your photo', 'Identity document'].entries()) {
      await press(name);
      // Calls the camera's callback directly, since no real camera takes part.
      act(() => screen.UNSAFE_getByType(CameraCapture).props.onCapture(photoOf(shade * 200)));
    }
    await act(() => signIn('shopper'));
    expect(screen.getAllByText(/Photo added/)).toHaveLength(2);

    await cleanupAsync();
    await draw('ZEMRA');
    expect(await screen.findAllByText(/Photo added/, {}, PATIENT)).toHaveLength(2);
    await press('Submit application');
    await screen.findByText('Application under review', {}, PATIENT);
    // The draft is checked right after this, so the page must have finished its work first.
    await waitFor(() => expect(screen.queryByLabelText('Loading')).toBeNull());
    expect(profile()?.data).toMatchObject({ birth_date: '2000-03-05', person_country_code: 'TJ' });
    expect(await owner.runtime.loadWorkApplicationDraft()).toBeNull();
  }, 30_000);

  // The mock refuses one save and then lets the real call through. After the second run the
  // profile is still at revision 1 with two photos, which shows that the parts already stored
  // weren't sent again.
  test('a run that broke off sends only what is missing', async () => {
    const page = await filledPage();
    jest.spyOn(owner.api, 'saveRoleApplication').mockRejectedValueOnce(refusal(422));
    await page.submit();
    expect(page.get()).toMatchObject({ dirty: true, error: expect.any(String) });
    await page.submit();
    expect(sentBy('shopper')).toMatchObject([{ state: 'SUBMITTED' }]);
    expect(profile()).toMatchObject({ current_revision: 1, evidence: { length: 2 } });
  });

  // toMatchObject compares array lengths, so the service must hold exactly two applications, in
  // the order in which they were sent.
  test('one for a second market of the same city is sent too, and stays on show', async () => {
    const page = await filledPage();
    await page.submit();
    page.chooseMarket(SECOND.id);
    await page.submit();
    expect(sentBy('shopper')).toMatchObject(
      [FIRST, SECOND].map(({ id }) => ({ state: 'SUBMITTED', data: { market_ids: [id] } })),
    );
    expect(page.get().form.market_id).toBe(SECOND.id);
  });

  // The photos taken before the name is edited don't count for the new name: the submission that
  // follows leaves the profile at revision 1. With a fresh pair it reaches revision 2 and holds
  // four photos, two from the first submission and two from the last.
  test('after a correction of the name it needs new photos', async () => {
    const page = await filledPage();
    await page.submit();
    await operate('market_application_review', 'shopper', { approve: false });
    await page.load();
    expect(page.get().form.profile.birth_date).toBe('05.03.2000');
    photograph(page);
    page.edit('full_name', 'Farrukh Sharifov');
    await page.submit();
    expect(profile()?.current_revision).toBe(1);
    photograph(page);
    await page.submit();
    expect(sentBy('shopper')).toMatchObject([{ state: 'SUBMITTED' }]);
    expect(profile()).toMatchObject({ current_revision: 2, evidence: { length: 4 } });
  });

  // The write fails without an answer, so the page can't tell whether it arrived. A second submit
  // and a reconcile both leave it pending, and the form stays dirty; after abandon the next submit
  // goes through.
  test('a lost write bars the next until its wait is closed, and the form stays', async () => {
    const page = await filledPage();
    // Taken before the spy is set, so that the mock can pass other requests on without calling
    // itself.
    const { request } = api;
    jest
      .spyOn(api, 'request')
      .mockImplementation((config) =>
        config.url?.endsWith('/submit') ? Promise.reject(noConnection()) : request(config),
      );
    await page.submit();
    jest.restoreAllMocks();
    await page.submit();
    await page.reconcile();
    expect(page.get()).toMatchObject({ pending: true, dirty: true });
    await page.abandon();
    await page.submit();
    expect(sentBy('shopper')).toMatchObject([{ state: 'SUBMITTED' }]);
  });
});

describe("a courier's application", () => {
  // Starts from the blank form's vehicle, so that a test can spoil one value, such as the year,
  // and keep the rest valid.
  const vehicle = { ...blankRole().vehicle, year: '2020', load_capacity_kg: '80' };

  // The service is given the courier's profile before the page opens, which leaves the role form
  // as the part under test.
  async function filledPage() {
    await operate('market_profile', 'courier');
    const page = new OnboardingPage(owner, 'COURIER', await enter('COURIER'), 'COURIER');
    closePage = page.open();
    await page.read();
    page.editRole({ city_id: FIRST.town.cityId, vehicle });
    return page;
  }

  // With the year '20' the notice names the vehicle, nothing is pending and the service has no
  // application.
  test('a wrong vehicle is named and not sent; what is typed during a save stays unsaved', async () => {
    const page = await filledPage();
    page.editRole({ vehicle: { ...vehicle, year: '20' } });
    await saveRoleDraft(page);
    expect([page.get().notice, page.get().pending, sentBy('courier')]).toEqual(['vehicle', false, []]);
    page.editRole({ vehicle });
    // Deliberately not awaited: the licence number is typed while the save is under way. The save
    // carries the form as it was, with an empty number, and must neither wipe the new text nor
    // mark it as saved.
    const saving = saveRoleDraft(page);
    page.editRole({ license_number: 'AB 1' });
    await saving;
    expect(sentBy('courier')).toMatchObject([{ data: { license_number: '' } }]);
    expect(page.get()).toMatchObject({ roleDirty: true, roleForm: { license_number: 'AB 1' } });
  });

  // The form must not jump back to the first city's draft once the second is stored.
  test('a draft for a second city stays on show after its save', async () => {
    const page = await filledPage();
    await saveRoleDraft(page);
    page.editRole({ country_code: ABROAD?.countryCode, city_id: ABROAD?.cityId });
    await saveRoleDraft(page);
    expect(page.get()).toMatchObject({ roleDirty: false, roleForm: { city_id: ABROAD?.cityId } });
  });

  // Submitting is checked before each upload, so it must stay barred until the last photo is in.
  // The refused application is sent again as the same one, at revision 4 after a save, a
  // submission, a refusal and a second submission.
  test('it is submitted once its photos are there, and again after a refusal', async () => {
    const page = await filledPage();
    page.editRole({ legal_capacity_declared: true });
    await saveRoleDraft(page);
    for (const purpose of [PORTRAIT, PERSON_DOCUMENT, ...COURIER_EVIDENCE]) {
      expect(maySubmitRole(page.get())).toBe(false);
      requestCapture(page, purpose);
      await upload(page, photoOf(0));
    }
    await submitRole(page);
    await operate('market_application_review', 'courier', { approve: false });
    await page.read();
    await submitRole(page);
    expect(sentBy('courier')).toMatchObject([{ state: 'SUBMITTED', current_revision: 4 }]);
  });

  test('only a saved draft or a refused one without blockers can be submitted', async () => {
    const page = await filledPage();
    await saveRoleDraft(page);
    const saved = page.get();
    // Derives a state from the saved one without touching the service and returns what it allows,
    // as save and submit. Blockers are emptied first, so a case has just those it names itself.
    function allowed(application: object, change = {}) {
      const applications = saved.projection?.applications.map((one) => ({ ...one, blockers: [], ...application }));
      const state = { ...saved, ...change, projection: { ...saved.projection, applications } } as typeof saved;
      return [maySaveRole(state), maySubmitRole(state)];
    }
    expect(allowed({ state: 'REJECTED' })).toEqual([true, true]);
    expect(allowed({ state: 'SUBMITTED' })).toEqual([false, false]);
    expect(allowed({ blockers: ['ANY'] })).toEqual([true, false]);
    expect(allowed({}, { roleDirty: true })).toEqual([true, false]);
    // Form and application are moved to the other country together, so the refusal can't come from
    // a mismatch between them.
    expect(allowed({ country_code: 'US' }, { roleForm: { ...saved.roleForm, country_code: 'US' } })).toEqual([
      false,
      false,
    ]);
  });

  // No profile is set up in the service here, unlike in filledPage. Saving the details must work
  // on the prefilled values alone, while the role draft stays barred.
  test('a newcomer saves the prefilled profile without editing it, and is told to verify the phone', async () => {
    await signIn('courier');
    await draw('COURIER');
    await press('Save details');
    await screen.findByText('Phone verification is not confirmed', {}, PATIENT);
    expect(screen.getByRole('button', { name: 'Save draft' })).toBeDisabled();
    await cleanupAsync();
  }, 30_000);
});
