/*
 * Runs the whole pickup workspace against a fake API and checks what each side sees and sends.
 * draw renders it with one reply and returns the mocks with two helpers, redraw for new props and
 * reread for a fresh read. The tests then press and type through the visible labels, swap the
 * mocked answers between reads, and compare the calls that went out. The cases centre on what must
 * outlast a failed read and what must end when the facts change.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { createStore } from 'zustand/vanilla';
import { noConnection } from '../../../test_kit/marketplace';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { NO_OPEN_WRITE } from '../../runtime/core/scope';
import type { SellerPickupInputs } from './pickup_controls';
import { SellerPickupWorkspace } from './seller_pickup_workspace';

const challenge = { challenge_id: 'c', state: 'AWAITING' };
const box = { package_id: 'box', revision: 1, state: 'EXPECTED', label: 'Box' };
/**
 * In this starting view both sides have attested and the release is claimed, but there is no
 * authorization yet. A test adds the challenge, money or authorization that it is about.
 */
const met = {
  portion_id: 'p',
  work_id: 'w',
  recipient_role: 'COURIER',
  business_id: 'b',
  binding_key: 'key',
  release_revision: 2,
  can_claim_release: true,
  cards: { SELLER: { user_id: 'seller' }, RECIPIENT: { user_id: 'courier' } },
  visually_confirmed_by: ['seller', 'courier'],
  packages: [box],
};
/**
 * The business is taken out explicitly, since the default props are those of the seller's side.
 */
const COLLECTOR = { actor: 'courier', business: undefined };

async function draw(first: object, seat: Partial<SellerPickupInputs> = {}) {
  // The fake API keeps its open write in one store: pending and unsettled both report its lost
  // value, and reconcile puts the store back to having none.
  const openWrite = createStore(() => NO_OPEN_WRITE);
  // Each call gets an accepting answer until a test replaces it, so a test spells out only the
  // answers that matter to it.
  const api = {
    sellerPickup: jest.fn(async (): Promise<object> => ({ ...met, ...first })),
    sellerPickupAction: jest.fn(async (): Promise<object> => ({ accepted: true })),
    sellerPickupShow: jest.fn(async () => ({
      showing_party_secret: { code: '135790', deadline: new Date(Date.now() + 60_000).toISOString() },
    })),
    sellerPickupPortrait: async () => null,
    pending: async () => openWrite.getState().lost,
    unsettled: async () => openWrite.getState().lost,
    openWrite,
    reconcile: async () => openWrite.setState(NO_OPEN_WRITE),
  };
  const onHandOver = jest.fn(async () => {});
  // Later spreads win: seat sets who is looking for the whole test, and changes apply to one
  // render. A redraw without changes therefore returns to the seat's own props.
  const page = (changes: Partial<SellerPickupInputs> = {}) => (
    <SellerPickupWorkspace
      {...{ portion: 'p', role: 'COURIER', work: 'w', business: 'b', actor: 'seller', generation: 1, enabled: true }}
      api={api as unknown as KelvoAPI}
      language="en"
      t={(key) => key}
      onChanged={() => {}}
      onHandOver={onHandOver}
      {...seat}
      {...changes}
    />
  );
  await render(page());
  // An empty act lets the promises of the first read settle before the test looks at the screen.
  await act(async () => {});
  const redraw = (changes?: Partial<SellerPickupInputs>) => act(async () => screen.rerender(page(changes)));
  /** The page reads for itself, and the screen after it. */
  async function reread(view?: object) {
    // The new view stays the answer for later reads too; it isn't used up by one. It is laid over
    // met and first, so a field left out falls back to those and not to the previous view.
    if (view) api.sellerPickup.mockResolvedValue({ ...met, ...first, ...view });
    // blocked goes on and off again, each step awaited, so the props end where they began and only
    // the reading is new.
    await redraw({ blocked: true });
    await redraw();
  }
  return { api, onHandOver, redraw, reread };
}

const button = (name: string) => screen.getByRole('button', { name });
const press = (name: string) => act(async () => fireEvent.press(button(name)));
const type = (label: string, text: string) => act(async () => fireEvent.changeText(screen.getByLabelText(label), text));

test('a courier’s role has its one name in Russian too', async () => {
  await draw({}, { language: 'ru' });
  expect(screen.getByText('Courier')).toBeOnTheScreen();
});

