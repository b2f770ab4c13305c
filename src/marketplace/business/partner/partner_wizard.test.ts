/*
 * Runs the partner wizard against a local service, from the first save to the approval, with lost
 * replies, concurrent saves and uploads on the way. The service and its data last for the whole
 * run, while each test gets a new wizard. The tests therefore depend on their order: the first
 * expects an application at revision 0, and later ones find steps already saved.
 */
import '../../../test_kit/marketplace_edition';
import { waitFor } from '@testing-library/react-native';
import { workbenchPersonId } from '../../../../local_service/marketplace/ground/workbench_people';
import type { LocalService } from '../../../../local_service/server';
import { simulatedPhone } from '../../../platform/browser_phone/phone.web';
import { clock } from '../../../platform/clock';
import { photoLibrary } from '../../../platform/photo_library';
import { scalePicture } from '../../../platform/picture_scaling';
import { atRest, pointPageInputs } from '../../../test_kit/point_page';
import { startTestService } from '../../../test_kit/service';
import { LONGEST_PHOTO_TEXT } from '../../runtime/records/draft_forms';
import { authorization } from './partner_edits';
import { hasConcurrentEdit, invitedAccount } from './partner_state';
import { createPartnerWizard, type PartnerWizard } from './partner_wizard';

// Jest lifts this call above the imports, so the document code gets the mock too. It returns
// undefined until a test queues a result.
jest.mock('../../../platform/picture_scaling', () => ({ scalePicture: jest.fn() }));

const SAVE = 'PUT */onboarding/steps/*';
let service: LocalService;
let inputs: Awaited<ReturnType<typeof pointPageInputs>>;
let wizard: PartnerWizard;
let close: () => void;

beforeAll(async () => {
  service = await startTestService();
  inputs = await pointPageInputs(service);
});
beforeEach(async () => {
  jest.spyOn(photoLibrary, 'requestPermission').mockResolvedValue(true);
  wizard = createPartnerWizard(inputs);
  close = wizard.open();
  await wizard.load();
});
afterEach(async () => {
  await atRest(wizard);
  close();
  jest.restoreAllMocks();
});
afterAll(() => service.close());

const path = () => `/businesses/${inputs.business.id}/venues/${inputs.point.market_id}/onboarding`;
const stored = async () => (await inputs.call(path())).body;
/**
 * Reads the revision just before saving, so this save is accepted and the wizard under test is
 * left with an older baseRevision.
 */
const colleagueSaves = async (fields: object) =>
  inputs.call(`${path()}/steps/BUSINESS`, { expected_revision: (await stored()).revision, fields }, 'PUT');
/**
 * The bytes after head are zero. The declared type matches neither signature, so an upload passes
 * only if the type is taken from the bytes.
 */
const picture = (head: number[], length = 16) => {
  const bytes = new Uint8Array(length);
  bytes.set(head);
  simulatedPhone.camera.setNext({ bytes, type: 'image/heic' });
};
const JPEG = [0xff, 0xd8, 0xff];

// The tests follow one application from its first save to its approval.
test('leaving a step that was never saved saves its defaults; later only what changed is sent', async () => {
  const sent = jest.spyOn(inputs.api, 'onboardingStep');
  // Neither step has a draft yet, so leaving it sends its starting fields. Each save raises the
  // revision by one, hence the expected 0, 1 and 2 below.
  await wizard.move('VENUE');
  await wizard.move('BUSINESS');
  wizard.change({ legal_name: 'Bahor LLC' });
  expect(await wizard.mayLeave()).toBe(true);
  expect(sent.mock.calls.map(([, , step, body]) => [step, body])).toMatchObject([
    ['BUSINESS', { expected_revision: 0, fields: { display_name: 'Bahor', responsible_user_ids: [inputs.actor] } }],
    ['VENUE', { expected_revision: 1, fields: { directory_revision: 1 } }],
    ['BUSINESS', { expected_revision: 2 }],
  ]);
  // toMatchObject would let further fields pass; this compares the whole value and so proves that
  // legal_name went alone.
  expect(sent.mock.lastCall?.[3]).toHaveProperty('fields', { legal_name: 'Bahor LLC' });
});

test('a double tap on the way forward opens one step', async () => {
  // The clock stands still at 10,000, so the second advance counts as a double tap; at 10,600 the
  // same call goes through.
  const now = jest.spyOn(clock, 'monotonic').mockReturnValue(10_000);
  await wizard.advance('VENUE');
  await wizard.advance('PICKUP_HOURS');
  expect(wizard.get().step).toBe('VENUE');
  now.mockReturnValue(10_600);
  await wizard.advance('PICKUP_HOURS');
  expect(wizard.get().step).toBe('PICKUP_HOURS');
});

