import { fireEvent, render, screen } from '@testing-library/react-native';
import { initialChoices } from '../../checkout/checkout_choices';
import { followedOrderSchema } from '../order_reads';
import { DeliveryQuoteCard } from './quote_card';

function draw(floor: string, revision: number) {
  const asked = { quote: jest.fn(), acceptQuote: jest.fn(), profile: jest.fn() };
  const order = followedOrderSchema.parse({
    id: 'order',
    buyer_id: 'buyer',
    current_revision: 1,
    context_generation: 1,
    data: { lines: [], venue_groups: [], och_protocol_revision: revision },
  });
  render(
    <DeliveryQuoteCard
      api={asked}
      order={order}
      quotes={[]}
      profile={null}
      destination={{ ...initialChoices.destination, floor }}
      setDestination={() => {}}
      onProfile={asked.profile}
      t={(key) => key}
      run={(write) => write()}
    />,
  );
  fireEvent.press(screen.getByRole('button', { name: 'kelvo.requestQuote' }));
  return [asked.quote.mock.calls.length, asked.profile.mock.calls.length];
}

test.each([
  ['a floor that the server refuses is not priced', '-1', 1, [0, 0]],
  ['nor half a floor', '3.5', 1, [0, 0]],
  ['any other is', '3', 1, [1, 0]],
  ['a phone whose proof has run out leads to the profile', '3', 2, [0, 1]],
])('%s', (_, floor, revision, calls) => {
  expect(draw(floor, revision)).toEqual(calls);
});
