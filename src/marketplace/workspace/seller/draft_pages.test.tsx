/*
 * Drives the seller's draft pages against a local test service, from typing through saving to
 * sending or applying. Three kinds of draft share one table, so the same set of tests on lost
 * replies, refusals, pauses and unsaved edits runs on each of them. The later tests cover what is
 * particular to one kind. Faults come from switches on the service's world, mostly set after the
 * form is filled and before the press they should hit, and results are checked both on the page
 * and in what the service stored.
 */
import '../../../test_kit/marketplace_edition';
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { BAHOR, businesses } from '../../../../local_service/marketplace/business/businesses';
import { changes } from '../../../../local_service/marketplace/ground/changes';
import { workbenchPersonId } from '../../../../local_service/marketplace/ground/workbench_people';
import type { LocalService } from '../../../../local_service/server';
import { uuidv4 } from '../../../core_api/core_client';
import * as dialogs from '../../../platform/dialogs';
import { phone } from '../../../test_kit/phone';
import { drawSeller, workbenchPerson } from '../../../test_kit/seller';
import { allowDrawingOutsideAct, startTestService } from '../../../test_kit/service';
import { atRest, forgetLastWrite, press, see, settled } from '../../../test_kit/shop_page';
import * as onceOnline from '../../../toolkit/once_online';
import { customerKelvo } from '../../runtime/owner';

// Jest's default of five seconds would be short for tests that start a service and draw pages, so
// each may take sixty.
jest.setTimeout(60_000);
const ROOT = `/businesses/${BAHOR.id}`;
/**
 * Both are replaced before each test, so no draft or switch of one test's service reaches the
 * next.
 */
let service: LocalService;
let owner: Awaited<ReturnType<typeof workbenchPerson>>;

beforeEach(async () => {
  allowDrawingOutsideAct();
  // What the app asks by itself after a second would come before the person's own press on a busy machine.
  jest.spyOn(onceOnline, 'readAgain').mockReturnValue(() => {});
  service = await startTestService();
  owner = await workbenchPerson(service, 'owner');
});
// The page is unmounted first and the service closed last, so nothing still drawn asks a closed
// service.
afterEach(async () => {
  cleanup();
  jest.restoreAllMocks();
  await forgetLastWrite();
  await service.close();
});

/**
 * Finding by the disabled state makes this a wait as well: awaiting a name alone means that the
 * button is there and can be pressed, and passing true waits until it is off.
 */
const button = (name: string | RegExp, disabled = false, role = 'button') =>
  screen.findByRole(role, { name, disabled });
/**
 * A change event on a field that is not editable is ignored by the testing library, so the check
 * makes such a case fail here and not at a later expectation.
 */
const type = (label: string, text: string) =>
  atRest(() => {
    expect(screen.getByLabelText(label).props.editable).toBe(true);
    fireEvent.changeText(screen.getByLabelText(label), text);
  });
const typed = (label: string) => screen.getByLabelText(label).props.value;
/**
 * Asks the service directly as the owner, past the drawn app, so it shows what was written and not
 * what the page believes.
 */
const stored = async (folder: string) => (await owner.call(`${ROOT}/${folder}`)).body.items;
const wake = () => changes(service.world).wake(workbenchPersonId('owner'), uuidv4(), 1);
/**
 * Turns minutes into milliseconds for the world's clock, so -60 is passed on as -3,600,000.
 */
const instant = (minutes: number) => service.world.clock.iso(minutes * 60_000);
const STATEMENT = 'Information for the reviewer';

/**
 * The save entry names the button that writes the draft, and saved names the one that can be
 * pressed once the draft is stored. The tests wait for the second as proof of the first. Kept as
 * const, so that the tabs stay literal types.
 */
