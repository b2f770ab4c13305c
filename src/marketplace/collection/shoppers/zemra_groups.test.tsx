/*
 * Takes the cards of an order's venue groups from the search for a shopper through purchase,
 * review and trust, mostly against a local service whose clock the tests move. `orderOfFinds`
 * places an order there, `drawGroups` renders it with an api mock that passes calls on to the
 * service, and the `after` it returns leads from a press to the state that follows. Two tests draw
 * from data partly made by hand, and the closing ones check bindings and texts without drawing.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { openBasket } from '../../../../local_service/marketplace/baskets/baskets';
import { pricedLine } from '../../../../local_service/marketplace/baskets/lines';
import { findSource } from '../../../../local_service/marketplace/baskets/sources';
import { shoppersOf } from '../../../../local_service/marketplace/goods/venues';
import { placeOrder } from '../../../../local_service/marketplace/orders/orders';
import type { LocalService } from '../../../../local_service/server';
import { refusal, runtimeBench } from '../../../test_kit/marketplace';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { startTestService } from '../../../test_kit/service';
import { type Shopper, shopper } from '../../../test_kit/shopping';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { required } from '../../ui_kit/format/bindings';
import { FrameRevealContext } from '../../ui_kit/frame/frame_scroll';
import { AimContext } from '../../ui_kit/frame/landmark';
import { dispatchBinding, zemraSelectionBinding } from './collection_bindings';
import { consolidatedLocaleCoverage } from './collection_copy';
import { collectedOrderSchema, dispatchPreviewSchema, partsOf, selectionPreviewSchema } from './collection_records';
import { ZemraDispatchChoice } from './dispatch_choice';
import { BuyerZemraFeedback, BuyerZemraGroups } from './zemra_groups';

/**
 * One service and one world serve the whole file, so time that a test lets pass stays passed for
 * the next. Tests keep apart by having a new buyer and order of their own.
 */
let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

/** A delivery of one observed find and one thing to be searched for. */
async function orderOfFinds(known?: Shopper) {
  const { world } = service;
  // Passing a known buyer places a further order for the same person, which is how a test meets
  // the trust won by an earlier delivery.
  const buyer = known ?? (await shopper(service));
  const seen = required(findSource(world, ({ point }) => !point));
  const basket = openBasket(world, buyer.actor, seen.venue.town);
  // Both lines come from the same source; the price limit and the requirements are what set the
  // second apart as something to search for. Later checks rely on the ids: once a find is
  // declined, 'seen' alone is left.
  basket.lines = [
    pricedLine('seen', seen, '1'),
    pricedLine('sought', seen, '2', { maximumUnitPrice: '9', requirements: {} }),
  ];
  const destination = { ...seen.venue.town.center, address: 'Rudaki, 12', instructions: '' };
  const { life } = placeOrder(world, basket, { family: 'B', directPointIds: [], destination, recipient: null }, {});
  const read = async (path = '') => (await buyer.call(`/orders/${life.id}${path}`)).body;
  return { buyer, life, read, seen };
}

