/*
 * Drives the code entry through a simulated phone and a verify callback whose answer the test
 * holds back, so that events can fall between sending a code and hearing about it. The cases cover
 * a trip to the background, scans made while the entry is disabled or already sending, and the
 * wording under the business look.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { idOf } from '../../../test_kit/marketplace';
import { phone, resetPhone } from '../../../test_kit/phone';
import { BusinessVisualContext } from '../../../visual_kit/shop/looks';
import { PurposeCodeEntry } from './purpose_code_entry';

const challenge = { challenge_id: idOf('c'), state: 'AWAITING' };
const INVALID = 'This code does not match the purpose or current operation.';

function drawEntry() {
  // Collects the resolver of each `onVerify` call; a call stays unanswered until the test invokes
  // its entry here.
  const replies: Array<(reply: { accepted: boolean }) => void> = [];
  const onVerify = jest.fn(() => new Promise((reply) => replies.push(reply)));
  // `draftActive` stays on, so a rerender with `disabled` true must leave the camera open.
  const entry = (disabled: boolean) => (
    <PurposeCodeEntry draftActive purpose="GOODS_RECEIPT" language="en" {...{ challenge, disabled, onVerify }} />
  );
  render(entry(false));
  return { onVerify, replies, entry };
}

const press = (name: string) => act(async () => void fireEvent.press(screen.getByRole('button', { name })));
const field = () => screen.getByLabelText('Six-digit code');

beforeEach(resetPhone);

test('a typed code goes with the foreground, and so does the answer to it', async () => {
  const { replies } = drawEntry();
  fireEvent.changeText(field(), '012345');
  await press('Verify package receipt');
  await act(async () => phone.background());
  await act(async () => phone.foreground());
  // This answer belongs to the entry that was replaced on leaving, so its refusal must not appear
  // in the new one.
  await act(async () => replies[0]?.({ accepted: false }));
  expect(field()).toHaveDisplayValue('');
  expect(screen.queryByText(INVALID)).toBeNull();
});

test('the camera outlasts its permission question and a read, and sends only a fitting code, once', async () => {
  const { onVerify, replies, entry } = drawEntry();
  const scan = (purpose: string) => phone.camera.showCode(`ORVA2:${purpose}:${challenge.challenge_id}:012345`);
  await press('Scan receipt QR');
  await press('Allow camera');
  screen.rerender(entry(true));
  // A fitting code scanned while disabled is ignored, not queued for later.
  await act(async () => scan('GOODS_RECEIPT'));
  screen.rerender(entry(false));
  // The wrong purpose fails in `handoffCode`, before `onVerify` is reached, and the attempt closes
  // the camera; hence the second press on the scan button.
  await act(async () => scan('MONEY_RECEIPT'));
  screen.getByText(INVALID);
  expect(onVerify).not.toHaveBeenCalled();

  await press('Scan receipt QR');
  // A camera reports the picture with every frame.
  await act(async () => ['GOODS_RECEIPT', 'GOODS_RECEIPT'].forEach(scan));
  // The second frame meets the in-flight flag that the first one set, so one call is recorded.
  expect(onVerify.mock.calls).toEqual([[{ code: '012345', challenge_id: challenge.challenge_id }]]);
  await act(async () => replies[0]?.({ accepted: true }));
  expect(screen.queryByText(INVALID)).toBeNull();
});

test.each([
  ['PICKUP_AUTHORIZATION', 'Code from the recipient’s app', 'Verify receiving code', true],
  ['MONEY_RECEIPT', 'Six-digit code', 'Verify money receipt', false],
] as const)('in the business look a code for %s is asked as %p', async (purpose, title, verify, speaksOfGoods) => {
  const onVerify = jest.fn(async () => ({ accepted: true }));
  render(
    <BusinessVisualContext value={{ identity: 'shop', language: 'en' }}>
      <PurposeCodeEntry language="en" disabled={false} {...{ purpose, challenge, onVerify }} />
    </BusinessVisualContext>,
  );
  expect(screen.queryByText(/confirm the goods handover/) !== null).toBe(speaksOfGoods);
  fireEvent.changeText(screen.getByLabelText(title), '012345');
  await press(verify);
  expect(onVerify).toHaveBeenCalledWith({ code: '012345', challenge_id: challenge.challenge_id });
});
