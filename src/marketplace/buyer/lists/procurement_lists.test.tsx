/*
 * Tests the purchase lists against a running local service, first the form's time rules and then
 * the whole way from a saved list to a new basket. The time tests call `saveListBody` directly.
 * The long test draws the real window with an API whose list calls go to the service, so each step
 * needs the state left by the one before.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { sources } from '../../../../local_service/marketplace/baskets/sources';
import type { LocalService } from '../../../../local_service/server';
import { refusal } from '../../../test_kit/marketplace';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { drawInApp } from '../../../test_kit/render';
import { startTestService } from '../../../test_kit/service';
import { shopper } from '../../../test_kit/shopping';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { required } from '../../ui_kit/format/bindings';
import { buyerOrderSchema } from '../checkout/order_record';
import { emptyListForm, saveListBody } from './list_records';
import { ProcurementLists } from './procurement_lists';

let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

// 16:00 +05:00 is 11:00 UTC, an hour after the start, while 15:00 +05:00 equals it and fails.
// Times without an offset fail here because this order names no venue clock, and two spaces aren't
// the same as two empty fields.
test.each([
  ['', '', true],
  ['01.02.2027 10:00 UTC', '01.02.2027 16:00 +05:00', true],
  ['01.02.2027 10:00 UTC', '01.02.2027 15:00 +05:00', false],
  ['01.02.2027 10:00', '01.02.2027 12:00', false],
  ['01.02.2027 10:00 UTC', '', false],
  [' ', ' ', false],
])('a window from "%s" until "%s"', (deliveryFrom, deliveryUntil, isValid) => {
  const form = { ...emptyListForm, name: 'Weekly', deliveryFrom, deliveryUntil };
  expect(saveListBody(form, { id: 'order', current_revision: 1 }) !== null).toBe(isValid);
});

test("a time without an offset is one of the order's clocks", () => {
  const form = {
    ...emptyListForm,
    name: 'Weekly',
    deliveryFrom: '01.02.2027 10:00',
    deliveryUntil: '01.02.2027 12:00',
  };
  const venue = { venue_facts: { operating_timezone: 'Asia/Dushanbe' } };
  const order = { id: 'order', current_revision: 1, data: { venue_groups: [{ venue }] } };
  // Dushanbe is five hours ahead of UTC, so 10:00 there becomes 05:00Z and 12:00 becomes 07:00Z.
  expect(saveListBody(form, order)?.preferences).toMatchObject({
    delivery_from: '2027-02-01T05:00:00Z',
    delivery_until: '2027-02-01T07:00:00Z',
  });
});

test('a list is saved and repeated; an edit or a trip to the background takes prices and consent, not the form', async () => {
  const buyer = await shopper(service);
  buyer.sell('apples', '10');
  const made = service.world.operations.run('market_order', { phone: buyer.phone, lines: 1 }) as { order: string };
  const order = buyerOrderSchema.parse((await buyer.call(`/orders/${made.order}`)).body);
  const lists = async (path: string, body?: object) => {
    const answer = await buyer.call(`/procurement-lists${path}`, body);
    // An error status has to reject, as the real API's failure would; a returned body would look
    // like success to the window.
    if (answer.status >= 400) throw refusal(answer.status, answer.body.detail);
    return answer.body;
  };
  const api: Partial<KelvoAPI> = {
    basket: buyer.basket,
    personOnboarding: async () => buyer.profile,
    procurementLists: () => lists(''),
    procurementList: (id) => lists(`/${id}`),
    saveProcurement: (body) => lists('', body),
    previewProcurement: (id, body) => lists(`/${id}/preview`, body),
    repeatProcurement: async (id, body) => required((await lists(`/${id}/draft`, body)).id),
  };
  const t = await loadMarketplaceTexts();
  const onCreated = jest.fn();
  // `Host` replaces this with its own setter when drawn, which lets the test switch `enabled` from
  // outside.
  let setEnabled = (_: boolean) => {};
  // biome-ignore lint/correctness/noComponentHookFactories: made once for a test, not at each drawing.
  function Host() {
    const [enabled, set] = useState(true);
    setEnabled = set;
    return (
      <ProcurementLists
        {...{ t, order, enabled, onCreated }}
        api={api as KelvoAPI}
        actor={buyer.actor}
        generation={1}
        disabled={false}
        language="en"
        run={(write, done) =>
          write()
            .then(done)
            .then(
              () => true,
              () => false,
            )
        }
      />
    );
  }
  const press = async (name: string) => {
    await waitFor(() => expect(screen.getByRole('button', { name })).toBeEnabled());
    fireEvent.press(screen.getByRole('button', { name }));
  };
  // The checkbox exists only after a check of terms, and it must start unticked, so consent from
  // an earlier preview can't pass for a new one.
  const agree = async () => {
    await press('Check current terms');
    const box = await screen.findByRole('checkbox', { checked: false });
    await waitFor(() => expect(box).toBeEnabled());
    fireEvent.press(box);
  };

  await drawInApp(<Host />);
  await press('Procurement lists');
  fireEvent.changeText(screen.getByLabelText('List name'), 'Weekly');
  // Off and on again plays the trip to the background. The typed name must outlive it.
  act(() => setEnabled(false));
  act(() => setEnabled(true));
  expect(screen.getByLabelText('List name').props.value).toBe('Weekly');
  await press('Save list');
  await screen.findByText('The list is saved.');
  expect(screen.queryByLabelText('List name')).toBeNull();
  await press('Open list');
  // The apples are sold at 10, so a maximum of 1 is refused and 900 is enough.
  fireEvent.changeText(await screen.findByLabelText('Maximum goods cost'), '1');
  await press('Check current terms');
  expect(await screen.findByRole('alert')).toHaveTextContent(/more than your maximum/);
  fireEvent.changeText(await screen.findByLabelText('Maximum goods cost'), '900');
  await agree();
  // New quantities make the checked prices stale: the box goes away and terms have to be checked
  // again.
  fireEvent.changeText(screen.getByLabelText('Requested quantity'), '2');
  expect(screen.queryByRole('checkbox')).toBeNull();
  await agree();
  // The same trip, now with a preview on screen, must take the consent away.
  act(() => setEnabled(false));
  act(() => setEnabled(true));
  expect(screen.queryByRole('checkbox')).toBeNull();
  await agree();
  // The next lookup of a source finds nothing, once. The first attempt then fails, and the second
  // goes through without `agree` being called again, so a failed attempt keeps the consent.
  jest.spyOn(sources(service.world), 'get').mockReturnValueOnce(undefined);
  await press('Create a new basket');
  expect(await screen.findByRole('alert')).toHaveTextContent(/could not be confirmed/);
  await press('Create a new basket');
  await waitFor(() => expect(onCreated).toHaveBeenCalled());
  // The basket holds the edited quantity, not the one that was saved in the list.
  expect((await buyer.basket())?.data.lines[0]?.quantity.requested_quantity).toBe('2');
});