test('a typed code outlasts failed reads of the screen and of its page, and goes out with the release that was seen', async () => {
  const { api, redraw, reread } = await draw({ challenge });
  await type('Six-digit code', '123456');
  // Only one read fails; the next gets the earlier answer again, which lets the typed code be sent
  // after all.
  api.sellerPickup.mockRejectedValueOnce(noConnection());
  await reread();
  // A disabled button shows that the entry is still on the page, though nothing can be sent on a
  // failed read.
  expect(button('Check code')).toBeDisabled();
  await redraw({ enabled: false });
  await redraw();
  // This refusal is a proper answer, not an error: the call resolves with accepted: false and the
  // entry explains it.
  api.sellerPickupAction.mockResolvedValue({ accepted: false });
  await press('Check code');
  // The revision and the binding key come from the view, so the code is checked against the
  // release that was on screen.
  expect(api.sellerPickupAction).toHaveBeenCalledWith('p', 'COURIER', 'w', {
    business_id: 'b',
    action: 'VERIFY',
    release_revision: 2,
    binding_key: 'key',
    reason: 'CURRENT_INDIVIDUAL_REGISTERED_PICKUP',
    code: '123456',
    challenge_id: 'c',
  });
  expect(screen.getByText('This code does not match the purpose or current operation.')).toBeVisible();
});

test('a tick outlasts a new label but not a new revision, and a refusal with an explanation takes the view away', async () => {
  // Hand-over needs the money ready and the actor as holder; the default actor is the seller on
  // the card.
  const { api, onHandOver, reread } = await draw({ authorization: {}, money: { ready: true } });
  // The pattern accepts either label, because the package is renamed between the two ticks.
  const tick = () => act(async () => fireEvent(screen.getByLabelText(/^(Box|Crate)$/), 'valueChange', true));
  await tick();
  // The label is no part of the binding digest, so the tick stays.
  await reread({ packages: [{ ...box, label: 'Crate' }] });
  expect(button('Hand over packages')).toBeEnabled();
  // The revision is part of it, so going from 1 to 2 ends the tick and the seller has to tick
  // again.
  await reread({ packages: [{ ...box, revision: 2 }] });
  expect(button('Hand over packages')).toBeDisabled();
  await tick();
  await press('Hand over packages');
  // One call with one argument, the list of packages. It holds the whole package at revision 2,
  // the one that was ticked last.
  expect(onHandOver.mock.calls).toEqual([[[{ ...box, revision: 2 }]]]);

  // This code is among the known refusals, so its help takes the place of the view, and the
  // hand-over button goes with it.
  api.sellerPickup.mockRejectedValue({ response: { status: 409, data: { detail: 'PICKUP_MISSION_REQUIRED' } } });
  await reread();
  expect(screen.getByText(/^The pickup point is not confirmed/)).toBeVisible();
  expect(screen.queryByText('Hand over packages')).toBeNull();
});

test('a collector whose report of cash got no answer can only read its result', async () => {
  const money = { required: true, amount: '12.00', currency: 'TJS' };
  const { api, reread } = await draw({ authorization: {}, money }, COLLECTOR);
  // The write is marked as lost before the error is thrown, which leaves open whether the report
  // arrived.
  api.sellerPickupAction.mockImplementation(async () => {
    api.openWrite.setState({ lost: {} });
    throw noConnection();
  });
  await press('Money handed over');
  await reread();
  // A second report could count the same cash twice, so the button must not come back while the
  // first has no result.
  expect(screen.queryByRole('button', { name: 'Money handed over' })).toBeNull();
  // The read now brings an attempt_id. With no challenge yet, the collector's card turns to
  // waiting for the seller.
  api.sellerPickup.mockResolvedValue({ ...met, authorization: {}, money: { ...money, attempt_id: 'a' } });
  await press('Read original result');
  expect(screen.getByText('Waiting for the seller to confirm payment.')).toBeVisible();
  // The full list of calls is compared, which proves that the report went out once and was not
  // repeated by reading its result.
  expect(api.sellerPickupAction.mock.calls).toEqual([
    ['p', 'COURIER', 'w', expect.objectContaining({ action: 'MONEY_SENT', amount: '12.00', currency: 'TJS' })],
  ]);
});

