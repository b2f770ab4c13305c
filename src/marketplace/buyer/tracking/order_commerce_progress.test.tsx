import '../../../test_kit/marketplace_edition';
import { act, render, screen } from '@testing-library/react-native';
import { useEffect } from 'react';
import { Text } from 'react-native';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { OrderCommerceProgress } from './order_commerce_progress';
import type { TrackingMapProps } from './tracking_facts';

let drawings = 0;
function NamesOnMap({ venues }: TrackingMapProps) {
  // Without a dependency list the effect runs after each render of the map, which makes the
  // counter a count of renders.
  useEffect(() => {
    drawings += 1;
  });
  return venues.map(({ name }) => <Text key={name}>{name}</Text>);
}

async function showOrder(read: object) {
  const t = await loadMarketplaceTexts('en');
  // The id and revision have to equal those of the order below, or the poll treats the read as
  // refused and no snapshot is shown.
  const orderMap = async () => ({ order_id: 'order', order_revision: 1, ...read });
  render(
    <OrderCommerceProgress
      MapComponent={NamesOnMap}
      venueNames={{ venue: 'Mirzo Bazaar' }}
      order={{ id: 'order', current_revision: 1, data: { delivery: null } }}
      api={{ orderMap }}
      scope="scope"
      enabled
      language="en"
      t={t}
      details
    />,
  );
}

test("a venue bears the name of the buyer's language on the map, as the next stop and in the list", async () => {
  const name = 'Бозори Мирзо';
  await showOrder({
    next_stop: { label: name },
    groups: [{ group_id: 'group', venue_id: 'venue', name, state: 'READY' }],
  });
  expect(await screen.findAllByText('Mirzo Bazaar')).toHaveLength(3);
  expect(screen.queryByText(name)).toBeNull();
});

test('a screen reader hears that the courier has arrived, and not each second of the wait', async () => {
  await showOrder({ recipient_wait: { state: 'FREE_WAIT', remaining_seconds: 300 } });
  const readOut = (text: RegExp) => screen.getByText(text).props.accessibilityLiveRegion;
  await screen.findByText(/^Free acceptance wait/);
  expect([readOut(/arrived/), readOut(/^Free acceptance wait/)]).toEqual(['polite', 'none']);
});

test("the seconds that are counted beside the map don't draw it anew", async () => {
  jest.useFakeTimers();
  await showOrder({ recipient_wait: { state: 'FREE_WAIT', remaining_seconds: 300 }, groups: [] });
  // Lets the first answer arrive and the map settle before the count is taken.
  await act(() => jest.advanceTimersByTimeAsync(1000));
  const before = drawings;
  const shown = () => String(screen.getByText(/^Free acceptance wait/).props.children);
  const first = shown();
  await act(() => jest.advanceTimersByTimeAsync(2000));
  jest.useRealTimers();
  // Proves that the clock did move; without it, an unchanged count of drawings would mean nothing.
  expect(shown()).not.toBe(first);
  expect(drawings).toBe(before);
});