const FAMILIES = [
  {
    tab: 'marketPlace',
    folder: 'market-place-requests',
    field: STATEMENT,
    save: 'Save draft',
    saved: 'Send',
    async begin() {
      await press('New place request');
      await press(/^Green Bazaar/, 'radio');
    },
  },
  {
    tab: 'profileDrafts',
    folder: 'profile-drafts',
    field: 'Business description',
    save: 'Save',
    saved: 'Apply',
    begin: () => press('New proposal'),
  },
  {
    tab: 'marketLocation',
    folder: 'market-participations',
    field: STATEMENT,
    save: 'Save draft',
    saved: 'Send',
    // A location needs its period filled in as well as the statement, so this beginning also types
    // a span around the present.
    async begin() {
      await press('Set up current location');
      await type('Valid from', instant(-60));
      await type('Valid until', instant(60));
    },
  },
] as const;
/**
 * Taken by position, so the order of the table matters to the single tests below.
 */
const [PLACE, PROFILE, LOCATION] = FAMILIES;
type Family = (typeof FAMILIES)[number];

/**
 * The seat is spread last, so a test can replace any default, such as the point or the person who
 * is signed in.
 */
const open = ({ tab }: Family, seat: Parameters<typeof drawSeller>[1] = {}) =>
  drawSeller(service, {
    look: 'plain',
    initialSellerTab: tab,
    initialBusinessId: BAHOR.id,
    initialPointId: BAHOR.pointIds[0],
    ...seat,
  });

/**
 * Leaves a form with unsaved text. Saving is left to the test, which can set its switch in
 * between.
 */
async function fill(family: Family, seat?: Parameters<typeof drawSeller>[1]) {
  await open(family, seat);
  await family.begin();
  await type(family.field, 'By the gate');
}

describe.each(FAMILIES)('$folder', (family) => {
  // Matches only the writes of this kind of draft, so reads go on unharmed while a save is being
  // disturbed.
  const saves = `PUT /api/kelvo${ROOT}/${family.folder}/*`;

  test('a save whose reply was lost is found by Check, after a restart too', async () => {
    await fill(family);
    // The service carries out the write and only the answer goes missing, so the page cannot know
    // whether it was saved.
    service.world.switches.add({ match: saves, dropReply: true });
    await press(family.save);
    await button('Check');
    // Saving again must stay off while the result is unknown.
    await button(family.save, true);
    cleanup();

    // Opened without beginning a draft: the text has to come from the service and the offer to
    // check from the write the app remembered.
    await open(family);
    await see(family.tab === 'profileDrafts' ? /Bahor · Draft/ : 'Draft');
    await press('Check');
    await button(family.saved);
    expect(typed(family.field)).toBe('By the gate');
    // Revision 1 proves that the check found the first write and did not send another.
    expect(await stored(family.folder)).toMatchObject([{ current_revision: 1 }]);
    await waitFor(() => expect(screen.queryAllByText('Check').length).toBe(0));
  });

  // The write is settled behind the page's back, so the page still offers Check and has to accept
  // an answer that is already known.
  test('a save that the app has found by itself is no longer called unsaved', async () => {
    await fill(family);
    service.world.switches.add({ match: saves, dropReply: true });
    await press(family.save);
    await button('Check');
    await customerKelvo().api.reconcile();
    await press('Check');
    await button(family.saved);
    expect(typed(family.field)).toBe('By the gate');
  });

  // Here the service refuses before storing anything. Retry must be missing until Check has
  // looked, since sending again while the first write may have arrived could store it twice.
  test('a save that never arrived is sent again only after Check has proved so', async () => {
    await fill(family);
    service.world.switches.add({ match: saves, refuse: { status: 503 } });
    await press(family.save);
    await button('Check');
    expect(screen.queryAllByText('Retry').length).toBe(0);
    await press('Check');
    await button('Retry');
    // Nothing may be stored between Check and Retry: looking must not send.
    expect(await stored(family.folder)).toEqual([]);
    await press('Retry');
    await button(family.saved);
    expect(await stored(family.folder)).toHaveLength(1);
  });

  test('a pause takes nothing that was typed, and a save that ran through it is found by Check', async () => {
    // Sends the phone to the background and back inside act, so that the drawing this causes is
    // finished before the test goes on.
    const pause = () =>
      act(async () => {
        phone.background();
        await new Promise((done) => setTimeout(done, 50));
        phone.foreground();
      });
    await fill(family);
    await pause();
    await button(family.save);
    expect(typed(family.field)).toBe('By the gate');

    // The save is held at the service while the phone goes through a second pause. Awaiting its
    // arrival first makes sure that the write is under way and not merely pressed.
    const held = service.world.switches.hold({ match: saves });
    await press(family.save);
    await held.arrived;
    await pause();
    held.release();
    await press('Check');
    await button(family.saved);
    expect(typed(family.field)).toBe('By the gate');
    expect(await stored(family.folder)).toHaveLength(1);
  });

  // Back is stopped first by the edits alone. After the failed save both an edit and an unsettled
  // write stand, yet discarding must empty the field and Back must then leave the page.
  test('edits hold the page until they are discarded; an unsettled write holds neither', async () => {
    await fill(family);
    await press('Back');
    await see(/Save or explicitly discard/);
    service.world.switches.add({ match: saves, refuse: { status: 503 } });
    await press(family.save);
    await press('Check');
    await button('Close wait');
    await press('Discard changes');
    expect(typed(family.field)).toBe('');
    await press('Back');
    await waitFor(() => expect(screen.queryAllByLabelText(family.field).length).toBe(0));
    // The page was left with its write still unsettled, so the test gives that write up itself.
    await customerKelvo().api.abandonUnsettledOriginal();
  });
});

