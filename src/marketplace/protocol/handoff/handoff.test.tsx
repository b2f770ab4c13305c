/*
 * Runs the handoff page against a local service started anew for each test, with the courier or
 * the shopper as the person using it. Tests set up the meeting directly in the service's world,
 * then replace a person's `answer` to fail, lose or delay calls, and `wake` makes the page read
 * again. What the page shows is compared with what the service holds. Two tests leave the page
 * aside: one calls the service's API for its access rules, the other checks the portrait filter.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { Switch } from 'react-native';
import { SAMPLE_WORK } from '../../../../local_service/marketplace/ground/sample_work';
import { meetingOf, SAMPLE_GOODS } from '../../../../local_service/marketplace/handoff/meeting';
import { issueCode } from '../../../../local_service/marketplace/handover/codes';
import type { LocalService } from '../../../../local_service/server';
import * as dialogs from '../../../platform/dialogs';
import { noConnection, refusal } from '../../../test_kit/marketplace';
import { phone } from '../../../test_kit/phone';
import { servedPerson } from '../../../test_kit/seller';
import { startTestService } from '../../../test_kit/service';
import { press, see, tick, usable } from '../../../test_kit/shop_page';
import { verifiedPortraitUri } from '../codes/portrait';
import { HandoffProtocolWorkspace } from './handoff_workspace';

// Replaces Jest's default limit of five seconds.
jest.setTimeout(60_000);

let service: LocalService;
beforeEach(async () => {
  service = await startTestService();
});
afterEach(() => service.close());

const NOT_READY = /^Current verified working profile or assignment is missing/;
const { assignment, task } = SAMPLE_WORK;

/**
 * Puts the meeting past its pairing step: both sides have seen each other and the pair code is
 * spent. A spent money code stands for paid goods, and null for unpaid ones. `Object.assign`
 * returns the meeting itself, so codes the service issues later can be read from the result.
 */
function pairUp(isPaid = false) {
  const used = (purpose: 'PAIR_MEETING' | 'MONEY_RECEIPT') => ({ ...issueCode(service.world, purpose), isUsed: true });
  const moneyCode = isPaid ? used('MONEY_RECEIPT') : null;
  return Object.assign(meetingOf(service.world), {
    seenBy: new Set(['one', 'other']),
    pairCode: used('PAIR_MEETING'),
    moneyCode,
  });
}

/**
 * The returned person carries the `answer` mock and `wake`, with which a test steers the page
 * after it is drawn.
 */
async function draw(participant: 'COURIER' | 'ZEMRA') {
  const person = await servedPerson(service, participant === 'COURIER' ? 'courier' : 'shopper', participant);
  const page = { ...person.inputs, ...SAMPLE_WORK, participant, t: (key: string) => key, onChanged: () => {} };
  render(<HandoffProtocolWorkspace {...page} language="en" />);
  return person;
}

/**
 * Gives undefined when no switch matches, so an expected false also proves that the switch is
 * there.
 */
const isOn = (name: string | RegExp) =>
  screen.UNSAFE_getAllByType(Switch).find(({ props }) => props.accessibilityLabel.match(name))?.props.value;

test('a failed read takes no typed code or tick away; unpaid goods are not received; new terms empty the ticks', async () => {
  const meeting = pairUp();
  const courier = await draw('COURIER');
  await tick(/Tomatoes/);
  await tick('I checked the exact packages shown');
  fireEvent.changeText(screen.getByLabelText('Six-digit code'), meeting.moneyCode?.digits);
  // Both ticks are set, so the unpaid goods are what keeps this button disabled.
  expect(screen.getByRole('button', { name: 'I received these selected packages' })).toBeDisabled();

  const failed = jest.fn(() => Promise.reject(noConnection()));
  // Reads of the current state fail while other calls are still served.
  courier.answer.mockImplementation((call) => (call.url?.endsWith('/current') ? failed() : courier.serve(call)));
  act(courier.wake);
  await waitFor(() => expect(failed).toHaveBeenCalled());
  // Lets the page finish handling the rejected read before it is examined.
  await act(async () => {});
  expect(screen.getByRole('button', { name: 'Verify money receipt' })).toBeDisabled();
  expect(screen.getByText(NOT_READY)).toBeOnTheScreen();
  courier.answer.mockImplementation(courier.serve);
  act(courier.wake);
  // The button needs a non-empty draft, so its return shows that the typed code survived the
  // failed read.
  await usable('Verify money receipt');
  expect(isOn(/Tomatoes/)).toBe(true);

  await press('Verify money receipt');
  await see('Receipt completed');
  // The ticks were given for the terms before payment and must be given again for the new ones.
  expect(isOn(/Tomatoes/)).toBe(false);
  expect(isOn('I checked the exact packages shown')).toBe(false);
});

