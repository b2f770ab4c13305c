/*
 * Runs the page's state without drawing it, against a fake server that keeps a profile, counts
 * saves and can lose a request or its reply. Most tests edit the form, save, and compare what the
 * server got with what the page holds. A second page opened on the same server and records stands
 * for a restart of the app. Besides saves, they cover drafts, pins, role forms, photos, the phone
 * check and the rules for a valid profile.
 */
import { ACTOR, idOf, noConnection, refusal, runtimeBench } from '../../../test_kit/marketplace';
import type { KelvoContext } from '../../runtime/core/scope';
import type { KelvoOwner } from '../../runtime/owner';
import type { CameraPhotoPayload } from '../../ui_kit/camera/photo_payload';
import { currentPhoneChallenge, readPersonOnboarding } from '../records/person_onboarding';
import { buyerProfileProblem, type PersonProfile, settleBuyerProfileDraft } from '../records/person_profile';
import { addressStart, atPoint, newAddress } from '../records/saved_address';
import { cameWithPin, forgetAddress, unsavedRemovals } from './address_edits';
import { requestCapture, showEvidence, upload } from './evidence_writes';
import { OnboardingPage } from './onboarding_page';
import { isReady } from './onboarding_state';
import { confirmPhone, retryBuyerProfileSave, saveProfile } from './profile_writes';

/**
 * The server's time in each answer, and the moment against which birth dates and deadlines are
 * measured.
 */
const NOW = '2026-01-01T10:00:00Z';
/**
 * Complete enough to be saved: neither a birth date nor an address is required.
 */
const IRIS: PersonProfile = {
  full_name: 'Iris Vale',
  phone: '+992900000155',
  phone_country_code: 'TJ',
  person_country_code: 'TJ',
  birth_date: '',
  saved_addresses: [],
};
/**
 * Has a point from the map that nobody has confirmed yet, so as it stands it counts as a problem.
 */
const TAPPED = {
  ...atPoint(newAddress(idOf(1), 'TJ', idOf(2)), { lat: '38.5', lon: '68.7', address: 'Rudaki' }),
  house_or_building: '12',
};
/**
 * Differs from the tapped address in the confirmation alone.
 */
const HOME = { ...TAPPED, map_confirmed: true };
/**
 * Valid at the start: it belongs to revision 1 and has five minutes left.
 */
const CHALLENGE = {
  challenge_id: idOf('c'),
  profile_revision: 1,
  generation: 1,
  purpose: 'PHONE_POSSESSION',
  state: 'AWAITING',
  deadline: '2026-01-01T10:05:00Z',
};
const receipt = (revision: number) => ({
  user_id: ACTOR,
  revision,
  result_kind: 'IMMUTABLE_PROFILE_DRAFT_RECEIPT',
  account_credentials_changed: false,
  historical_order_changed: false,
});

/**
 * A server in one object, whose fields a test may change between two requests.
 */
