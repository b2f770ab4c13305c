/*
 * Runs the basket's view and footer against a local service, from typed quantities to a placed
 * order. `openTab` draws both over a small host that plays the workspace: it holds the state,
 * sends requests as the current shopper and reads the basket again after a write. Each test gets a
 * new shopper with the same two lines, while the service is shared. The tests then check the
 * screen, the requests sent and what the service has stored.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { useCallback, useState } from 'react';
import type { LocalService } from '../../../../local_service/server';
import { runtimeBench } from '../../../test_kit/marketplace';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { phone } from '../../../test_kit/phone';
import { drawInApp } from '../../../test_kit/render';
import { startTestService } from '../../../test_kit/service';
import { type Shopper, shopper } from '../../../test_kit/shopping';
import { BuyerShoppingContext } from '../../../visual_kit/shop/looks';
import type { BuyerBasket } from '../../buyer/basket/basket_records';
import { initialChoices } from '../../buyer/checkout/checkout_choices';
import { onboardingTranslate } from '../../ui_kit/copy/onboarding_copy';
import type { BasketTab } from './basket_tab';
import { BasketFooter, BasketView } from './basket_view';

let service: LocalService;
let buyer: Shopper;

// One service serves the whole run; the new shopper before each test keeps the baskets apart.
beforeAll(async () => {
  service = await startTestService();
});
beforeEach(async () => {
  buyer = await shopper(service);
  // The sums in the tests start from these lines: 12.35 × 1.5 is 18.53 when rounded, and the pears
  // add 10.00.
  await buyer.add(buyer.sell('apples', '12.35'), '1.5');
  await buyer.add(buyer.sell('pears', '10'), '1');
});
afterEach(() => jest.restoreAllMocks());
afterAll(() => service.close());

/** The basket tab over the local service, with a runner that takes one write at a time. */
async function openTab(first?: BuyerBasket) {
  const t = onboardingTranslate('en', await loadMarketplaceTexts());
  const { api, answer, sent } = runtimeBench();
  // Forwards what the app's client sends to the local service in the shopper's name, so the
  // replies and refusals are the service's own.
  answer.mockImplementation(async ({ url = '', method, data }) => {
    const { status, body } = await buyer.call(url.replace('/kelvo', ''), data, method?.toUpperCase());
    // A refusal has to look like a failed axios request, because the code under test tells
    // refusals from other errors by that shape.
    if (status >= 400)
      throw Object.assign(new Error('Refused'), { isAxiosError: true, response: { status, data: body } });
    return body;
  });
  // A test may hand in a basket that the service doesn't have, such as one with 100 lines.
  const read = first ?? (await buyer.basket());
  // The first two functions are placeholders until Host is drawn and puts its own in their place;
  // openTab returns after that drawing.
  const page = { setReading: (_: boolean) => {}, read: async () => {}, openOrder: jest.fn(), sent, answer };
  // biome-ignore lint/correctness/noComponentHookFactories: made once for a test, not at each drawing.
  function Host() {
    const [basket, setBasket] = useState(read);
    const [busy, setBusy] = useState(false);
    const [choices, setChoices] = useState(initialChoices);
    const [checkout, setCheckout] = useState(false);
    const [continueReady, setReady] = useState({ scope: '', ready: false });
    // Lets a test pretend that a read is running, without sending one.
    page.setReading = setBusy;
    // Fetches the basket without a write, for when it was changed outside the page.
    page.read = async () => setBasket(await buyer.basket());
    const tab: BasketTab = {
      ...{ api, t, basket, busy, choices, setChoices, checkout, continueReady, openOrder: page.openOrder },
      ...{ actor: buyer.actor, generation: 1, profile: buyer.profile, country: 'TJ', city: null, order: null },
      ...{ language: 'en', active: true, unsettled: false, wasAdded: false, hasFailed: false },
      ...{ forgetFailure() {}, onProfile() {}, onShopping() {} },
      openCheckout: () => setCheckout(true),
      leaveCheckout: () => setCheckout(false),
      onContinueReady: useCallback((scope, ready) => setReady({ scope, ready }), []),
      async run(write, onWritten) {
        // A write that comes while another runs is turned down, not queued, so the page itself has
        // to wait its turn.
        if (busy) return false;
        setBusy(true);
        try {
          const reply = await write();
          // Runs before the basket is read again, so leaving the checkout or opening an order
          // doesn't wait for that read.
          onWritten?.(reply);
          // Read before `busy` ends, so the controls come back with the new basket and its new
          // binding.
          setBasket(await buyer.basket());
          return true;
        } catch {
          // The view learns of a refusal from this false; a rejection would surface as an
          // unhandled error in the test.
          return false;
        } finally {
          setBusy(false);
        }
      },
    };
    return (
      <BuyerShoppingContext value="en">
        <BasketView tab={tab} />
        <BasketFooter tab={tab} />
      </BuyerShoppingContext>
    );
  }
  await drawInApp(<Host />);
  return page;
}

