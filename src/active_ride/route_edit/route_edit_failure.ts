/*
 * Puts a failed route change into words for the passenger. `routeEditFailureText` first sorts the
 * failure: a code that isn't in the table here goes to the fare messages, a refusal goes to
 * `routeMutationErrorMessage`, and the rest gets the caller's `failed` text. For a refusal a known
 * code wins over a known phrase, a phrase over the server's own text, and the caller's text comes
 * last.
 */
import { failureStatus } from '../../core_api/api_failure';
import { PASSENGER_ROUTE_MUTATION_AUTHORIZATION_REQUIRED } from '../../core_api/capability_policy';
import { getPassengerFareReconsentErrorDetail } from '../../core_api/fare/fare_change_failure';
import { fillText } from '../../localisation/fill_text';
import type { PassengerTextKey, TranslateText } from '../../localisation/text_keys';
import { type Fields, fieldsOf, numberOrNull, textOf } from '../../toolkit/lenient_values';
import { passengerFareReconsentErrorMessage } from '../fare/fare_rules';

/**
 * Stands in when the server states no usable distance.
 */
const USUAL_REMOVAL_DISTANCE_M = 1000;

/**
 * Membership matters as well as the text: a code missing here is sent to the fare messages.
 */
const BY_CODE = new Map<string, PassengerTextKey>([
  ['stop_not_removable_after_arrival', 'activeRide.stopCannotRemoveAfterArrival'],
  ['stop_removal_locked_by_driver_proximity', 'activeRide.stopCannotRemoveDriverWithinMeters'],
  ['driver_location_required_for_stop_removal', 'activeRide.stopRemoveNeedsDriverLocation'],
  ['passenger_destination_change_limit_reached', 'activeRide.destinationChangeLimit'],
  ['passenger_active_stop_add_limit_reached', 'activeRide.stopAddLimit'],
  ['passenger_add_stop_limit_reached', 'activeRide.removeCurrentStopFirst'],
  ['passenger_active_stop_remove_limit_reached', 'activeRide.stopRemoveLimit'],
  ['passenger_authorization_required', 'activeRide.verifyAccountFeature'],
  ['stop_already_removed', 'activeRide.stopAlreadyRemoved'],
  ['not_passenger_add_stop', 'activeRide.notPassengerAddStop'],
  ['version_conflict', 'activeRide.rideChangedRefreshTryAgain'],
]);

/**
 * Phrases must be in lower case, since they are sought in the lower-cased detail. The first match
 * wins.
 */
const BY_PHRASE: [string, PassengerTextKey][] = [
  ['destination can be changed only once', 'activeRide.destinationChangeLimit'],
  ['request stop can be added only once', 'activeRide.stopAddLimit'],
  ['remove the current stop before adding another', 'activeRide.removeCurrentStopFirst'],
  ['ride changed', 'activeRide.rideChangedTryAgain'],
];

const codeOf = (failure: unknown) => getPassengerFareReconsentErrorDetail(failure)?.code ?? '';

const bodyOf = (failure: unknown): Fields => fieldsOf(fieldsOf(fieldsOf(failure).response).data);

export function routeMutationErrorMessage(failure: unknown, fallbackText: string, t: TranslateText): string {
  const body = bodyOf(failure);
  const nested = fieldsOf(body.detail);
  const coded = BY_CODE.get(codeOf(failure));
  if (coded) {
    // The distance may stand beside the detail or inside it, and the outer one goes first. A
    // stated 804.6 becomes 805; nothing, zero or a negative number becomes 1000.
    const stated = numberOrNull(body.required_meters ?? nested.required_meters) ?? 0;
    return fillText(t(coded), { meters: stated > 0 ? Math.round(stated) : USUAL_REMOVAL_DISTANCE_M });
  }
  const detail = textOf(body.detail).trim();
  if (detail === PASSENGER_ROUTE_MUTATION_AUTHORIZATION_REQUIRED) return t('activeRide.verifyAccountFeature');
  const phrased = BY_PHRASE.find(([phrase]) => detail.toLowerCase().includes(phrase));
  if (phrased) return t(phrased[1]);
  // An unknown text is shown as the server wrote it but for its first letter: "too far" becomes
  // "Too far".
  return detail ? detail.charAt(0).toUpperCase() + detail.slice(1) : fallbackText;
}

/** `refused` is for a refusal that names no reason, `failed` for anything that is no refusal. */
export function routeEditFailureText(
  failure: unknown,
  texts: { refused: PassengerTextKey; failed: PassengerTextKey },
  t: TranslateText,
): string {
  const code = codeOf(failure);
  // Has to come before the refusal check, which would give such a code only a general text.
  if (code && !BY_CODE.has(code)) return passengerFareReconsentErrorMessage(failure, t);
  const { error_code, detail } = bodyOf(failure);
  // A 409 with an empty body is a refusal by its status; a 400 or 500 becomes one only by carrying
  // a code or a detail.
  const isRefusal = [403, 409].includes(failureStatus(failure) ?? 0) || !!error_code || !!detail;
  return isRefusal ? routeMutationErrorMessage(failure, t(texts.refused), t) : t(texts.failed);
}