test("a colleague's save is neither overwritten nor allowed to take typed text; merging keeps both", async () => {
  wizard.change({ contact_email: 'own@bahor.tj', governed_fields: { tax_number: '123' } });
  await colleagueSaves({ contact_phone: '+992900000000', governed_fields: { trade_licence: 'P-7' } });
  await wizard.load();
  expect(hasConcurrentEdit(wizard.get())).toBe(true);
  // Moving has to save first, and that fails on the outdated base revision, so the wizard stays on
  // BUSINESS.
  await wizard.move('VENUE');
  expect(wizard.get()).toMatchObject({ step: 'BUSINESS', failure: 'REVISION_CONFLICT' });

  wizard.mergeEdits();
  expect(await wizard.save()).toBe(true);
  expect((await stored()).draft.BUSINESS).toMatchObject({
    contact_email: 'own@bahor.tj',
    contact_phone: '+992900000000',
    governed_fields: { tax_number: '123', trade_licence: 'P-7' },
  });
});

test('a read that comes during a save waits for it', async () => {
  wizard.change({ contact_email: 'new@bahor.tj' });
  const read = jest.spyOn(inputs.api, 'onboarding');
  // Not awaited, so that load arrives while the save is still running.
  const moving = wizard.move('VENUE');
  await wizard.load();
  expect(read).not.toHaveBeenCalled();
  await moving;
  expect(wizard.get()).toMatchObject({ step: 'VENUE', changed: null });
  expect(read).toHaveBeenCalledTimes(1);
});

test('a lost reply bars writes, but not discarding, moving or leaving, and its wait can be closed', async () => {
  // The service carries out the save but its reply is lost: the last check finds the name Lost in
  // the edits although save returned false.
  service.world.switches.add({ match: SAVE, dropReply: true });
  wizard.change({ display_name: 'Lost' });
  expect(await wizard.save()).toBe(false);
  // mayLeave is false because a change is unsaved and cannot be sent now. After discard it is
  // true, though the outcome is still unresolved.
  expect([wizard.get().unresolved, await wizard.mayLeave()]).toEqual([true, false]);
  wizard.discard();
  await wizard.move('PAYMENT');
  await wizard.move('STAFF');
  expect([wizard.get().step, await wizard.mayLeave(), await wizard.save()]).toEqual(['STAFF', true, false]);

  const { api } = inputs;
  // Once reconcile has failed, mayAbandonOriginal is true, and the wait can be closed by giving
  // the request up.
  await expect(wizard.recover(api.reconcile)).rejects.toThrow();
  expect([wizard.get().unresolved, api.mayAbandonOriginal()]).toEqual([true, true]);
  await wizard.recover(api.abandonUnsettledOriginal);
  await atRest(wizard);
  expect(wizard.get()).toMatchObject({ unresolved: false, edits: { BUSINESS: { display_name: 'Lost' } } });
});

test('a document is PNG or JPEG by its bytes, and is scaled until the journal takes it', async () => {
  const sent = jest.spyOn(inputs.api, 'onboardingDocument');
  const upload = () => wizard.upload('registration_certificate', 'BUSINESS');
  // Choosing nothing makes pickDocument return null, which is not a failure.
  simulatedPhone.camera.setNext('none');
  await upload();
  expect(wizard.get().failure).toBeNull();
  picture([0x47, 0x49, 0x46]);
  await upload();
  expect(wizard.get().failure).not.toBeNull();
  expect(sent).not.toHaveBeenCalled();

  const scale = jest.mocked(scalePicture);
  // The first result is four characters over the limit and forces a second round; the second fits.
  scale.mockResolvedValueOnce('/9j/'.padEnd(LONGEST_PHOTO_TEXT + 4, 'A')).mockResolvedValueOnce('/9j/AAAA');
  // 3,000,000 bytes make 4,000,000 characters of base64, which is over the limit, so scaling
  // begins.
  picture(JPEG, 3_000_000);
  await upload();
  expect(sent.mock.calls.map(([, , body]) => body)).toMatchObject([
    { media_type: 'image/jpeg', content_base64: '/9j/AAAA' },
  ]);
  // The second round multiplies the factor by 0.9 and by a root just below 1, so it comes out
  // under nine tenths of the first.
  const [first, second] = scale.mock.calls.map(([, { factor }]) => factor);
  expect(second).toBeLessThan(first ?? 0);
  await wizard.save();
  const { draft, documents } = await stored();
  expect(draft.BUSINESS.document_ids).toEqual([documents[0].id]);
});