function backEnd() {
  const server = {
    profile: { current_revision: 1, data: IRIS as object },
    challenge: CHALLENGE as object,
    applications: [] as object[],
    evidence: [] as object[],
    photos: [] as unknown[],
    thumbnail: {},
    saves: 0,
    loses: null as 'request' | 'reply' | null,
    isOffline: false,
    // Runs once the save is stored and before its reply, the moment for whatever happens
    // meanwhile.
    duringSave: () => {},
    // Put together anew for each request, so the next read shows what a test has changed.
    me: () => ({
      actor_user_id: ACTOR,
      server_time: NOW,
      profile: server.profile,
      phone_challenge: server.challenge,
      evidence: server.evidence,
      applications: server.applications,
    }),
    // Tells requests apart by the end of their address. What matches none of them is taken for a
    // save.
    async answer({ url = '', data }: { url?: string; data?: Record<string, unknown> }): Promise<unknown> {
      if (server.isOffline) throw noConnection();
      if (url.endsWith('/me')) return server.me();
      if (url.endsWith('/countries')) return [];
      if (url.endsWith('/evidence')) return server.photos.push(data);
      if (url.endsWith('/thumbnail')) return server.thumbnail;
      if (url.endsWith('/confirm'))
        throw Object.assign(refusal(422), {
          response: { status: 422, data: { accepted: false, code: 'PHONE_CODE_INVALID' } },
        });
      // The page asks here what became of a save without a known outcome. Once a save has been
      // stored the answer is a receipt for revision 2, which fits a first save over revision 1;
      // otherwise the server has no trace and allows another sending.
      if (url.endsWith('/readback')) {
        const echo = { ...data, actor_user_id: ACTOR, mutation_replayed: false };
        return server.saves
          ? { ...echo, state: 'COMPLETED', original_request_hash_verified: true, result: receipt(2) }
          : { ...echo, state: 'UNKNOWN_NOT_FOUND', original_absence_verified: true, original_retry_authorized: true };
      }
      const { loses } = server;
      // The loss hits one save only, so a repeated one gets through.
      server.loses = null;
      // Lost before anything is stored, so the count of saves and the revision stay.
      if (loses === 'request') throw noConnection();
      server.saves += 1;
      server.profile = { current_revision: server.profile.current_revision + 1, data: data ?? {} };
      server.duringSave();
      // Lost after storing: the profile is new, but the phone doesn't learn of it. The server
      // stays out of reach until the test brings it back.
      server.isOffline = loses === 'reply';
      if (server.isOffline) throw noConnection();
      return receipt(server.profile.current_revision);
    },
  };
  return server;
}

/**
 * What ends each opened page; a page left open could go on into the next test.
 */
const ends: Array<() => void> = [];
afterEach(() => {
  // splice empties the list as it hands it over, so no page is carried on to a later test.
  for (const end of ends.splice(0)) end();
});

/**
 * Opens a page and waits for its first read. With the server and records of an earlier page it
 * starts like the app after a restart, with what was left on the phone.
 */
async function openPage(server = backEnd(), records = new Map<string, string>(), context: KelvoContext = 'BUYER') {
  const bench = runtimeBench(context, records);
  bench.answer.mockImplementation(server.answer);
  const owner = { runtime: bench.runtime, api: bench.api, authGeneration: () => bench.signIns.count } as KelvoOwner;
  const page = new OnboardingPage(owner, context, {
    actor: ACTOR,
    generation: 1,
    active: true,
    error: null,
    revision: 1,
  });
  const end = page.open();
  ends.push(end);
  await page.read();
  /** Gives the draft that is left on the phone. */
  function close() {
    end();
    return page.keeping.loadDraft();
  }
  return { ...bench, page, server, close };
}

// The draft's record has its own name for buyers and for sellers, while couriers and ZEMRA share
// one.
test.each([
  ['BUYER', 'buyer_profile_draft'],
  ['SELLER', 'business_profile_draft'],
  ['COURIER', 'work_profile_draft'],
  ['ZEMRA', 'work_profile_draft'],
] as const)('%s: a save whose reply is lost is settled after a restart, and sent once', async (context, draftName) => {
  const { page, server, records, record, close } = await openPage(backEnd(), new Map(), context);
  page.set({ section: 'personal' });
  page.edit('full_name', 'Iris Stone');
  server.loses = 'reply';
  await saveProfile(page);
  // The server can't be asked either, so the page can only wait.
  expect(page.get()).toMatchObject({ unresolved: { mode: 'waiting' }, pending: true });
  // The draft keeps the revision that the edit was made on, not one that the save may have
  // reached.
  expect(await close()).toMatchObject({ base_revision: 1, section: 'personal' });
  expect(record(draftName)).not.toBeNull();

  server.isOffline = false;
  // The first read of the new page also settles the old save.
  const again = await openPage(server, records, context);
  expect(again.page.get()).toMatchObject({
    notice: 'saved',
    dirty: false,
    pending: false,
    stale: false,
    section: null,
    form: { full_name: 'Iris Stone' },
  });
  // One save in all: the restart has found its receipt instead of sending it again, and no draft
  // is left.
  expect([server.saves, await again.close()]).toEqual([1, null]);
});

