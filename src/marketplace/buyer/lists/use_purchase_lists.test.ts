/*
 * Runs the hook against a fake API and checks when the prices of a list are kept and when the list
 * may be repeated. Each case loads the page, chooses the list, asks for its prices and gives
 * consent, in that order. A case may change one field of the priced answer or put goods in the
 * basket.
 */
import { act, renderHook } from '@testing-library/react-native';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { type ListsInputs, usePurchaseLists } from './use_purchase_lists';

const goods = { id: 'line', quantity: { requested_quantity: '1' }, snapshot: {} };
const basket = { id: 'basket', buyer_id: 'me', status: 'EDITABLE', current_revision: 1, context_generation: 1 };
/**
 * Agrees with the fake list on actor, id and revision 3, so one override, such as revision 2, is
 * enough for a refusal.
 */
const priced = {
  actor_user_id: 'me',
  list_id: 'list',
  list_revision: 3,
  preview_hash: 'hash',
  data: { totals: { maximum_goods_exposure: '20.00', currency_code: 'TJS' } },
};

test.each([
  ['prices of this very list go into an empty basket', {}, [], [true, true]],
  ['goods in the basket keep the list out of it', {}, [goods], [true, false]],
  ['prices of another revision are refused', { list_revision: 2 }, [], [false, false]],
  ['prices of another list are refused', { list_id: 'another' }, [], [false, false]],
  ['prices for another person are refused', { actor_user_id: 'another' }, [], [false, false]],
])('%s', async (_, change, lines, expected) => {
  const api: Partial<KelvoAPI> = {
    basket: async () => ({ ...basket, data: { lines } }),
    personOnboarding: async () => ({ actor_user_id: 'me' }),
    procurementLists: async () => ({ actor_user_id: 'me' }),
    procurementList: async (id) => ({ id, actor_user_id: 'me', revision: 3, data: { name: 'Weekly' } }),
    previewProcurement: async () => ({ ...priced, ...change }),
  };
  const inputs: ListsInputs = {
    api: api as KelvoAPI,
    actor: 'me',
    generation: 1,
    enabled: true,
    disabled: false,
    run: async () => true,
    onCreated: () => {},
  };
  const { result } = renderHook(() => usePurchaseLists(inputs, true));
  // Lets the first load finish: the basket's arrival changes the binding, and an answer asked for
  // before that would be dropped.
  await act(async () => {});
  await act(() => result.current.choose('list'));
  await act(async () => void (await result.current.check()));
  // After a refused preview there is nothing to consent to, so this changes nothing and both
  // results stay false.
  act(() => result.current.setConsent(true));
  expect([result.current.preview !== null, result.current.canRepeat]).toEqual(expected);
});
