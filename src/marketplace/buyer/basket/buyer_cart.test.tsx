/*
 * Draws the whole cart with a basket parsed by the real schema and checks what a buyer can do with
 * it. The tests centre on a line whose quantity has an unfamiliar shape, next to an ordinary one.
 * `draw` supplies mock callbacks and hands them back, so a test can read both the screen and the
 * calls that went out.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { runtimeBench } from '../../../test_kit/marketplace';
import { drawInApp } from '../../../test_kit/render';
import { buyerBasketSchema } from './basket_records';
import { BuyerCart } from './buyer_cart';

const apples = {
  id: 'apples',
  quantity: { requested_quantity: '2', goods_subtotal: '20' },
  snapshot: { names: { en: 'Apples' }, currency_code: 'TJS', city_id: 'city' },
};
/**
 * Counts `sheets` and has no `requested_quantity`, and its price is an object. The cart must still
 * show its name and its subtotal, without a stepper.
 */
const wrap = {
  id: 'wrap',
  quantity: { sheets: 3, goods_subtotal: '1.50' },
  snapshot: { names: { en: 'Gift wrap' }, unit_price: { each: '0.50' }, currency_code: 'TJS', city_id: 'city' },
};
const basketOf = (lines: object[], status = 'EDITABLE') =>
  buyerBasketSchema.parse({ id: 'basket', status, current_revision: 1, context_generation: 1, data: { lines } });

async function draw(basket: ReturnType<typeof basketOf>) {
  const heard = { onRemove: jest.fn(), onContinueReady: jest.fn(), onQuantity: jest.fn() };
  const rest = { disabled: false, mediaEnabled: false, onShopping() {}, onCheck() {} };
  await drawInApp(
    <BuyerCart
      {...heard}
      {...rest}
      basket={basket}
      api={runtimeBench().api}
      scope="scope"
      language="en"
      t={(key) => key}
    />,
  );
  return heard;
}

test('goods of a kind that is new to this build can only be removed, and bar nothing', async () => {
  const heard = await draw(basketOf([wrap, apples]));
  screen.getByText('Gift wrap');
  screen.getByText('1.50 TJS');
  expect(screen.getAllByLabelText('Quantity')).toHaveLength(1);
  expect(screen.queryByText(/permitted quantity/)).toBeNull();
  expect(heard.onContinueReady).toHaveBeenLastCalledWith('scope', true);
  // Groups keep the order of their first lines and `wrap` is passed first, so the first button is
  // its own.
  fireEvent.press(screen.getAllByLabelText('Remove')[0] as never);
  expect(heard.onRemove).toHaveBeenCalledWith(expect.objectContaining({ id: 'wrap' }));
});

test('it keeps the place of its goods, by which a basket belongs to a city', () => {
  expect(basketOf([wrap]).data.lines[0]?.snapshot).toMatchObject({ city_id: 'city', names: { en: 'Gift wrap' } });
});