// The lost save has turned revision 1 into 2. With 2 on the server the address typed since can
// follow on; a 3 means that another change came between.
test.each([
  ['stands on the revision that the save has made', 2, { stale: false, baseRevision: 2 }],
  ['is barred by one that somebody else has made', 3, { stale: true }],
])('an address typed beside a lost save that the shop settles %s', async (_, current_revision, state) => {
  const { page, server, records, api, close } = await openPage();
  page.set({ section: 'personal' });
  page.edit('full_name', 'Iris Stone');
  server.loses = 'reply';
  await saveProfile(page);
  // Typed while the save is still held, so that save doesn't contain it.
  page.edit('saved_addresses', [HOME]);
  await close();
  server.isOffline = false;
  // Settles the save outside the page, which is closed at this point.
  await api.reconcile();
  server.profile = { ...server.profile, current_revision };
  const again = await openPage(server, records);
  expect(again.page.get()).toMatchObject({ dirty: true, form: { saved_addresses: [HOME] }, ...state });
});

test('what a save didn’t carry stands on its revision, also when the page is closed before the answer', async () => {
  const { page, server, close } = await openPage();
  page.edit('saved_addresses', [HOME]);
  page.set({ section: 'personal' });
  // Closes the page when the server has stored the save but hasn't answered yet.
  server.duringSave = () => void close();
  await saveProfile(page);
  // The personal section doesn't send the new address, so it remains a draft, and already on
  // revision 2.
  expect(await page.keeping.loadDraft()).toMatchObject({ base_revision: 2, profile: { saved_addresses: [HOME] } });
});

test('a save that never arrived goes again only when the buyer says so', async () => {
  const { page, server } = await openPage();
  page.edit('full_name', 'Iris Stone');
  server.loses = 'request';
  await saveProfile(page);
  // While a save is held, saving again sends nothing, as the count of 0 below shows.
  await saveProfile(page);
  expect([page.get().unresolved?.mode, server.saves]).toEqual(['retry', 0]);
  await retryBuyerProfileSave(page);
  expect([page.get().unresolved, page.get().dirty, server.saves]).toEqual([null, false, 1]);
});

test('a save that the server has no trace of, and wants no more, can be given up', async () => {
  const { page, server, answer } = await openPage();
  page.edit('full_name', 'Iris Stone');
  server.loses = 'request';
  answer.mockImplementation(async (call) => {
    const reply = await server.answer(call);
    // The server has no trace of the save and yet doesn't allow another sending, so the page stays
    // at waiting and offers no retry.
    return call.url?.endsWith('/readback') ? { ...(reply as object), original_retry_authorized: false } : reply;
  });
  await saveProfile(page);
  expect(page.get()).toMatchObject({ unresolved: { mode: 'waiting' } });
  await page.run(page.owner.api.abandonUnsettledOriginal, { settles: true });
  // Giving up the save doesn't give up the edit: the form is still dirty and can be saved anew.
  expect(page.get()).toMatchObject({ unresolved: null, pending: false, dirty: true });
});

test('a save that is sent again and refused leaves the form to be corrected and saved', async () => {
  const { page, server, answer } = await openPage();
  page.edit('full_name', 'Iris Stone');
  server.loses = 'request';
  await saveProfile(page);
  answer.mockImplementation(async (call) => {
    // Only the save itself is refused; reads and questions about earlier saves are answered as
    // before.
    if (call.method === 'PUT') throw refusal(422);
    return server.answer(call);
  });
  await retryBuyerProfileSave(page);
  // A refusal is an outcome, so nothing is held any longer.
  expect(page.get()).toMatchObject({ unresolved: null, pending: false, dirty: true });
  answer.mockImplementation(server.answer);
  page.edit('full_name', 'Iris Vane');
  await saveProfile(page);
  expect([server.saves, page.get().error]).toEqual([1, null]);
});

