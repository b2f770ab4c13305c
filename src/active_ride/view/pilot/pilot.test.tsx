/*
 * Tests the list of pilot memberships and the funding notice through the texts that a user would
 * read. The API's read call is replaced by a spy, so each test sets its own replies before it
 * draws the card. The notice needs no request and is drawn straight from a payment state. Texts
 * are compared in screen order, which also pins down which lines are left out.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { api, setAccessToken } from '../../../core_api/core_client';
import { drawInApp, drawRoute } from '../../../test_kit/render';
import { PilotCard } from './pilot_card';
import { PilotFundingNotice } from './pilot_funding_notice';

const read = jest.spyOn(api, 'get');
// Replies belong to one test; the reset keeps a leftover reply from answering the next test's
// request.
afterEach(() => read.mockReset());

/**
 * Has model version 2 and no funded ride limit, so its ride counts show because of the version
 * alone.
 */
const mills = { id: 1, program_name: 'Mills', status: 'ACTIVE_TESTING', model_version: 2, thread_id: 't1' };
/**
 * The contents of every text on the screen that isn't empty, in drawing order.
 */
const texts = () => screen.queryAllByText(/./).map((text) => text.props.children);

test('after a retry the memberships show, each with its own terms and conversation', async () => {
  const memberships = [
    { ...mills, used_rides: 0, available_rides: 10 },
    { id: 2, status: 'INVITED', model_version: 1, funded_ride_limit: null, thread_id: 't2' },
  ];
  // The first read fails and every later one succeeds, so the list can only come from the press on
  // Retry.
  read.mockRejectedValueOnce(new Error('down')).mockResolvedValue({ data: { memberships } });
  const navigate = jest.fn();
  await drawRoute('Menu', () => <PilotCard navigation={{ navigate }} />);
  fireEvent.press(await screen.findByText('Retry'));
  // The second button is taken on purpose: pressing it must open t2, which proves that each card
  // carries its own conversation.
  const [, second] = await screen.findAllByText('Open conversation');
  // The second membership has no name, so the general title stands in. With version 1 and a null
  // limit it shows no ride counts.
  expect(texts()).toEqual([
    ...['Mills', 'Your participation: Testing', 'Used test rides: 0', 'Available test rides: 10'],
    ...['Program limits apply; no separate ride approval.', 'Open conversation'],
    ...['ORVA Pilot / Administrator', 'Your participation: Invited', 'Open conversation'],
  ]);
  if (second) fireEvent.press(second);
  expect(navigate).toHaveBeenCalledWith('PassengerInboxThreadScreen', { threadId: 't2' });
});

test("another sign-in never sees the last one's memberships", async () => {
  read.mockResolvedValue({ data: { memberships: [mills] } });
  await drawRoute('Menu', () => <PilotCard navigation={{ navigate: jest.fn() }} />);
  await screen.findByText('Mills');
  // The card stays mounted and focused while the token changes. What was loaded for the earlier
  // sign-in must vanish at once, without waiting for another read.
  await act(async () => setAccessToken('somebody-else', true));
  expect(texts()).toEqual([]);
});

// The rows cover an unapproved funding, which draws nothing, one of version 1 without bonus lines,
// and one of version 2 with them. Amounts that are absent show as a dash, and given ones keep
// their digits, as in 9.5000.
test.each<[object, string[]]>([
  [{ approved: false }, []],
  [
    { model_version: 1 },
    ['ORVA funds this ride', 'Ride fare: 9.5000 TJS', 'ORVA-funded amount: — TJS', 'You pay: 0 TJS'],
  ],
  [
    { model_version: 2, company_funded_amount: '7.5', bonus_amount: '2', held_bonus: '3' },
    [
      ...['ORVA funds this ride', 'Ride fare: 9.5000 TJS', 'ORVA-funded amount: 7.5 TJS'],
      ...['Bonus applied automatically: 2 Bonus = — TJS', 'Bonus reserved; unused amount is released: 3 Bonus'],
      'You pay: 0 TJS',
    ],
  ],
])('the funding notice of %j', async (funding, lines) => {
  const pilot_funding = { approved: true, authoritative_fare: '9.5000', ...funding };
  await drawInApp(<PilotFundingNotice paymentState={{ currency_code: 'TJS', pilot_funding }} />);
  expect(texts()).toEqual(lines);
});

// A received payment and a pending one differ in the closing line. Only the second row has version
// 2, so only there may the text about the Bonus credit appear.
test.each([
  [{ driver_payment_received: true }, 'ORVA records the payment as discharged.'],
  [{ model_version: 2 }, 'ORVA payment is pending. This is not cash received.'],
])('the driver reads what is due to them, with %j', async (funding, outcome) => {
  const pilot_funding = { approved: true, driver_entitlement: '8.10', ...funding };
  await drawInApp(<PilotFundingNotice driver paymentState={{ currency: 'TJS', pilot_funding }} />);
  // The driver's own lines come last, after what the passenger pays, so the final three lines are
  // enough to check both.
  expect(texts().slice(-3)).toEqual(['You pay: 0 TJS', 'Driver entitlement: 8.10 TJS', outcome]);
  expect(texts().some((line) => line.startsWith('The Bonus credit'))).toBe('model_version' in funding);
});