test('closing the wait keeps what was typed, and lets it be saved', async () => {
  // Answers each alert at once by pressing its last button, so the question asked on closing the
  // wait does not stop the test.
  jest.spyOn(dialogs, 'showAlert').mockImplementation((_, __, buttons) => void buttons?.at(-1)?.onPress?.());
  await fill(LOCATION);
  service.world.switches.add({ match: 'PUT /api/kelvo/*', refuse: { status: 503 } });
  await press('Save draft');
  await press('Check');
  await press('Close wait');
  // The second save goes through with no change to the switches, so the refusal must have been
  // spent on the first.
  await press('Save draft');
  await button('Send');
  expect(await stored(LOCATION.folder)).toMatchObject([{ data: { evidence: [{ description: 'By the gate' }] } }]);
});

// The write belongs to the first point and the page is then opened on the second. Starting a
// location there stays off until Check has settled the other write.
test("another point's unsettled write is left to the frame, and holds this page until it is settled", async () => {
  await fill(LOCATION);
  service.world.switches.add({ match: 'PUT /api/kelvo/*', dropReply: true });
  await press('Save draft');
  await button('Check');
  cleanup();

  await open(LOCATION, { initialPointId: BAHOR.pointIds[1] });
  await see(/Result needs reconciliation/);
  await see(/Result unknown/);
  await button('Set up current location', true);
  await press('Check');
  await button('Set up current location');
});

test('an automatic read takes nothing that was typed while it ran', async () => {
  await fill(LOCATION);
  await press('Save draft');
  await button('Send');
  // Spied on before the wake, so the reads it causes are recorded. The answered helper waits for
  // each recorded request and then lets act flush the drawing.
  const reads = jest.spyOn(customerKelvo().runtime, 'request');
  const answered = () => Promise.all(reads.mock.results.map(({ value }) => value)).then(() => act(async () => {}));
  const held = service.world.switches.hold({ match: `GET /api/kelvo${ROOT}/market-participations/*` });
  wake();
  await held.arrived;
  // Typed after the read has reached the service and before its answer is let go, which is the
  // moment when old stored text could overwrite the field.
  await type(STATEMENT, 'By the scales');
  held.release();
  await answered();
  expect(typed(STATEMENT)).toBe('By the scales');
});

// The refusal text has to survive a fresh list of drafts, since a read that succeeds says nothing
// about why the apply failed.
test('why a proposal was refused outlives the next automatic read', async () => {
  await fill(PROFILE);
  await press('Save');
  service.world.switches.add({
    match: `POST /api/kelvo${ROOT}/profile-drafts/*`,
    refuse: { status: 422, body: { detail: 'SELLER_UNSAVED_LISTING' } },
  });
  await press('Apply');
  await see(/Save or explicitly discard/);
  await settled();
  // Set up after the page has settled, so a call found here comes from the wake and not from the
  // apply.
  const read = jest.spyOn(customerKelvo().runtime, 'read');
  wake();
  await waitFor(() => expect(read.mock.calls.flat()).toContain(`${ROOT}/profile-drafts`));
  await settled();
  await see(/Save or explicitly discard/);
});