test("a save's own wake waits for it, and what was typed meanwhile stays a draft on the new revision", async () => {
  const { page, server, sent, close } = await openPage();
  page.edit('full_name', 'Iris Stone');
  // While the save is on its way a field is edited and the server's own notice of the change comes
  // in.
  server.duringSave = () => {
    page.edit('birth_date', '1990');
    page.serverChanged();
  };
  // Two presses at once must lead to one save.
  await Promise.all([saveProfile(page), saveProfile(page)]);
  // One read at the opening and one after the save; the wake adds no third.
  expect(sent().filter((call) => call.endsWith('/me'))).toHaveLength(2);
  expect(page.get()).toMatchObject({ error: null, pending: false, stale: false, form: { birth_date: '1990' } });
  // The birth date came too late for the save, so it stays as a draft on revision 2.
  expect([server.saves, (await close())?.base_revision]).toEqual([1, 2]);
});

test('only a save from the addresses carries them, and confirms their pins', async () => {
  const { page, server } = await openPage();
  page.edit('saved_addresses', [TAPPED]);
  page.set({ section: 'personal', editedAddress: TAPPED.id });
  await saveProfile(page);
  // From the personal section the server gets the addresses it already had, here none, and the new
  // one remains an unsaved edit.
  expect([server.profile.data, page.get()]).toMatchObject([{ saved_addresses: [] }, { dirty: true, stale: false }]);
  page.set({ section: 'addresses' });
  await saveProfile(page);
  // Saved from its own section, the open address goes with its pin confirmed and is closed
  // afterwards.
  expect([server.profile.data, page.get()]).toMatchObject([
    { saved_addresses: [HOME] },
    { dirty: false, editedAddress: null },
  ]);
});

test('a save of the name sends the addresses back with all that the server keeps of them', async () => {
  const server = backEnd();
  // The house number and the apartment are numbers here. They must come back as numbers, since the
  // comparison below tells 12 from "12".
  const kept = { ...HOME, zone: 'C', house_or_building: 12, apartment: 5 };
  server.profile.data = { ...IRIS, saved_addresses: [kept] };
  const { page } = await openPage(server);
  page.set({ section: 'personal' });
  page.edit('full_name', 'Iris Stone');
  await saveProfile(page);
  expect(server.profile.data).toMatchObject({ full_name: 'Iris Stone', saved_addresses: [kept] });
});

test('a pin that the server holds unconfirmed is asked about', async () => {
  const server = backEnd();
  // Two addresses, of which only the second lacks the confirmation. Neither is open for editing.
  server.profile.data = { ...IRIS, saved_addresses: [HOME, { ...TAPPED, id: idOf(3) }] };
  const { page } = await openPage(server);
  page.set({ section: 'addresses' });
  const askAboutPins = jest.fn();
  await saveProfile(page, { askAboutPins });
  // The question comes once, names the unconfirmed address alone, and holds the save back.
  expect(askAboutPins.mock.calls).toEqual([[[expect.objectContaining({ id: idOf(3) })]]]);
  expect(server.saves).toBe(0);
  await forgetAddress(page, HOME.id);
  // The removal would go out with the doubtful pin, so it waits: nothing is saved, and the address
  // still counts as an unsaved removal.
  expect([server.saves, unsavedRemovals(page.get())]).toMatchObject([0, [HOME]]);
});

// In the business look the addresses stay out of the save; otherwise the tapped one goes along,
// although its pin isn't confirmed.
test.each([
  [false, [TAPPED]],
  [true, []],
])("a seller's save in the business look (%s) carries the addresses %j, unchecked", async (businessLook, sent) => {
  const { page, server } = await openPage(backEnd(), new Map(), 'SELLER');
  page.edit('saved_addresses', [TAPPED]);
  page.set({ editedAddress: TAPPED.id });
  page.edit('phone', '');
  await saveProfile(page, { businessLook });
  // The missing phone number stops the save in either look, so leaving the addresses unchecked
  // doesn't switch off the other checks.
  expect(server.saves).toBe(0);
  page.edit('phone', IRIS.phone);
  await saveProfile(page, { businessLook });
  expect(server.profile.data).toMatchObject({
    saved_addresses: sent,
    reason: 'User explicitly requested own profile or role update',
  });
});