test('a read closes no code and reports no fault; a lost reply is read back, not sent again', async () => {
  const shopper = await draw('ZEMRA');
  await see('Jamshed Olimov');
  shopper.answer.mockImplementation(async (call) => {
    const reply = await shopper.serve(call);
    // Thrown after `serve` has finished: the service has issued the code and just the reply is
    // lost. A second request would be wrong here, so the button stays disabled and the result is
    // read back.
    if (call.data && call.url?.endsWith('/pair')) throw noConnection();
    return reply;
  });
  await press('Request meeting code');
  await see(/^Result unknown/);
  const digits = meetingOf(service.world).pairCode?.digits ?? '';
  expect(screen.getByRole('button', { name: 'Request meeting code' })).toBeDisabled();
  await press('Read original result');
  await press('Show my private code');
  await see(digits);
  let letRead = () => {};
  // The promise callback runs at once, so `letRead` is the real resolver before any call waits on
  // it.
  const held = new Promise<void>((resolve) => (letRead = resolve));
  shopper.answer.mockImplementation((call) => held.then(() => shopper.serve(call)));
  act(shopper.wake);
  // The button is looked for among hidden elements, since it lies behind the open code.
  const behindCode = { includeHiddenElements: true };
  const show = () => screen.getByRole('button', { name: 'Show my private code', ...behindCode });
  // The disabled button shows that the read is under way; until it ends, the page must not report
  // a fault.
  await waitFor(() => expect(show()).toBeDisabled());
  expect(screen.queryByText(NOT_READY, behindCode)).toBeNull();
  letRead();
  await waitFor(() => expect(show()).toBeEnabled());
  await see(digits);
});

test('a request that never arrived is given up, and the next one goes out', async () => {
  const ask = jest.spyOn(dialogs, 'showAlert').mockImplementation(() => {});
  const shopper = await draw('ZEMRA');
  await see('Jamshed Olimov');
  // Here the call is rejected without reaching `serve`, so the service has no result to read back.
  shopper.answer.mockImplementation((call) =>
    call.data && call.url?.endsWith('/pair') ? Promise.reject(noConnection()) : shopper.serve(call),
  );
  await press('Request meeting code');
  await press('Read original result');
  await press('Close wait');
  shopper.answer.mockImplementation(shopper.serve);
  // The alert is mocked and shows nothing, so the test presses the second button in its third
  // argument. Service is restored first, so the next request can arrive.
  await act(async () => ask.mock.calls[0]?.[2]?.[1]?.onPress?.());
  await press('Request meeting code');
  await press('Show my private code');
  await see(meetingOf(service.world).pairCode?.digits ?? 'none');
});

test.each(['Request meeting code', 'Show my private code'])(
  'after a refused "%s" the next step waits for no reading but its own, and the page says that it was refused',
  async (name) => {
    // An unused pair code already exists, so showing it is possible without requesting one.
    Object.assign(meetingOf(service.world), { pairCode: issueCode(service.world, 'PAIR_MEETING') });
    const shopper = await draw('ZEMRA');
    await usable(name);
    // Refuses just the next call; the reads that follow are served, which makes the button usable
    // again with no further action.
    shopper.answer.mockRejectedValueOnce(refusal(409, 'PAIR_REVISION_STALE'));
    await press(name);
    await see(NOT_READY);
    await usable(name);
    // Checked once the button is back: a successful read must not wipe out the message about the
    // refusal. The next successful press does.
    expect(screen.getByText(NOT_READY)).toBeOnTheScreen();
    await press(name);
    await waitFor(() => expect(screen.queryByText(NOT_READY)).toBeNull());
  },
);