/** The cards of an order over the local service; `after` lets time pass and reads as the page would. */
async function drawGroups(
  { buyer, read }: Awaited<ReturnType<typeof orderOfFinds>>,
  broken = '',
  Groups: typeof BuyerZemraGroups | typeof BuyerZemraFeedback = BuyerZemraGroups,
) {
  const t = await loadMarketplaceTexts('en');
  const { api, answer } = runtimeBench();
  // Requests reach the service as this buyer, with the '/kelvo' prefix taken off. An address
  // ending in `broken` is refused with 404 before the service hears of it, which lets a test fail
  // a single read. Any status but 200 is thrown as a refusal, so the cards meet failures as
  // rejected calls.
  answer.mockImplementation(async ({ url = '', params = {}, data }) => {
    if (broken && url.endsWith(broken)) throw refusal(404);
    const { status, body } = await buyer.call(`${url.replace('/kelvo', '')}?${new URLSearchParams(params)}`, data);
    if (status !== 200) throw refusal(status, body.detail);
    return body;
  });
  let refreshVersion = 0;
  let written: Promise<unknown> | undefined;
  // Keeps the promise of the latest write, so that `after` can wait for it; if the write was
  // refused, the test fails there.
  const run = (write: () => Promise<unknown>) => {
    written = write();
  };
  const page = (order: unknown) => (
    <Groups {...{ api, order, t, run, refreshVersion }} language="en" enabled disabled={false} />
  );
  // The order of steps matters. The write has to arrive before the clock moves, or the time would
  // pass without it; `meanwhile` acts on a world that already knows of the write; and the order is
  // read last. The version goes up before the new page is built, since `page` takes its current
  // value.
  async function after(ms: number, meanwhile?: () => unknown) {
    await act(async () => {
      await written;
      meanwhile?.();
      service.world.clock.advance(ms);
      const order = await read();
      refreshVersion += 1;
      screen.rerender(page(order));
    });
  }
  render(page(await read()));
  return { t, after };
}

/**
 * Asks for an enabled control, so it also waits out the time in which one is drawn but still off.
 * The long timeout leaves room for the reads that come first.
 */
const ready = (name: string, role = 'button') =>
  screen.findByRole(role, { name, disabled: false }, { timeout: 10_000 });

test('a shopper is sent, buys a find only with consent, and is trusted and asked in person afterwards', async () => {
  const first = await orderOfFinds();
  const { buyer, life } = first;
  const { t, after } = await drawGroups(first);
  const consent = await ready('I agree to these service limits', 'checkbox');
  // `getByRole` throws when nothing matches, so a bare call like this one is itself a check, here
  // that the search is off without consent.
  screen.getByRole('button', { name: 'Find a Kelvo Boy', disabled: true });
  fireEvent.press(consent);
  fireEvent.press(await ready('Find a Kelvo Boy'));
  // Seven seconds on the world's clock, not of real waiting.
  await after(7000);

  await ready(t('kelvo.zemra.declinePurchase'));
  // Declining is already possible while approving still waits for the box, so consent guards the
  // purchase alone.
  screen.getByRole('button', { name: t('kelvo.zemra.approvePurchase'), disabled: true });
  // One hold exists while the find awaits a decision; after the approval and 21 more seconds none
  // is left.
  expect(life.holds.size).toBe(1);
  fireEvent(screen.getByLabelText(t('kelvo.zemra.purchaseConsent')), 'valueChange', true);
  fireEvent.press(await ready(t('kelvo.zemra.approvePurchase')));
  await after(21_000);
  expect(life.holds.size).toBe(0);

  // One character over the limit. The rating is chosen next, so that the length is the only thing
  // left to keep the save button off.
  fireEvent.changeText(await screen.findByLabelText('Review (optional)'), 'x'.repeat(501));
  fireEvent.press(await ready('★ 5', 'radio'));
  screen.getByText('501 / 500');
  screen.getByRole('button', { name: 'Save review', disabled: true });
  fireEvent.changeText(screen.getByLabelText('Review (optional)'), 'Quick');
  fireEvent.press(await ready('Save review'));
  // No time passes: this waits for the write, then reads and draws the order again.
  await after(0);
  await screen.findByText('Saved');
  fireEvent.press(await ready('Add to trusted'));
  await after(0);
  screen.unmount();
  // What the page keeps of it after the delivery.
  await drawGroups(first, '', BuyerZemraFeedback);
  await screen.findByText('Feedback and trust');
  expect(screen.queryByText(t('kelvo.zemra.groupChoice'))).toBeNull();
  screen.unmount();

  // The same buyer orders again, now with a trusted shopper to ask in person.
  const second = await orderOfFinds(buyer);
  const next = await drawGroups(second);
  fireEvent.press(await ready('I agree to these service limits', 'checkbox'));
  fireEvent.press(await ready('Send personal offer'));
  // The consent given a moment ago was for other terms. Turning to a personal offer clears it, and
  // it has to be given anew before the button with the shopper's name can be pressed.
  screen.getByRole('checkbox', { name: 'I agree to these service limits', checked: false });
  fireEvent.press(await ready('I agree to these service limits', 'checkbox'));
  fireEvent.press(await ready('Send personal offer · Farrukh'));
  // The refusal is run as `meanwhile`, after the offer has been written and before the order is
  // read, so the page learns of the offer and the refusal in one step.
  await next.after(0, () => service.world.operations.run('shopper_declines', { phone: buyer.phone }));
  // `toMatchObject` also compares the length of an array, so this proves that exactly one
  // collection was made.
  expect(second.life.collections).toMatchObject([{ shopper: { name: 'Farrukh' }, state: 'DECLINED' }]);
  await ready('I agree to these service limits', 'checkbox');
  await ready('Remove from trusted');
}, 30_000);

