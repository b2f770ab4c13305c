/*
 * Checks the recovery panel at three depths: whole flows against a local service, the workspace
 * and its hook against scripted answers, and the pure rules by themselves. The two flow tests end
 * by looking into the service's own custody cases, so they prove what was recorded and not only
 * what the screen says. The scripted tests answer by URL, which lets them fail one case or change
 * a revision between two reads.
 */
import { createHash } from 'node:crypto';
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react-native';
import { SAMPLE_WORK } from '../../../../local_service/marketplace/ground/sample_work';
import { custodyCases } from '../../../../local_service/marketplace/handoff/custody_cases';
import type { LocalService } from '../../../../local_service/server';
import { ACTOR, refusal, runtimeBench } from '../../../test_kit/marketplace';
import { phone } from '../../../test_kit/phone';
import { servedPerson } from '../../../test_kit/seller';
import { startTestService } from '../../../test_kit/service';
import { press, see, usable } from '../../../test_kit/shop_page';
import { AutomaticReadProvider } from '../../ui_kit/frame/automatic_read';
import { useCaseControls } from './case_controls';
import { externalReturnAck } from './external_return_ack';
import { PhysicalRecoveryWorkspace } from './physical_recovery_workspace';
import { NO_INSPECTION, packageOffers, passesInspection, recoveryCaseSchema } from './recovery_case';

// Jest's default of five seconds is short for flows that go through a service and many renders.
jest.setTimeout(60_000);

let service: LocalService;
// A new service for each test, so that a case opened in one can't show up in the next.
beforeEach(async () => {
  service = await startTestService();
});
afterEach(() => service.close());

test("a market shopper opens an overdue task's case and hands over; a read behind the camera doesn't cost the photo", async () => {
  phone.permissions.allow('camera');
  const shopper = await servedPerson(service, 'shopper', 'ZEMRA');
  render(
    <AutomaticReadProvider watch={shopper.inputs.watchProtocol}>
      <PhysicalRecoveryWorkspace {...shopper.inputs} work orderId={SAMPLE_WORK.order} language="en" t={(key) => key} />
    </AutomaticReadProvider>,
  );
  // Disabled because no reason has been told yet; the text entered next is long enough to enable
  // it.
  expect(await screen.findByRole('button', { name: /^Deadline passed · / })).toBeDisabled();
  fireEvent.changeText(screen.getByLabelText('What happened?'), 'I fell ill');
  await press(/^Deadline passed/);
  await see(/Tomatoes/);
  // The plan is made on the service's side, so the page has to be woken to read it.
  service.world.operations.run('custody_review');
  act(shopper.wake);
  await see('Transfer to the approved successor');
  // Each package row has its own location field, but they share one value, so filling in the first
  // is enough.
  fireEvent.changeText(screen.getAllByLabelText('Actual location and condition')[0] as never, 'Row 3');
  await press('Take a current photo');
  await press('kelvo.capture');
  await usable('kelvo.confirmPhoto');

  // Holds back the answer to one read. The outer promise resolves once that read has begun, and
  // its value is the function that lets the answer through.
  const answerRead = await act(
    () =>
      new Promise<() => void>((begun) => {
        shopper.answer.mockImplementationOnce(
          (call) => new Promise((answer) => begun(() => answer(shopper.serve(call)))),
        );
        shopper.wake();
      }),
  );
  await press('kelvo.confirmPhoto');
  // The photo is confirmed while the read still hangs. The pause gives a `sendPhoto` that didn't
  // wait the time to fail before the answer arrives.
  await act(() => new Promise((waited) => setTimeout(waited, 50)));
  answerRead();
  await press('Hand over goods');
  await usable('Hand over goods');
  // Only the first package was photographed, so the second must stay where it is.
  expect(custodyCases(service.world)[0]?.packages.map((one) => one.isHandedOver)).toEqual([true, false]);
});

test('a courier whose goods are gone reports it with a photo, and the payment goes to review', async () => {
  phone.permissions.allow('camera');
  const courier = await servedPerson(service, 'courier', 'COURIER');
  // Together with `requestOpen`, a COURIER target brings up the button that opens a case for this
  // assignment.
  const target = { kind: 'COURIER', fact: { id: SAMPLE_WORK.assignment } } as const;
  render(
    <AutomaticReadProvider watch={courier.inputs.watchProtocol}>
      <PhysicalRecoveryWorkspace {...courier.inputs} {...{ target }} work requestOpen language="en" t={(key) => key} />
    </AutomaticReadProvider>,
  );
  fireEvent.changeText(await screen.findByLabelText('What happened?'), 'My bag was stolen');
  await press('Report a problem');
  await see(/Tomatoes/);
  fireEvent.changeText(screen.getAllByLabelText('Actual location and condition')[0] as never, 'North gate');
  // Chosen before the photo because the condition is sent with it. A current photo of goods that
  // aren't present is what offers the incident step.
  await press('Goods are missing', 'radio');
  await press('Take a current photo');
  await press('kelvo.capture');
  await press('kelvo.confirmPhoto');
  await press('Report an incident');
  await see('Package ✓');
  await see('Support is reviewing the payment.');
  // The loss is recorded for the photographed package alone.
  expect(custodyCases(service.world)[0]?.packages.map(({ isLost }) => isLost)).toEqual([true, false]);
});

