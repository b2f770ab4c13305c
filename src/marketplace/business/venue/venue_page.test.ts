/*
 * Drives the venue page's store against a local test service, without drawing anything. The
 * service is started once for all the tests, so records written by one test can still be there in
 * the next, while each test gets a page of its own, opened and loaded. Approval is played by
 * running the service's review operations, and refusals and lost replies by its switches.
 */
import '../../../test_kit/marketplace_edition';
import type { LocalService } from '../../../../local_service/server';
import { atRest, pointPageInputs } from '../../../test_kit/point_page';
import { startTestService } from '../../../test_kit/service';
import { createVenuePage, mayDeclare, mayPropose, type VenuePage } from './venue_page';
import { correctionProposal, type VenueWorkspaceRecord } from './venue_records';

let service: LocalService;
let inputs: Awaited<ReturnType<typeof pointPageInputs>>;
let page: VenuePage;

beforeAll(async () => {
  service = await startTestService();
  inputs = await pointPageInputs(service);
});
beforeEach(async () => {
  page = createVenuePage({ ...inputs, canPayments: true });
  page.open();
  // The first read has to end before a test edits: records that arrive while an edit is unsent
  // aren't shown, and the page would stay without a workspace.
  await page.load();
});
afterEach(() => jest.restoreAllMocks());
afterAll(() => service.close());

/**
 * Holds just what `correctionProposal` reads, the venue's revision and the pickup point's id and
 * revision, hence the cast.
 */
const seen = { venue: { revision: 4 }, pickup: { id: 'counter', current_revision: 2 } } as VenueWorkspaceRecord;
const proposal = (facts: object) => ({
  expected_venue_revision: 4,
  reason: 'SELLER_PROPOSES_EXACT_VENUE_CORRECTION',
  ...facts,
});

// Blank text trims to nothing and counts as not given. A latitude without a longitude, or one of
// 91, makes no place. In the next to last case '68,5' becomes 68.5, and latitude 0 survives
// because the check is made on the text '0', not on the number.
test.each([
  [{ address: '  ', access_facts: '' }, 'VENUE_CORRECTION_FACTS_REQUIRED'],
  [{ address: 'Here', latitude: '38' }, 'VENUE_CORRECTION_COORDINATES_REQUIRED'],
  [{ latitude: '91', longitude: '68' }, 'VENUE_CORRECTION_COORDINATES_REQUIRED'],
  [{ address: ' Here ' }, proposal({ address: 'Here' })],
  [
    { latitude: '0', longitude: '68,5' },
    proposal({ physical_location: { latitude: 0, longitude: 68.5, provenance: 'ADMIN_REVIEWED' } }),
  ],
  [
    { pickup_instructions: 'Ring' },
    proposal({ pickup_instructions: 'Ring', pickup_point_id: 'counter', expected_pickup_revision: 2 }),
  ],
])('the edits %j make %j', (edits, made) => {
  expect(correctionProposal(seen, edits)).toEqual(made);
});

test('a correction changes the facts only once it is approved', async () => {
  page.correct({ pickup_instructions: 'Ring twice' });
  // An unsent correction blocks the declaration as well as leaving, because a successful send
  // clears both kinds of edits.
  expect([mayDeclare(page.get()), await page.mayLeave()]).toEqual([false, false]);
  await page.submitCorrection();
  await atRest(page);
  // Sending has cleared the edits, so leaving is allowed, yet the instructions are still undefined
  // until the review has run.
  expect([page.get().workspace?.pickup?.instructions, await page.mayLeave()]).toEqual([undefined, true]);
  service.world.operations.run('venue_correction_review');
  await page.load();
  expect(page.get().workspace?.pickup?.instructions).toBe('Ring twice');
});