test("another meeting's people are not shown", async () => {
  const shopper = await servedPerson(service, 'shopper', 'ZEMRA');
  const other = { ...SAMPLE_WORK, assignment_id: 'another' };
  // `other` is spread last, so the reply keeps its people but names another assignment.
  shopper.answer.mockImplementation(async (call) => ({ ...(await shopper.serve(call)), ...other }));
  const page = { ...shopper.inputs, ...SAMPLE_WORK, t: (key: string) => key, onChanged: () => {} };
  render(<HandoffProtocolWorkspace {...page} participant="ZEMRA" language="en" />);
  await see(NOT_READY);
  expect(screen.queryByText('Jamshed Olimov')).toBeNull();
});

test("a courier scans the market shopper's code in place of typing it", async () => {
  phone.permissions.allow('camera');
  // Overrides the null from `pairUp` with a money code that is not yet used.
  const { moneyCode } = Object.assign(pairUp(), { moneyCode: issueCode(service.world, 'MONEY_RECEIPT') });
  await draw('COURIER');
  await press('Scan receipt QR');
  await screen.findByTestId('live-camera');
  // The picture's text has four parts split by colons; the last two are the challenge's id and the
  // digits.
  await act(async () => phone.camera.showCode(`ORVA2:MONEY_RECEIPT:${moneyCode.id}:${moneyCode.digits}`));
  await see('Receipt completed');
});

// The refusals differ: 404 for someone outside the meeting, 403 for a participant asking for the
// other's code, 409 for attesting goods before payment.
test("the service gives each code to its owner only, and the courier's only for paid and attested packages", async () => {
  const [courier, shopper, stranger] = await Promise.all([
    servedPerson(service, 'courier', 'COURIER'),
    servedPerson(service, 'shopper', 'ZEMRA'),
    servedPerson(service, 'owner', 'COURIER'),
  ]);
  const [one = '', other = ''] = SAMPLE_GOODS.map(({ id }) => id);
  const refused = (status: number) => ({ response: { status } });
  const terms = {
    zemra_task_id: task,
    assignment_generation: 1,
    zemra_assignment_generation: 1,
    context_generation: 1,
  };
  const attest = () =>
    courier.api.zemraHandoff(assignment, 'goods-attest', {
      ...terms,
      goods_received: true,
      package_revisions: { [one]: 1 },
    });
  pairUp();
  await courier.api.zemraHandoffCurrent(assignment, task);
  await expect(stranger.api.zemraHandoffCurrent(assignment, task)).rejects.toMatchObject(refused(404));
  await expect(courier.api.protocolPairShow(assignment, task, 'ZEMRA')).rejects.toMatchObject(refused(403));
  await expect(courier.api.zemraReceiptCode(assignment, task, 'MONEY_RECEIPT')).rejects.toMatchObject(refused(403));
  await expect(attest()).rejects.toMatchObject(refused(409));

  // Pairing again, now with a spent money code, lets the same attestation through.
  const meeting = pairUp(true);
  await attest();
  await expect(shopper.api.zemraReceiptCode(assignment, task, 'GOODS_RECEIPT', 1, { [one]: 1 })).rejects.toMatchObject(
    refused(403),
  );
  const proof = { ...terms, code: meeting.goods?.code.digits, challenge_id: meeting.goods?.code.id };
  const enter = (package_revisions: object) =>
    shopper.api.zemraHandoff(assignment, 'goods-code', { ...proof, package_revisions });
  // Only the first package was attested, so a proof that names both is turned down. The same code
  // then works for the right package, which shows that the wrong try did not use it up.
  expect(await enter({ [one]: 1, [other]: 1 })).toEqual({ accepted: false });
  expect(await enter({ [one]: 1 })).toEqual({ accepted: true });
});

test('a portrait shows only when it is the one asked for, and a small picture', () => {
  const asked = { user_id: 'a', portrait_revision: 2 };
  // 65,536 bytes is the largest size accepted; one more is among the faults below.
  const reply = { ...asked, byte_length: 65_536, content_type: 'image/webp', content_base64: 'AA==' };
  expect(verifiedPortraitUri(reply, asked)).toBe('data:image/webp;base64,AA==');
  // Each fault changes one field of a valid reply, so each check has to reject on its own.
  for (const fault of [
    { user_id: 'b' },
    { portrait_revision: 1 },
    { byte_length: 65_537 },
    { content_type: 'image/gif' },
  ]) {
    expect(verifiedPortraitUri({ ...reply, ...fault }, asked)).toBeNull();
  }
});