test('after a no, when only another trusted shopper can be asked, the yellow button is the way to them', async () => {
  const { buyer, read } = await orderOfFinds();
  const order = collectedOrderSchema.parse(await read());
  const [group] = order.data.venue_groups.flatMap(partsOf);
  const path = `/orders/${order.id}/venue-groups/${group?.id}/zemra-dispatch/preview`;
  const api = runtimeBench();
  const relations = [{ relation_id: 'one', driver_id: 'one', public_name: 'Anvar', can_select: true, revision: 1 }];
  // The order and the preview come from the service, but whatever the component asks of the api
  // gets this one answer, with a single trusted shopper who can be selected.
  api.answer.mockResolvedValue({ venue_id: group?.venue_id, relations });
  render(
    <ZemraDispatchChoice
      {...{ api: api.api, order, group: required(group), refreshVersion: 0, run() {} }}
      t={(key) => key}
      preview={dispatchPreviewSchema.parse((await buyer.call(path)).body)}
      phase="WAITING_TRUSTED_CHOICE"
      language="en"
      failed={false}
      disabled={false}
      enabled
    />,
  );
  const yellow = { backgroundColor: orvaColors.accent };
  // Both buttons are checked, because the accent on the personal offer points the way only if the
  // general search doesn't have it too.
  expect(await ready('Send personal offer')).toHaveStyle(yellow);
  expect(screen.getByRole('button', { name: 'Find a Kelvo Boy' })).not.toHaveStyle(yellow);
});

test('goods divided between two shoppers have a search and a place of their own each', async () => {
  const { read } = await orderOfFinds();
  const { data, ...order } = await read();
  const [group] = data.venue_groups;
  const parts = ['Anvar', 'Bahor'];
  // A placed order is divided by hand: one venue group gets two branches, and each branch has a
  // shopper group whose `work_scope_id` matches its id. One has declined and the other accepted,
  // so the two parts must report different searches.
  const divided = {
    ...order,
    zemra_groups: parts.map((id) => ({
      ...{ id, venue_group_id: group.id, work_scope_id: id, lines: [] },
      state: id === 'Anvar' ? 'DECLINED' : 'ACCEPTED',
    })),
    data: {
      ...data,
      venue_groups: [{ ...group, work_branches: parts.map((id) => ({ id, driver_id: id, public_name: id })) }],
    },
  };
  const onSearch = jest.fn();
  const reveal = jest.fn();
  const page = (aim: string | null) => (
    <FrameRevealContext value={reveal}>
      <AimContext value={aim}>
        <BuyerZemraGroups
          {...{ api: runtimeBench().api, order: divided, onSearch, refreshVersion: 0, run() {} }}
          t={(key) => key}
          language="en"
          enabled={false}
          disabled={false}
        />
      </AimContext>
    </FrameRevealContext>
  );
  render(page(null));
  // Building an object from the calls keeps the last report for each part, so repeated reports
  // from further renders don't matter.
  expect(Object.fromEntries(onSearch.mock.calls)).toEqual({ Anvar: '', Bahor: 'ASSIGNED' });
  screen.rerender(page('collection:Anvar'));
  // Both cards are on the page, but the aim names one of them, so a single reveal is expected. The
  // first render had no aim and must not have caused one.
  expect(reveal).toHaveBeenCalledTimes(1);
});