/**
 * Every line of the basket has controls with the same labels, so the position on the page, counted
 * from 0, tells them apart. Throwing names the missing control, where undefined would fail later
 * and less clearly.
 */
function labelled(label: string, position: number) {
  const found = screen.getAllByLabelText(label)[position];
  if (!found) throw new Error(`No "${label}" at ${position}`);
  return found;
}
const field = (position: number) => labelled('Quantity', position);
const button = (name: string) => screen.getByRole('button', { name });
/**
 * The button is off while a write runs or the cart isn't ready, so waiting for it also waits for
 * typed quantities to be stored.
 */
const whenReady = () => waitFor(() => expect(button('Continue checkout')).toBeEnabled());
/**
 * Typing and then leaving the field belong together here; a test that wants an unfinished entry
 * fires changeText alone.
 */
function enter(position: number, text: string) {
  fireEvent.changeText(field(position), text);
  fireEvent(field(position), 'blur');
}

test('quantities typed while the page reads are committed afterwards, one after the other', async () => {
  const page = await openTab();
  act(() => page.setReading(true));
  enter(0, '1,50');
  enter(1, '2.25');
  // The line's sum follows the draft at once, 10 × 2.25, although nothing has been sent yet.
  expect(screen.getByText('22.50 TJS')).toBeTruthy();
  expect(page.sent()).toEqual([]);
  act(() => page.setReading(false));
  await whenReady();
  // The comma entry '1,50' comes back in the service's form as '1.5'.
  expect([field(0).props.value, field(1).props.value]).toEqual(['1.5', '2.25']);
  // 18.53 for the apples and 22.50 for the pears.
  expect((await buyer.basket())?.totals?.goods_subtotal).toBe('41.03');
  expect(page.sent()).toHaveLength(2);
});

test('a quantity off the grid is never sent, and a refused one stays as typed', async () => {
  const page = await openTab();
  enter(0, '1.6');
  expect(screen.getByText('Enter a permitted quantity')).toBeTruthy();
  expect(button('Continue checkout')).toBeDisabled();
  expect(page.sent()).toEqual([]);
  // Changes the basket on the service while the page still holds the earlier one, so the binding
  // sent with the next quantity no longer fits and the write is refused.
  await buyer.add(buyer.sell('plums', '3'), '1');
  enter(0, '2');
  await screen.findByText('Try again');
  expect(field(0).props.value).toBe('2');
  expect(page.sent()).toHaveLength(1);
  // Gives the page the current basket, so that the second try carries a binding the service
  // accepts.
  await act(page.read);
  fireEvent.press(button('Try again'));
  await whenReady();
  expect((await buyer.basket())?.data.lines[0]?.quantity.requested_quantity).toBe('2');
});

test('among 100 lines a typed digit redraws only its own', async () => {
  const basket = (await buyer.basket()) as BuyerBasket;
  // Fifty copies of the two lines. The copy's number is appended to the id, so that no two lines
  // share one. The right side is finished before it is assigned, so each copy is made from the
  // original pair.
  basket.data.lines = Array.from({ length: 50 }, (_, copy) =>
    basket.data.lines.map((line) => ({ ...line, id: line.id + copy })),
  ).flat();
  await openTab(basket);
  // What is drawn again has new props.
  const propsOfFields = () => screen.getAllByLabelText('Quantity').map(({ props }) => props);
  const before = propsOfFields();
  fireEvent.changeText(field(7), '3');
  // The digit is a draft that hasn't been stored, and that alone holds the checkout back.
  expect(button('Continue checkout')).toBeDisabled();
  // Compares the props by identity and keeps the positions that differ. Position 7 is the pears of
  // the copy numbered 3, since 3 × 2 + 1 is 7.
  expect(propsOfFields().flatMap((props, line) => (props === before[line] ? [] : [line]))).toEqual([7]);
});