test("a role form outlasts reads while it is edited, and a vehicle's photo needs its saved application", async () => {
  const { page, server } = await openPage(backEnd(), new Map(), 'COURIER');
  // Goes through both steps. If the request is refused no purpose is set, and the upload does
  // nothing.
  const photograph = async (purpose: string) => {
    requestCapture(page, purpose);
    await upload(page, { content_base64: 'AAAA' } as CameraPhotoPayload);
  };
  page.selectRole('COURIER');
  expect(page.get().roleForm).toMatchObject({ country_code: 'TJ', license_country: 'TJ', city_id: '' });
  // No application exists yet, so this photo isn't sent.
  await photograph('VEHICLE_FRONT');

  const place = { country_code: 'TJ', city_id: idOf(2) };
  const data = { vehicle: { make: 'Opel', year: 2009 } };
  server.applications = [{ id: idOf(3), role_kind: 'COURIER', current_revision: 4, ...place, data }];
  await page.read();
  // The form holds text, so the year 2009 becomes "2009", and the missing list of capabilities an
  // empty one.
  expect(page.get().roleForm).toMatchObject({ ...place, vehicle: { make: 'Opel', year: '2009', capabilities: [] } });
  page.editRole({ handling_notes: 'No ice' });
  await page.read();
  // The second read brings the application without the notes, and must not overwrite them.
  expect(page.get()).toMatchObject({ roleDirty: true, roleForm: { handling_notes: 'No ice' } });
  // Not sent, since the role form has unsaved edits. The document below doesn't depend on the
  // application and goes.
  await photograph('VEHICLE_FRONT');
  await photograph('PERSON_DOCUMENT');

  // Going to another role and back drops the edits, after which the vehicle's photo is allowed.
  page.selectRole('BUSINESS_REPRESENTATIVE');
  page.selectRole('COURIER');
  await photograph('VEHICLE_FRONT');
  // Two of four attempts arrive: the document without a subject, and the vehicle bound to revision
  // 4 of the application.
  expect(server.photos).toEqual([
    expect.not.objectContaining({ subject_id: idOf(3) }),
    expect.objectContaining({ purpose: 'VEHICLE_FRONT', subject_id: idOf(3), subject_revision: 4 }),
  ]);
});

test('the role, country or city that is chosen already can be chosen again, and nothing typed goes', async () => {
  const { page } = await openPage(backEnd(), new Map(), 'COURIER');
  page.selectRole('COURIER');
  page.moveWork({ city_id: idOf(2) });
  page.editRole({ market_ids: [idOf(3)], handling_notes: 'No ice' });
  const { roleForm } = page.get();
  page.selectRole('COURIER');
  page.moveWork({ country_code: 'TJ' });
  page.moveWork({ city_id: idOf(2) });
  // Choosing the same again must not count as a change, or it would clear the market and the
  // notes.
  expect(page.get().roleForm).toEqual(roleForm);
  // Another country does clear the city and the markets, which belong to the old one.
  page.moveWork({ country_code: 'UZ' });
  expect(page.get().roleForm).toMatchObject({ country_code: 'UZ', city_id: '', market_ids: [] });
});

test('an unfinished address bars neither the phone check nor the photo; another name does until it is saved', async () => {
  const { page } = await openPage();
  // An address without a city can't be saved yet, but it has no part in the phone check.
  page.edit('saved_addresses', [newAddress(idOf(1), 'TJ', '')]);
  expect(isReady(page.get())).toBe(true);
  page.set({ section: 'contact' });
  // The changed number isn't on the server yet, so it can't be checked until it is saved.
  page.edit('phone', '+992900000156');
  expect(isReady(page.get())).toBe(false);
  await saveProfile(page);
  // The save from the contact section leaves the unfinished address in the form.
  expect([isReady(page.get()), page.get().form.saved_addresses.length]).toEqual([true, 1]);
});

