import type { MobileAppContextValue } from '../../../app_context/mobile_app_context_owner';
import { isOnEarth } from '../../../toolkit/points';

const WORST_ACCURACY_M = 1000;

/** Where the buyer is, only when the phone's own fresh position says so: never a guess or a stored city. */
export function registrationLocationBinding({
  status,
  context,
  freshCountryCode,
  resolvedLocation: fix,
}: Pick<MobileAppContextValue, 'status' | 'context' | 'freshCountryCode' | 'resolvedLocation'>) {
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