test('a rejected request is corrected, and its approval gives the business a point', async () => {
  await fill(PLACE);
  await press(/^B-1/, 'radio');
  await press('Save draft');
  await press('Send');
  await see('Submitted for review');
  await button('Withdraw this request');
  // Run only once the page says that the request is submitted, as the review needs something to
  // decide on.
  service.world.operations.run('place_review', { approve: false, reason: 'Name the landmark' });
  await see('Name the landmark');
  await type('Landmark and how to find you', 'Green awning');
  // With the correction unsaved there is nothing to send, so the button must be gone until the
  // next save.
  expect(screen.queryAllByText('Send').length).toBe(0);
  await press('Save draft');
  await press('Send');
  // The review is tried again for as long as it throws, because the second Send may not have
  // reached the service yet.
  await waitFor(() => service.world.operations.run('place_review'));
  await see(/Your business is linked to the reviewed place/);
  await button('B-1', false, 'radio');
});

test('a proposal made against an older profile is applied only after a new save', async () => {
  await fill(PROFILE);
  await press('Save');
  await button('Apply');
  const business = businesses(service.world).all.get(BAHOR.id);
  // Changes the service's own record in place, as if the profile had moved on from the revision
  // the proposal was made against.
  Object.assign(business ?? {}, { revision: 2 });
  wake();
  await see(/The business profile changed/);
  await button('Apply', true);
  await press('Save');
  await press('Apply');
  await see('Applied by owner');
  // Applying adds one to the changed revision, so 2 becomes 3, and the typed description is now
  // the profile's.
  expect(business).toMatchObject({ description: 'By the gate', revision: 3 });
});

// The helper may draft both kinds but gets no deciding button. Withdrawing is also tried by a
// direct call, so that the 403 shows the rule is kept by the service and not just by the page.
test.each([PLACE, PROFILE])('a helper saves $folder and decides nothing', async (family) => {
  businesses(service.world).addMember({
    businessId: BAHOR.id,
    personId: workbenchPersonId('newcomer'),
    permissions: ['business_view', 'points_view'],
    scope: { mode: 'ASSISTED_ONBOARDING', market_id: BAHOR.venue.id, actions: ['PLACE_DRAFT', 'PROFILE_DRAFT'] },
  });
  await fill(family, { as: 'newcomer' });
  await press(family.save);
  await see(/Helpers prepare drafts|Review the saved proposal/);
  expect(screen.queryAllByText(/^(Send|Apply|Withdraw .*)$/).length).toBe(0);
  const [{ id }] = await stored(family.folder);
  const helper = await workbenchPerson(service, 'newcomer');
  expect((await helper.call(`${ROOT}/${family.folder}/${id}/withdraw`, { expected_revision: 1 })).status).toBe(403);
});

test('the published location is read again at its boundary, and says so when that fails', async () => {
  await fill(LOCATION);
  await press('Save draft');
  await press('Send');
  await see('Under review');
  cleanup();
  // Approved while no page is drawn. The timer spy is in place before the page opens again, so it
  // catches the timer set for the end of the period.
  service.world.operations.run('location_review');
  const [{ id, data }] = await stored(LOCATION.folder);
  const timers = jest.spyOn(globalThis, 'setTimeout');
  await open(LOCATION);
  await see('Current');
  service.world.switches.add({
    match: `GET /api/kelvo${ROOT}/${LOCATION.folder}/${id}`,
    times: 9,
    refuse: { status: 503 },
  });
  const leftMs = Date.parse(data.valid_until) - service.world.clock.now();
  // Looks for the timer whose delay lies within a minute of the time left: with 3,600,000 ms left,
  // 3,590,000 would match. Calling it by hand spares the test the wait.
  const resync = timers.mock.calls.find(([, ms = 0]) => Math.abs(ms - leftMs) < 60_000)?.[0];
  resync?.();
  await see('Current location could not be refreshed');
});
