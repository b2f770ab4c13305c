import '../../../test_kit/marketplace_edition';
import { render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { OrderCommerceProgress } from './order_commerce_progress';
import type { TrackingMapProps } from './tracking_facts';

const NamesOnMap = ({ venues }: TrackingMapProps) => venues.map(({ name }) => <Text key={name}>{name}</Text>);

async function showOrder(read: object) {
  const t = await loadMarketplaceTexts('en');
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