test('a find is decided though the list of shoppers can’t be read', async () => {
  const order = await orderOfFinds();
  // Fails the list of shoppers alone; the search, the find and the decision must work without it.
  const { t, after } = await drawGroups(order, '/zemra/profiles');
  fireEvent.press(await ready('I agree to these service limits', 'checkbox'));
  fireEvent.press(await ready('Find a Kelvo Boy'));
  await after(7000);
  fireEvent.press(await ready(t('kelvo.zemra.declinePurchase')));
  await after(0);
  // The declined find takes its line with it, and the line that was already seen on sale stays.
  expect(order.life.lines).toMatchObject([{ id: 'seen' }]);
}, 30_000);

test('without a dispatch a shopper is chosen by name, and a declined find leaves the order', async () => {
  const order = await orderOfFinds();
  // With the dispatch preview refused, the cards fall back to choosing a shopper by name.
  const { t, after } = await drawGroups(order, '/zemra-dispatch/preview');
  fireEvent.press(await ready('Madina — Available', 'radio'));
  // Waits until the choice is enabled again after the press, before the button that depends on it
  // is looked at.
  await ready('Madina — Available', 'radio');
  // A chosen shopper isn't enough: the button stays off until the consent below is given.
  await screen.findByRole('button', { name: t('kelvo.zemra.select'), disabled: true });
  fireEvent(screen.getByLabelText(t('kelvo.zemra.consent')), 'valueChange', true);
  fireEvent.press(await ready(t('kelvo.zemra.select')));
  await after(7000);
  fireEvent.press(await ready(t('kelvo.zemra.declinePurchase')));
  await after(0);
  await screen.findByText('Madina');
  screen.getByText('Purchase declined');
  expect(order.life.lines).toMatchObject([{ id: 'seen' }]);
}, 30_000);

// The first six cases change one field of the preview, the last withholds the consent.
test.each(['order_id', 'order_revision', 'context_generation', 'group_id', 'group_revision', 'venue_id', 'consent'])(
  'neither a dispatch nor a choice is built once %s has moved',
  async (moved) => {
    const { read, seen } = await orderOfFinds();
    const order = collectedOrderSchema.parse(await read());
    const group = required(order.data.venue_groups[0]);
    const dispatch = dispatchPreviewSchema.parse(await read(`/venue-groups/${group.id}/zemra-dispatch/preview`));
    const driver_id = shoppersOf(seen.venue)[0]?.id;
    const selection = selectionPreviewSchema.parse(
      await read(`/venue-groups/${group.id}/zemra-selection?driver_id=${driver_id}`),
    );
    // The untouched previews must pass first. Without that, a binding that refused everything
    // would satisfy the checks below.
    expect(dispatchBinding(order, group, dispatch, true, null, true)).toMatchObject({
      mode: 'GENERAL',
      maximum_zemra_fee: '12.00',
    });
    expect(zemraSelectionBinding(order, group, selection, true)).toMatchObject({ driver_id });

    const consent = moved !== 'consent';
    // 7 simply replaces the value that the order and group agree with. In the 'consent' case the
    // added field plays no part; it is the argument, now false, that must be refused.
    expect(() => dispatchBinding(order, group, { ...dispatch, [moved]: 7 }, consent, null, true)).toThrow(
      'EXACT_DISPATCH_PREVIEW_REQUIRED',
    );
    expect(() => zemraSelectionBinding(order, group, { ...selection, [moved]: 7 }, consent)).toThrow(
      'KELVO_ZEMRA_SELECTION_PREVIEW_STALE',
    );
  },
);

test('no language lacks a text of the collection', () => {
  expect(consolidatedLocaleCoverage()).toBe(true);
});