test('a refused amount says that it differs, and is put right in the same form', async () => {
  const money = { required: true, amount: '16.90', currency: 'TJS', attempt_id: 'a' };
  const { api } = await draw({ authorization: {}, can_confirm_money: true, money });
  await type('Amount received', '15');
  await type('Currency', 'tjs');
  // The detail is not one of the known refusal codes, so the text on screen has to be the
  // difference that the form sent along with its press.
  api.sellerPickupAction.mockRejectedValueOnce({ response: { status: 409, data: { detail: 'ANY' } } });
  await press('Money received');
  expect(screen.getByText('kelvo.transfer.problem.AMOUNT_MISMATCH')).toBeVisible();
  // The amount alone is typed again: the currency is still in the form, already turned from tjs
  // into TJS. The comma goes out as a point, 16.90.
  await type('Amount received', '16,90');
  await press('Money received');
  expect(api.sellerPickupAction).toHaveBeenLastCalledWith(
    'p',
    'COURIER',
    'w',
    expect.objectContaining({ action: 'MONEY_CLAIM', amount: '16.90', currency: 'TJS' }),
  );
});

const PRIOR = { prior_purchase_reconciliation: true };
/**
 * Two sets of money terms with the same live challenge, which differ in who the cashier is.
 */
const [MINE, ANOTHERS] = ['seller', 'colleague'].map((user_id) => ({ challenge, cashier: { user_id } }));

// The last column maps each offered button to whether it is enabled, and an empty object means
// that none is offered. A button that is shown but disabled is thus told apart from one that is
// missing.
test.each<[string, Partial<SellerPickupInputs>, object, object]>([
  ['pays what is due', COLLECTOR, {}, { 'Money handed over': true }],
  ['pays nothing that is held back', COLLECTOR, { payment_allowed: false }, { 'Money handed over': false }],
  ['pays once', COLLECTOR, { attempt_id: 'a' }, {}],
  ['has an earlier purchase looked at', COLLECTOR, { ...PRIOR, can_reconcile_prior: true }, { 'Check payment': true }],
  ['waits where that is not theirs to do', COLLECTOR, PRIOR, { 'Check payment': false }],
  ['shows their own code for the money', {}, { attempt_id: 'a', ...MINE }, { 'Payment code': true }],
  ["doesn't get a colleague's", {}, { attempt_id: 'a', ...ANOTHERS }, {}],
])('who is at the money %s', async (_, seat, terms, expected) => {
  const money = { required: true, amount: '12.00', currency: 'TJS', ...terms };
  await draw({ authorization: {}, money }, seat);
  // Buttons outside the money step are left out by name, so the comparison doesn't depend on the
  // rest of the page.
  const offered = screen
    .queryAllByRole('button', { name: /^(Money handed over|Check payment|Payment code)$/ })
    .map(({ props }) => [props.accessibilityLabel, !props.accessibilityState.disabled]);
  expect(Object.fromEntries(offered)).toEqual(expected);
});

test("the collector's code stays through a read and closes once it is used", async () => {
  const { reread } = await draw({}, COLLECTOR);
  await press('Get code');
  // With a challenge in the view the button changes from getting a code to showing it.
  await reread({ challenge });
  await press('Show code');
  // This read brings back the first view, without the challenge, and the code on display has to
  // survive that.
  await reread();
  expect(screen.getByText('135790')).toBeVisible();
  // A consumed challenge together with an authorization means that the code has done its work, so
  // it must leave the screen.
  await reread({ challenge: { ...challenge, state: 'CONSUMED' }, authorization: {} });
  expect(screen.queryByText('135790')).toBeNull();
});

test('that a code could not be fetched is said, not read away', async () => {
  const { api } = await draw({ challenge }, COLLECTOR);
  // The whole tree is compared before and after, so the test asks that something is said without
  // fixing the wording.
  const before = screen.toJSON();
  api.sellerPickupShow.mockRejectedValueOnce(new Error('Network Error'));
  await press('Show code');
  expect(screen.toJSON()).not.toEqual(before);
});

test('a code that has run out is named at once, and the view stays for the next one', async () => {
  const { api } = await draw({ challenge }, COLLECTOR);
  api.sellerPickupShow.mockRejectedValueOnce({ response: { status: 409, data: { detail: 'CODE_EXPIRED' } } });
  // The next read returns the challenge as EXPIRED. readPickupView takes it out of the view, and
  // so the button offers a new code instead of showing the old one.
  api.sellerPickup.mockResolvedValue({ ...met, challenge: { ...challenge, state: 'EXPIRED' } });
  await press('Show code');
  expect(screen.getByText('kelvo.blockerReview')).toBeVisible();
  expect(button('Get code')).toBeEnabled();
});