test('a changed price is named, and the way to the order leads over checking it', async () => {
  // Offers the same product at another price, while the basket still holds it at 12.35.
  buyer.sell('apples', '14');
  await openTab();
  expect(screen.getByText('apples · The price or terms have changed.')).toBeTruthy();
  await whenReady();
  fireEvent.press(button('Continue checkout'));
  fireEvent.press(screen.getByLabelText('Courier delivery'));
  fireEvent.press(button('Change'));
  fireEvent.press(screen.getByRole('radio', { name: 'Home: Rudaki, 12' }));
  expect(screen.getByText('apples · The price or terms have changed.')).toBeTruthy();
  fireEvent.press(button('Check again'));
  // The text appears only once the check has taken the new price: 14 × 1.5 + 10 is 31.00, and 5%
  // more is 32.55.
  fireEvent.press(await screen.findByText('I agree to goods up to 32.55 TJS'));
  expect(screen.queryByText('Review item changes')).toBeNull();
  expect(button('Confirm goods')).toBeEnabled();
});

test('goods that are refused for another town ask for an address again', async () => {
  const { data } = buyer.profile.profile;
  // Moves the saved address to another town in the profile that the page is given, so the page
  // offers an address that the service refuses.
  data.saved_addresses = data.saved_addresses.map((home) => ({ ...home, city_id: 'another' }));
  const page = await openTab();
  await whenReady();
  fireEvent.press(button('Continue checkout'));
  fireEvent.press(screen.getByLabelText('Courier delivery'));
  fireEvent.press(button('Change'));
  fireEvent.press(screen.getByRole('radio', { name: 'Home: Rudaki, 12' }));
  fireEvent.press(screen.getByText('I agree to goods up to 29.96 TJS'));
  // Before the press the page has no objection to the address; the question must come from the
  // refusal.
  expect(screen.queryByText('Choose a saved delivery address')).toBeNull();
  fireEvent.press(button('Confirm goods'));
  await waitFor(() => expect(screen.getAllByText('Choose a saved delivery address').length).toBeGreaterThan(0));
  // Shows that the confirmation was really sent and not held back by the page.
  expect(page.sent().at(-1)).toMatch(/confirm$/);
});

test('a search that is still to be agreed to is named as such, not as changed goods', async () => {
  const find = { source_type: 'FIND_FOR_ME', product_id: 'figs', maximum_unit_price: '20' };
  await buyer.add(buyer.sell('figs', '9'), '1', find);
  await openTab();
  await whenReady();
  fireEvent.press(button('Continue checkout'));
  fireEvent.press(screen.getByLabelText('Personal pickup'));
  // Once as the title of the toggle and once as the obstacle below it. If the goods were taken for
  // changed, the second would be missing.
  expect(screen.getAllByText('I agree to the search and its maximum cost')).toHaveLength(2);
});

test('the goods are cleared only after a question, and then the cart shows', async () => {
  await openTab();
  await whenReady();
  fireEvent.press(button('Continue checkout'));
  fireEvent.press(screen.getByLabelText('Personal pickup'));
  // The button for clearing stands among the order's details, which have to be opened first.
  fireEvent.press(button('Order details'));
  fireEvent.press(button('Clear'));
  act(() => phone.dialogs.press('Cancel'));
  // Asked of the service, because the screen alone wouldn't show whether a request had gone out.
  expect((await buyer.basket())?.data.lines).toHaveLength(2);
  fireEvent.press(button('Clear'));
  act(() => phone.dialogs.press('Clear'));
  await screen.findByText('No goods in your cart');
});

test('leads from the basket over method, address and consent to an order', async () => {
  const page = await openTab();
  // One press takes the pears from 1 to 1.25, so the goods come to 18.53 + 12.50 = 31.03.
  fireEvent.press(labelled('Increase quantity', 1));
  await screen.findByText('31.03 TJS');
  await whenReady();
  fireEvent.press(button('Continue checkout'));
  fireEvent.press(screen.getByLabelText('Courier delivery'));
  fireEvent.press(button('Change'));
  fireEvent.press(screen.getByRole('radio', { name: 'Home: Rudaki, 12' }));
  // With 5% more on each line, 18.53 becomes 19.46 and 12.50 becomes 13.13, together 32.59.
  fireEvent.press(screen.getByText('I agree to goods up to 32.59 TJS'));
  fireEvent.press(screen.getByLabelText('Pre-funding'));
  // Another way of paying has been chosen since the consent, so the goods can't be confirmed until
  // the checkbox is pressed.
  expect(button('Confirm goods')).toBeDisabled();
  fireEvent.press(button('Order details'));
  fireEvent.press(screen.getByRole('checkbox'));
  fireEvent.press(button('Confirm goods'));
  await screen.findByText('Order already placed');
  const [order] = (await buyer.call('/orders')).body;
  // Comparing the whole list of calls also proves that the order was opened once and not twice.
  expect(page.openOrder.mock.calls).toEqual([[order.id]]);
});