test('a declaration carries the revision that was on screen when its edit began', async () => {
  page.toggle({ external_pos: true });
  expect(mayPropose(page.get())).toBe(false);
  // Stands for a declaration made elsewhere. Its expected revision 0 fits a point that has
  // declared nothing yet.
  const foreign = { expected_revision: 0, cash_at_pickup: true, phone_transfer: false, external_pos: false };
  await inputs.call(`/businesses/${inputs.business.id}/points/${inputs.point.id}/payment-capabilities`, foreign, 'PUT');
  // This read meets an unsent toggle and its records are dropped. The declaration below therefore
  // still carries revision 0, and the service answers with a conflict.
  await page.load();
  await page.declareCapabilities();
  expect(page.get()).toMatchObject({ failure: 'REVISION_CONFLICT', toggles: { external_pos: true } });

  await page.discard();
  // After the discard the page has the foreign declaration. The first touch copies its
  // `cash_at_pickup: true` and adds `external_pos`, which is why both methods are public in the
  // end.
  page.toggle({ external_pos: true });
  await page.declareCapabilities();
  await atRest(page);
  service.world.operations.run('payment_declaration_review');
  await page.load();
  expect(page.get().workspace?.public_payment_methods).toEqual([
    { method: 'CASH_AT_PICKUP' },
    { method: 'EXTERNAL_POS_AT_VENUE' },
  ]);
});

test('a failed read takes the form away only while nothing is unsaved', async () => {
  // Two refusals are needed: one for the read under way while the address is typed, one for the
  // read that `discard` starts.
  service.world.switches.add({ match: '*/venue-workspace', refuse: { status: 403 }, times: 2 });
  const reading = page.load();
  page.correct({ address: 'Typed meanwhile' });
  await reading;
  expect(page.get()).toMatchObject({ workspace: { can_propose: true }, edits: { address: 'Typed meanwhile' } });
  await page.discard();
  expect(page.get().workspace).toBeNull();
});

test('without the right to payments they are not asked for', async () => {
  const asked = jest.spyOn(inputs.api, 'venueCapabilities');
  const limited = createVenuePage({ ...inputs, canPayments: false });
  limited.open();
  await limited.load();
  expect([limited.get().workspace?.point.id, asked.mock.calls]).toEqual([inputs.point.id, []]);
});

test('a correction that never arrived stays typed: one that was sent before it does not pass for it', async () => {
  page.correct({ address: 'First' });
  // Kept from before the first correction was sent, and put back below, so that the screen doesn't
  // list 'First' when 'Second' goes out.
  const { workspace } = page.get();
  await page.submitCorrection();
  await atRest(page);
  page.set({ workspace });
  page.correct({ address: 'Second' });
  service.world.switches.add({ match: 'POST */venue-corrections', refuse: { status: 503 } });
  await page.submitCorrection();
  await expect(page.recover(inputs.api.reconcile)).rejects.toThrow();
  // Closing the wait makes the page compare the corrections with those read just before 'Second'
  // was sent. 'First' is already among them, so nothing is new and the text stays. A comparison
  // with the workspace on screen would have taken 'First' for the lost one.
  await page.recover(inputs.api.abandonUnsettledOriginal);
  expect(page.get().edits).toEqual({ address: 'Second' });
  await page.discard();
});

test.each([
  [
    'correction',
    'POST */venue-corrections',
    () => page.correct({ address: 'By the gate' }),
    () => page.submitCorrection(),
  ],
  [
    'declaration',
    'PUT */payment-capabilities',
    () => page.toggle({ external_pos: false }),
    () => page.declareCapabilities(),
  ],
])(
  'a %s that had arrived without an answer is no longer unsaved once its wait is closed',
  async (_, match, edit, send) => {
    edit();
    // The request gets through and its reply is lost, so the page can't tell a saved edit from a
    // failed one and keeps it as unsaved.
    service.world.switches.add({ match, dropReply: true });
    await send();
    await expect(page.recover(inputs.api.reconcile)).rejects.toThrow();
    expect(await page.mayLeave()).toBe(false);
    // Once the wait is closed, `recover` reads again, finds the new correction or the matching
    // newer declaration, and clears the edits.
    await page.recover(inputs.api.abandonUnsettledOriginal);
    expect([page.get().submitted, await page.mayLeave()]).toEqual([true, true]);
  },
);
