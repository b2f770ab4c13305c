import { fireEvent, screen } from '@testing-library/react-native';
import { drawInApp } from '../../../test_kit/render';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { basketLineSchema } from '../basket/basket_records';
import { BuyerIssueDraft } from './issue_draft';

const lines = ['Pears', 'Onions'].map((name) =>
  basketLineSchema.parse({ id: name, quantity: { requested_quantity: '2' }, snapshot: { name, unit: 'kg' } }),
);
const button = (name: string) => screen.getByRole('button', { name });
const press = (name: string) => fireEvent.press(button(name));

test('a draft without a page keeps its own step, and another line starts it afresh', async () => {
  const onClose = jest.fn();
  const goods = {
    api: {} as KelvoAPI,
    scope: 'order',
    enabled: true,
    language: 'en',
    t: (key: string) => key,
  } as const;
  await drawInApp(<BuyerIssueDraft {...goods} {...{ lines, onClose }} />);
  const describe = () => {
    expect(button('Continue')).toBeDisabled();
    fireEvent.press(screen.getByRole('radio', { name: 'Missing product' }));
    press('Continue');
    return screen.getByLabelText('What does not match?');
  };
  fireEvent.changeText(describe(), 'One bag');
  expect(button('Send for review')).toBeDisabled();
  screen.getByText(/^Submitting a new Buyer problem is not available yet\./);
  press('kelvo.product');
  press('Onions');
  expect(describe()).toHaveDisplayValue('');
  press('kelvo.back');
  expect(onClose).not.toHaveBeenCalled();
  press('kelvo.back');
  expect(onClose).toHaveBeenCalled();
});
