/*
 * Tests the buyer's consent to successor terms through the whole workspace, with a fake API behind
 * it. `draw` renders the page and lets the first read finish, and `reread` renders it again with
 * another refreshVersion, which makes the panel read again. The tests then look at the consent
 * button after a failed read, after a lost answer and for terms without a quantity.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { createStore } from 'zustand/vanilla';
import { noConnection } from '../../../test_kit/marketplace';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { NO_OPEN_WRITE } from '../../runtime/core/scope';
import { GoodsRecoveryWorkspace } from './goods_recovery_workspace';

const terms = { product_name: 'Pears', unit_price: '12.00', currency_code: 'TJS', unit: 'kg', requested_quantity: '2' };
/**
 * Family and state are the one pair for which SuccessorTerms draws anything.
 */
const successor = (proposed_terms: object) => ({
  order_id: 'order',
  order_revision: 6,
  cases: [
    {
      case_id: 'case',
      family: 'OBSERVED_SOURCE',
      state: 'AWAITING_BUYER_SOURCE_CONSENT',
      revision: 3,
      binding: { line_id: 'line' },
      data: { proposed_terms },
    },
  ],
});

async function draw(list: object) {
  const api = {
    goodsRecoveryCases: jest.fn(async () => list),
    confirmObservedRecovery: jest.fn(async () => ({})),
    unsettled: async () => null,
    openWrite: createStore(() => NO_OPEN_WRITE),
  };
  // Only refreshVersion differs between renders. The workspace's key stays the same, so the panel
  // keeps its state through a reread.
  const page = (refreshVersion: number) => (
    <GoodsRecoveryWorkspace
      {...{ audience: 'BUYER', actor: 'me', generation: 1, enabled: true, disabled: false, refreshVersion }}
      api={api as unknown as KelvoAPI}
      order={{ id: 'order', current_revision: 6, context_generation: 9 }}
      onChanged={() => {}}
      language="en"
      t={(key) => key}
    />
  );
  render(page(1));
  // An empty async act lets the mocked read settle before a test looks at the screen.
  await act(async () => {});
  return { api, reread: (version: number) => act(async () => screen.rerender(page(version))) };
}

const agree = () => screen.getByRole('button', { name: 'I agree to the displayed terms' });

test('the buyer agrees to the terms on screen, and to none that a failed read left there', async () => {
  const { api, reread } = await draw(successor(terms));
  screen.getByText('12.00 / TJS / kg');
  // Fails the next read only: version 2 gets the error, version 3 the list again.
  api.goodsRecoveryCases.mockRejectedValueOnce(noConnection());
  await reread(2);
  expect(agree()).toBeDisabled();
  await reread(3);
  await act(async () => fireEvent.press(agree()));
  // One entry means one request. Nothing was typed, so the reason falls back to the button's own
  // text.
  expect(api.confirmObservedRecovery.mock.calls).toEqual([
    [
      'order',
      'line',
      {
        context_generation: 9,
        order_revision: 6,
        reason: 'I agree to the displayed terms',
        expected_revision: 3,
        approve_exact_successor_terms: true,
        quantity: '2',
      },
    ],
  ]);
});

test('a consent that was found after its answer was lost is not called refused', async () => {
  const { api, reread } = await draw(successor(terms));
  api.confirmObservedRecovery.mockImplementationOnce(async () => {
    // Set before the throw, so the write already counts as open when its failure arrives.
    api.openWrite.setState({ lost: {} });
    throw noConnection();
  });
  await act(async () => fireEvent.press(agree()));
  act(() => api.openWrite.setState(NO_OPEN_WRITE));
  await reread(2);
  expect(agree()).toBeEnabled();
  expect(screen.queryByText(/conditions for this action/)).toBeNull();
});

test('terms without a quantity can only be turned down', async () => {
  // A null quantity passes the schema but fails the button's Boolean(quantity), while removal has
  // no such condition.
  await draw(successor({ ...terms, requested_quantity: null }));
  expect(agree()).toBeDisabled();
  expect(screen.getByRole('button', { name: 'Remove only this item' })).toBeEnabled();
});
