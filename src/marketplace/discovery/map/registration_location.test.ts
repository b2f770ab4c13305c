/*
 * Checks what a phone position yields at registration: the city from the context, and a street
 * only from an accurate fix with a usable reverse lookup.
 */
import type { MobileAppContextValue } from '../../../app_context/mobile_app_context_owner';
import { resolveRegistrationLocation } from './registration_location';

const inDushanbe = (accuracy: number, context_resolution = 'gps') =>
  ({
    status: 'ready',
    freshCountryCode: 'TJ',
    context: { country_code: 'TJ', city_id: 'dushanbe', city_name: 'Dushanbe', context_resolution },
    resolvedLocation: { latitude: 38.56, longitude: 68.79, accuracy },
  }) as MobileAppContextValue;

// The rows sit on the edges: 1000 m still counts and 1000.1 doesn't, and 201 characters are one
// over the limit. The first row also shows that the address is trimmed.
test.each([
  ['a good fix', 1000, async () => ' Rudaki 1 ', 'Rudaki 1'],
  ['a rough fix', 1000.1, async () => 'Rudaki 1', ''],
  ['an address that is too long', 10, async () => 'a'.repeat(201), ''],
  ['a failed lookup', 10, () => Promise.reject(new Error('offline')), ''],
])('the city is known with %s, the street only when it is sure', async (_, accuracy, reverse, address) => {
  const location = await resolveRegistrationLocation(inDushanbe(accuracy), reverse);
  expect(location).toEqual({ country_code: 'TJ', city_id: 'dushanbe', city_name: 'Dushanbe', address });
});

// The fix itself is good here; `stored` alone rules it out.
test("a city that doesn't come from the phone's position is no location", async () => {
  expect(await resolveRegistrationLocation(inDushanbe(10, 'stored'), async () => 'Rudaki 1')).toBeNull();
});