// The save starts in the addresses, where the empty field can't be seen. It sends nothing and
// moves to the section that has it.
test.each([
  ['phone', 'contact'],
  ['phone_country_code', 'contact'],
  ['person_country_code', 'personal'],
] as const)('an emptied %s opens the section %s, which has its field', async (field, section) => {
  const { page, server } = await openPage();
  page.set({ section: 'addresses' });
  page.edit(field, '');
  await saveProfile(page);
  expect([page.get().section, server.saves]).toEqual([section, 0]);
});

// The limit counts base64 characters: 90,000 still pass, one more doesn't. A type that isn't
// accepted fails whatever its size.
test.each([
  ['of 90,000 characters', { content_base64: 'A'.repeat(90_000) }, true],
  ['under its other name', { thumbnail_base64: 'AAAA' }, true],
  ['of 90,001 characters', { content_base64: 'A'.repeat(90_001) }, false],
  ['that is no photo', { content_base64: 'AAAA', content_type: 'image/svg+xml' }, false],
])('a thumbnail %s', async (_, thumbnail, isShown) => {
  const server = backEnd();
  server.evidence = [{ id: idOf(5), purpose: 'WORKING_PORTRAIT' }];
  server.thumbnail = { content_type: 'image/jpeg', ...thumbnail };
  const { page } = await openPage(server);
  await showEvidence(page, idOf(5));
  // A refused thumbnail leaves the preview without an address and sets an error; one that is shown
  // leaves none.
  expect([Boolean(page.get().preview?.address), page.get().error === null]).toEqual([isShown, isShown]);
});

// The phone's own place comes first, with its city. US is passed over both as a place and as a
// country, so the next one in the list counts, without a city.
test.each([
  [{ country_code: 'RU', city_id: 'moscow' }, ['TJ'], ['RU', 'moscow']],
  [{ country_code: 'US', city_id: 'miami' }, ['RU', 'TJ'], ['RU', '']],
  [null, ['US', 'TJ'], ['TJ', '']],
])('with the phone at %j and the countries %j a new address starts in %j', (here, countries, start) => {
  expect(addressStart(here, countries)).toEqual(start);
});

test("edits over another phone's save aren't sent, until they are discarded", async () => {
  const { page, server } = await openPage();
  page.edit('full_name', 'Iris Stone');
  server.profile = { current_revision: 2, data: { ...IRIS, full_name: 'Iris Other' } };
  // The read brings revision 2 but keeps the edits, which were made on revision 1.
  await page.read();
  await saveProfile(page);
  expect([server.saves, page.get().form.full_name]).toEqual([0, 'Iris Stone']);
  // Only now does the other phone's name come into the form.
  await page.discard();
  expect(page.get()).toMatchObject({ stale: false, form: { full_name: 'Iris Other' } });
});

test('a read leaves the camera and a typed code; a new challenge clears the code, a wrong one says so', async () => {
  const { page, server } = await openPage();
  page.set({ code: '123' });
  requestCapture(page, 'WORKING_PORTRAIT');
  await page.read();
  expect(page.get().cameraPurpose).toBe('WORKING_PORTRAIT');
  page.closeCamera();
  await page.read();
  expect(page.get().code).toBe('123');
  // A code typed for the first generation can't answer the second.
  server.challenge = { ...CHALLENGE, generation: 2 };
  await page.read();
  expect(page.get().code).toBe('');
  page.set({ code: '000123' });
  await confirmPhone(page);
  expect(page.get()).toMatchObject({ error: 'PHONE_CODE_INVALID', notice: 'codeRefused', pending: false });
});

// Each case spoils one thing in a valid challenge. The deadline equal to the server's time shows
// that the last moment itself no longer counts.
test.each([
  { challenge_id: idOf('C') },
  { generation: 0 },
  { state: 'CONFIRMED' },
  { deadline: NOW },
  { code: '123456' },
  { profile_revision: 2 },
])('a challenge with %j is not shown', (change) => {
  const reply = { ...backEnd().me(), phone_challenge: { ...CHALLENGE, ...change } };
  expect(currentPhoneChallenge(readPersonOnboarding(reply, ACTOR))).toBeNull();
});

