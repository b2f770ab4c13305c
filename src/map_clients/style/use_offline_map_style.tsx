import { useEffect, useState } from 'react';

import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { normalizeMapPackCountryCode } from '../../map_packs/map_pack_country';
import {
  followOfflineMapStyle,
  lastKnownMapStyle,
  type OfflineMapStyleState,
  unresolvedMapStyle,
} from './offline_map_style_owner';

/** The installed map of a country; without an argument, of the country that the passenger is in. */
export function useOfflineVectorMapPackStyleUrl(countryCode?: string): OfflineMapStyleState {
  const { context } = useMobileAppContext();
  const country = normalizeMapPackCountryCode(countryCode ?? context?.country_code);
  const [held, setHeld] = useState(() => ({ country, state: lastKnownMapStyle(country) }));
  useEffect(() => followOfflineMapStyle(country, (state) => setHeld({ country, state })), [country]);
  return held.country === country ? held.state : unresolvedMapStyle;
}
