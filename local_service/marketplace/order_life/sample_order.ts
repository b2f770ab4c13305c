/*
 * Begins an order's life directly from fixed data, without a basket, for a person who must already
 * exist under the phone. The given changes come last and replace whole fields: passing lines swaps
 * the entire list, so its venueId and point should still fit the venues. Amounts are in
 * hundredths, with 4675 being 4250 plus a tenth.
 */
import { requiredPerson } from '../../accounts/people';
import { type TownCountry, townIn } from '../../town/countries';
import type { World } from '../../world';
import { type OrderLife, orderLives, type PlacedOrder } from './life';

/** For tests of an order's life that need no basket: one line of one seller in Dushanbe. */
export function beginSampleOrder(world: World, phone: string, changes: Partial<PlacedOrder> = {}): OrderLife {
  const town = townIn('TJ') as TownCountry;
  const { lat, lon } = town.center;
  const point = { id: 'point', label: 'Row 3', businessId: 'business', sellerName: 'Bogh' };
  return orderLives(world).begin({
    id: world.random.uuid(),
    buyerId: requiredPerson(world, phone).id,
    contextGeneration: 1,
    town,
    family: 'C',
    directPointIds: [],
    destination: { lat: lat + 0.008, lon: lon + 0.006, address: 'Rudaki 12', instructions: '' },
    recipient: null,
    venues: [{ groupId: 'group', id: 'venue', name: 'Mehrgon', kind: 'MARKET', position: town.center }],
    lines: [{ id: 'line', venueId: 'venue', point, quantity: '2.5', amount: 4250, maximum: 4675 }],
    ...changes,
  });
}