test('a case that cannot be read leaves the others to choose from', async () => {
  const { api, answer } = runtimeBench('COURIER');
  // "lost" comes first, so it is the case read by default, and its 404 fails that read after the
  // lists have been stored.
  const items = ['lost', 'found'].map((case_id) => ({ case_id, assignment_id: 'a' }));
  answer.mockImplementation(async ({ url }) => {
    if (url?.endsWith('/own')) return { items };
    if (url?.endsWith('/lost')) throw refusal(404);
    return { case_id: 'found', case_revision: 1, state: 'CLOSED_BY_SUPPORT' };
  });
  const inputs = { api, actor: ACTOR, generation: 1, work: false, enabled: true, disabled: false } as const;
  render(<PhysicalRecoveryWorkspace {...inputs} language="en" t={(key) => key} />);
  const choices = await screen.findAllByRole('button', { name: /^View report/ });
  // The second button is "found", whose state begins with CLOSED_ and therefore shows the closing
  // notice.
  fireEvent.press(choices[1] as never);
  await see('The issue with the goods is closed.');
});

test('a press on a case that has changed since it was drawn is refused, and not taken for an unknown outcome', async () => {
  const { api, answer } = runtimeBench('COURIER');
  const record = { case_id: 'c', case_revision: 1, state: 'OPEN' };
  // The record is copied at each call, so a revision changed below shows up in the next read.
  answer.mockImplementation(async ({ url }) =>
    url?.endsWith('/own') ? { items: [{ case_id: 'c', assignment_id: 'a' }] } : { ...record },
  );
  const inputs = { api, actor: ACTOR, generation: 1, work: false, enabled: true, disabled: false } as const;
  const { result } = renderHook(() => useCaseControls('test', { ...inputs, language: 'en', t: (key) => key }));
  await waitFor(() => expect(result.current.held).not.toBeNull());
  act(() => result.current.set({ reason: 'My bag was stolen' }));

  // Keeps the panel as rendered at revision 1. Its `mayAct` stays true, so what decides is the
  // comparison with the current reading.
  const drawn = result.current;
  const send = jest.fn(async () => {});
  const pressDrawn = () => act(async () => drawn.held && drawn.pressCase(drawn.held, send));
  record.case_revision = 2;
  await act(drawn.refresh);
  await pressDrawn();
  expect(send).not.toHaveBeenCalled();
  // `mutation.run` was never reached, so there is no outcome that could be unknown.
  expect(result.current).toMatchObject({ failure: 'business', unknown: false });

  // With revision 1 back, the same old press goes through, although the reading is a new object:
  // id and revision count, not identity.
  record.case_revision = 1;
  await act(drawn.refresh);
  await pressDrawn();
  expect(send).toHaveBeenCalledTimes(1);
});

// The columns are party, task id, plan mode, condition in the photo, and the steps expected with a
// current photo.
test.each([
  ['CUSTODIAN', 'task', 'TRANSFER', 'PRESENT', ['handover']],
  ['CUSTODIAN', 'task', 'RETURN_EXTERNAL', 'PRESENT', ['externalAck']],
  ['CUSTODIAN', null, 'INCIDENT', 'PRESENT', []],
  ['CUSTODIAN', null, null, 'PRESENT', []],
  ['CUSTODIAN', null, 'TRANSFER', 'MISSING', ['incident']],
  ['CUSTODIAN', 'task', 'TRANSFER', 'MISSING', []],
  ['RECEIVER', null, 'RETURN_SELLER', 'PRESENT', ['accept']],
  ['RECEIVER', null, 'RETURN_EXTERNAL', 'DESTROYED', []],
])('%s under %s with the plan %s and goods %s is offered %j', (party, task_id, mode, condition, wanted) => {
  // A handover entry is there in every row, so whether `accept` is offered depends on the party
  // and the photo. A null mode means no plan for the package at all.
  const data = { plan: mode ? { p: { mode } } : {}, handover: { p: {} } };
  const record = recoveryCaseSchema.parse({ case_id: 'c', case_revision: 1, state: 'OPEN', data });
  const offered = (current: boolean) => {
    const one = { package_id: 'p', revision: 1, required_equipment: [], own_evidence: { id: 'e', current, condition } };
    const offers = packageOffers({ item: { case_id: 'c', party, task_id }, record }, one);
    return Object.entries(offers).flatMap(([name, isOffered]) => (isOffered ? name : []));
  };
  // The same photo marked as not current must offer nothing, whatever the row says.
  expect([offered(true), offered(false)]).toEqual([wanted, []]);
});

test('damaged or undescribed goods do not pass the inspection', () => {
  // Exactly 500 characters, the longest observation that passes.
  const sound = {
    ...NO_INSPECTION,
    count: true,
    label: true,
    safe: true,
    equipment: true,
    observation: 'x'.repeat(500),
  };
  // The empty fault is the control and must pass; each of the others spoils one thing, down to a
  // single character too many.
  const faults = [{}, { damage: true }, { label: false }, { observation: ' ' }, { observation: 'x'.repeat(501) }];
  expect(faults.map((fault) => passesInspection({ ...sound, ...fault }))).toEqual([true, false, false, false, false]);
});

test('an acknowledgement is the exact record in UTF-8, with the digest of the same bytes', async () => {
  const fields = { case_id: 'c', package_id: 'p', package_revision: 2, holder_user_id: 'u', source_sha256: null };
  // The null `source_sha256` has no key here, and the Cyrillic reference would show up any
  // encoding other than UTF-8.
  const record =
    '{"schema":"ORVA_EXTERNAL_RETURN_ACK_V1","case_id":"c","package_id":"p","package_revision":2,"holder_user_id":"u",' +
    '"outcome":"REFUSED","external_reference":"Чек № 7","synthetic":false,"occurred_utc":"1970-01-01T00:00:00.000Z"}';
  expect(
    await externalReturnAck(
      { ...fields, outcome: 'REFUSED', external_reference: 'Чек № 7', synthetic: false },
      new Date(0),
    ),
  ).toEqual({
    acknowledgement_content_base64: Buffer.from(record).toString('base64'),
    acknowledgement_sha256: createHash('sha256').update(record).digest('hex'),
  });
});
