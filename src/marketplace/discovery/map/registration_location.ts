import type { MobileAppContextValue } from '../../../app_context/mobile_app_context_owner';
import { isOnEarth } from '../../../toolkit/points';

const WORST_ACCURACY_M = 1000;
const LONGEST_ADDRESS = 200;

type Whereabouts = Pick<MobileAppContextValue, 'status' | 'context' | 'freshCountryCode' | 'resolvedLocation'>;

/** Where the buyer is, only when the phone's own fresh position says so: never a guess or a stored city. */
export function registrationLocationBinding({ status, context, freshCountryCode, resolvedLocation: fix }: Whereabouts) {
  if (status !== 'ready' || !context || context.fallback_used) return null;
  if (!freshCountryCode || freshCountryCode !== context.country_code) return null;
  if (context.context_resolution !== 'gps' && context.context_resolution !== 'dev_location_preset') return null;
  const accuracy = fix?.accuracy ?? -1;
  const isUsable = fix && isOnEarth(fix.latitude, fix.longitude) && accuracy >= 0 && accuracy <= WORST_ACCURACY_M;
  return {
    location: {
      country_code: freshCountryCode,
      city_id: context.city_id || null,
      city_name: (context.city_id && context.city_name) || null,
      address: '',
    },
    coordinates: isUsable ? { latitude: fix.latitude, longitude: fix.longitude } : null,
  };
}

/** The same location with its street. An address that is too long is left out: a cut one would be wrong. */
export async function resolveRegistrationLocation(
  whereabouts: Whereabouts,
  reverse: (latitude: number, longitude: number) => Promise<string>,
) {
  const binding = registrationLocationBinding(whereabouts);
  if (!binding?.coordinates) return binding?.location ?? null;
  const { latitude, longitude } = binding.coordinates;
  const address = (await reverse(latitude, longitude).catch(() => '')).trim();
  return { ...binding.location, address: address.length > LONGEST_ADDRESS ? '' : address };
}