// The first account is one character short of 36, and the second has a g, which is no hex digit.
// The third shows that capitals pass unchanged, the fourth that a profile reference is reduced to
// its id.
test.each([
  ['a'.repeat(35), null],
  [`${'a'.repeat(35)}g`, null],
  ['AAAAAAAA-AAAA-4AAA-8AAA-AAAAAAAAAAAA', 'AAAAAAAA-AAAA-4AAA-8AAA-AAAAAAAAAAAA'],
  [' orva-profile:aaaaaaaa-aaaa-4aaa-8aaa-aaaaaaaaaaaa', 'aaaaaaaa-aaaa-4aaa-8aaa-aaaaaaaaaaaa'],
])('the account %j is invited as %s', (account, id) => {
  expect(invitedAccount({ ...wizard.get(), account })).toBe(id);
});

test('an incomplete application is refused; a complete one is live only after its review', async () => {
  await wizard.move('REVIEW');
  expect(await wizard.submit()).toBe(false);

  // Passing through PICKUP_HOURS saves its defaults on leaving; otherwise the step would have no
  // entry and the application would stay incomplete.
  await wizard.move('PICKUP_HOURS');
  await wizard.move('STAFF');
  wizard.set({ account: workbenchPersonId('newcomer') });
  await wizard.invite();
  const member = (name: 'preparer' | 'newcomer') =>
    wizard.get().members?.find(({ user_id }) => user_id === workbenchPersonId(name));
  expect(member('newcomer')).toMatchObject({ status: 'INVITED', trading_point_id: inputs.point.id });
  wizard.change(authorization(wizard.get().edits.STAFF, member('preparer')?.id ?? '', true));

  await wizard.move('PAYMENT');
  wizard.change({ proposed_recipient_label: ' Dilshod ', proposed_receiving_identifier: '+992900001001' });
  await wizard.configureRecipient();
  // The second call revises the instruction, hence current_revision 2; the blanks around the name
  // are kept.
  await wizard.configureRecipient();
  expect(wizard.get().instruction).toMatchObject({ current_revision: 2, data: { recipient_label: ' Dilshod ' } });

  await wizard.move('FULFILLMENT');
  wizard.change({ supports_accept_decline: true, packaging_instructions: 'Paper bags' });
  await wizard.move('REVIEW');
  expect(await wizard.submit()).toBe(true);
  expect(wizard.get().record?.activation?.status).toBe('VENUE_NOT_ACTIVE_FOR_ORDERS');
  // Submitting alone does not make the venue live. The review runs on the service, and the wizard
  // learns its result from the next load.
  service.world.operations.run('partner_review');
  await wizard.load();
  expect(wizard.get().record?.activation?.status).toBe('LIVE_ORDER_ELIGIBLE');
});

const meet = (match: string) => service.world.switches.add({ match, dropReply: true });
/**
 * Takes the steps that end an unknown result: asking for the outcome fails, the request is given
 * up, and the wizard is left to settle before anything is checked.
 */
async function closeWait() {
  const { api } = inputs;
  await expect(wizard.recover(api.reconcile)).rejects.toThrow();
  await wizard.recover(api.abandonUnsettledOriginal);
  await atRest(wizard);
}

test('a lost save that had arrived leaves nothing to merge or to save again, nor an old way of being paid', async () => {
  await wizard.move('PAYMENT');
  // On the screen an effect of PartnerOnboarding does this after a change of step; here the test
  // has to.
  await wizard.readStep();
  wizard.change({ proposed_recipient_label: 'Bahor', proposed_receiving_identifier: '+992900000002' });
  meet('PUT */receiving-instructions');
  await wizard.configureRecipient();
  await closeWait();
  await waitFor(() => expect(wizard.get().instruction?.data.recipient_label).toBe('Bahor'));
  meet(SAVE);
  expect(await wizard.save()).toBe(false);
  await closeWait();
  // The save had arrived, so the record read afterwards holds the same label and no change is
  // left.
  expect(wizard.get()).toMatchObject({ changed: null, edits: { PAYMENT: { proposed_recipient_label: 'Bahor' } } });
});

test('a blank that the server takes from the end of a text is no unsaved edit after a lost save, but stays while typing', async () => {
  await colleagueSaves({ legal_name: 'Bahor' });
  await wizard.load();
  wizard.change({ legal_name: 'Bahor ' });
  // A read that comes during typing leaves the blank in place, so the next word can follow it.
  await wizard.load();
  expect(wizard.get().edits.BUSINESS.legal_name).toBe('Bahor ');
  service.world.switches.add({ match: SAVE, refuse: { status: 503 } });
  await wizard.save();
  // What is left unsaved differs from the stored Bahor by the final blank alone, and once the wait
  // is closed that no longer counts as a change.
  await closeWait();
  expect(wizard.get().changed).toBeNull();
});

test('an invitation that had arrived without an answer leaves the field', async () => {
  await wizard.move('STAFF');
  wizard.set({ account: workbenchPersonId('courier') });
  meet('POST */members');
  await wizard.invite();
  await closeWait();
  // The invitation did arrive, so the field empties although no answer came; waitFor allows for
  // the read that shows it.
  await waitFor(() => expect(wizard.get().account).toBe(''));
});
