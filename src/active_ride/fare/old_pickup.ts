import { getActiveMobileAppContext } from '../../app_context/active_context';
import { type Ride, ridePlaces } from '../../core_api/endpoints/ride';
import { serverNow } from '../../core_api/server_clock';
import { instantOf } from '../../localisation/dates';
import { fillText } from '../../localisation/fill_text';
import type { TranslateText } from '../../localisation/text_keys';
import { isFreshFix } from '../../location/fix_age';
import { useLocationPipelineStore } from '../../location/location_store';
import { clock } from '../../platform/clock';
import { showAlert } from '../../platform/dialogs';
import type { AlertButton } from '../../platform/dialogs.types';
import { formatPassengerDistanceMeters, resolvePassengerDistanceUnit } from '../../ride_request/distance_units';
import { toUsableLatLon } from '../../ride_request/home/rules/points';
import { haversineMeters, toLatLon } from '../../toolkit/points';

const OLD_RIDE_MS = 30 * 60_000;
const FIX_MAX_AGE_MS = 120_000;
const AT_PICKUP_M = 500;

/** By the newest fix, since the filtered one stays behind in a house; null when that is old, too. */
function metresToPickup(ride: Ride): number | null {
  const { rawLocation, rawUpdatedAtMs } = useLocationPipelineStore.getState();
  const phone = toUsableLatLon(rawLocation?.latitude, rawLocation?.longitude);
  const pickup = toLatLon(ride.from_lat, ride.from_lon);
  const isFresh = isFreshFix(rawUpdatedAtMs ?? Number.NaN, FIX_MAX_AGE_MS, clock.now(), serverNow());
  return phone && pickup && isFresh ? haversineMeters(phone, pickup) : null;
}

/**
 * Goes on at once, or asks first: the ride may be from hours ago and its pickup in another part of the town, and unlike an
 * order this proves nothing of where the passenger is.
 */
export async function checkOldPickup(
  ride: Ride | null,
  t: TranslateText,
  leave: AlertButton,
  goOn: () => Promise<void>,
): Promise<void> {
  if (!ride || !(serverNow() - instantOf(ride.created_at) > OLD_RIDE_MS)) return goOn();
  const metres = metresToPickup(ride);
  if (metres !== null && metres <= AT_PICKUP_M) return goOn();
  const unit = resolvePassengerDistanceUnit({ record: ride, mobileContext: getActiveMobileAppContext() });
  const distance = formatPassengerDistanceMeters(metres, unit);
  const lines = [
    ridePlaces(ride).pickup,
    distance && fillText(t('activeRide.airportPickupWalkDistance'), { distance }),
  ].filter(Boolean);
  const buttons = [leave, { text: t('language.gate.continue'), onPress: () => void goOn() }];
  showAlert(t('home.pickupLocation'), lines.join('\n'), buttons);
}