// Where several things are wrong one problem is named: a missing city in the second address comes
// before a missing street in the first. Names are measured without the spaces around them, 30
// February isn't a day, and a birth date must not lie after the server's. A latitude ends at 90,
// and a landmark can stand in for the house number.
test.each([
  [{ full_name: ' I ' }, 'name'],
  [{ birth_date: '1990-02-30' }, 'birth'],
  [{ birth_date: '2026-01-02' }, 'birth'],
  [
    {
      saved_addresses: [
        { ...HOME, street_or_area: '' },
        { ...HOME, city_id: '' },
      ],
    },
    'city',
  ],
  [{ saved_addresses: [{ ...HOME, house_or_building: ' ' }] }, 'address'],
  [{ saved_addresses: [{ ...HOME, lat: '90.000001' }] }, 'point'],
  [{ saved_addresses: [TAPPED] }, 'point'],
  [{ saved_addresses: [{ ...HOME, house_or_building: '', landmark: 'The gate' }] }, null],
])('the problem of %j is %s', (change, problem) => {
  expect(buyerProfileProblem({ ...IRIS, ...change }, true, Date.parse(NOW))).toBe(problem);
});

test("another person's record and another revision's receipt are refused", () => {
  expect(() => readPersonOnboarding(backEnd().me(), idOf('b'))).toThrow('ONBOARDING_ACTOR_BINDING_REQUIRED');
  // A save over revision 4 makes revision 5, so a receipt for 6 belongs to another save.
  expect(() => settleBuyerProfileDraft(null, { expected_revision: 4 }, receipt(6), ACTOR)).toThrow(
    'BUYER_PROFILE_RECEIPT_SCOPE_REQUIRED',
  );
});

test('an address whose save was lost is removed from the server, too', async () => {
  const { page, server } = await openPage();
  page.set({ section: 'addresses', editedAddress: TAPPED.id });
  page.edit('saved_addresses', [TAPPED]);
  server.loses = 'reply';
  await saveProfile(page);
  server.isOffline = false;
  // The form alone can't tell that the server has the address. The removal therefore reads first,
  // finds it there and saves the profile without it.
  await forgetAddress(page, TAPPED.id);
  await page.read();
  expect([page.get().form.saved_addresses, server.profile.data]).toMatchObject([[], { saved_addresses: [] }]);
});

test('an address that was removed before its lost save went again stays removed', async () => {
  const { page, server } = await openPage();
  page.set({ section: 'addresses', editedAddress: TAPPED.id });
  page.edit('saved_addresses', [TAPPED]);
  server.loses = 'request';
  await saveProfile(page);
  await page.read();
  // The held save still contains the address when it is removed from the form.
  await forgetAddress(page, TAPPED.id);
  await retryBuyerProfileSave(page);
  // The repeated save has brought the address to the server. The form stays without it and dirty,
  // so that the removal can still be saved.
  expect(page.get()).toMatchObject({ form: { saved_addresses: [] }, dirty: true });
});

// The saved street is "Somoni" in each case. Only a street that was typed on this visit and
// differs from the saved one stays when the pin moves.
test.each([
  ['looked up, or of an earlier visit', 'Rudaki', [], true],
  ['typed and saved with it', 'Somoni', ['Somoni'], true],
  ['typed', 'Rudaki 5', ['Rudaki 5'], false],
])('a street that is %s goes with its pin or stays', async (_name, street_or_area, typed, came) => {
  const server = backEnd();
  server.profile.data = { ...IRIS, saved_addresses: [{ ...HOME, street_or_area: 'Somoni' }] };
  const { page } = await openPage(server);
  for (const street of typed) page.typedStreets.set(HOME.id, street);
  expect(cameWithPin(page, { ...HOME, street_or_area })).toBe(came);
});
