import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { noConnection } from '../../../../test_kit/marketplace';
import { followedOrderSchema } from '../order_reads';
import { TrustedCourier } from './trusted_courier';

const order = followedOrderSchema.parse({
  id: 'order',
  buyer_id: 'buyer',
  current_revision: 2,
  context_generation: 1,
  data: { lines: [], venue_groups: [] },
});
const relation = (id: string) => ({
  relation_id: id,
  driver_id: id,
  public_name: id,
  can_select: id === 'Anvar',
  revision: 4,
});
const answer = {
  context_generation: 1,
  relations: ['Anvar', 'Bahor', 'Daler'].map(relation),
  feedback: { qualified: true, active: false, driver_id: 'Emin', expected_revision: 0 },
};

async function draw(change = {}) {
  const api = { trustedCouriers: async () => ({ ...answer, ...change }), trustCourier: jest.fn(), generate: jest.fn() };
  render(
    <TrustedCourier
      api={api}
      order={order}
      actor="buyer"
      authGeneration={1}
      language="en"
      t={(key) => key}
      disabled={false}
      refreshVersion={1}
      canRequest
      run={(write) => write().catch(() => false)}
    />,
  );
  fireEvent.press(screen.getByText('Trusted couriers'));
  await act(async () => {});
  return api;
}
const buttons = (name: string) => screen.queryAllByRole('button', { name });

test('the consent to ask all couriers is given for one personal request, though its reply is lost', async () => {
  const { generate } = await draw();
  generate.mockRejectedValueOnce(noConnection());
  const [toAnvar, toBahor] = buttons('Send personal request');
  expect(toBahor).toBeDisabled();
  fireEvent(screen.getByLabelText('If not accepted, search the general pool'), 'valueChange', true);
  for (const fallback of [true, false]) {
    await act(async () => fireEvent.press(toAnvar as never));
    expect(generate).toHaveBeenLastCalledWith('order', {
      reason: 'BUYER_EXPLICIT_PERSONAL_COURIER_AND_FALLBACK_CONSENT',
      context_generation: 1,
      order_revision: 2,
      expected_search_id: null,
      trusted_driver_id: 'Anvar',
      allow_general_fallback: fallback,
    });
  }
});

test('a fourth courier is not added, and a list for another basket is not shown', async () => {
  await draw();
  expect(buttons('Add to trusted couriers')[0]).toBeDisabled();
  screen.unmount();
  await draw({ context_generation: 2 });
  expect(buttons('Remove from trusted couriers')).toEqual([]);
});
