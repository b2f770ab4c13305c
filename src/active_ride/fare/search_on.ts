/*
 * Lets a passenger whose ride is still searching go on with the search, in another class or in the
 * same one under a chosen option. Both ways in read the continuation choices from the ride's
 * state, refuse when nothing usable is offered, and hand those choices to one shared routine. That
 * routine puts the pickup question, repeats the checks after the answer and runs the fare change
 * under an intent. The ending comes back through a callback, in which each way in picks its own
 * notice.
 */
import type { PassengerContinuationOptionKind } from '../../core_api/fare/dispatch_continuation_prepared';
import type { DispatchContinuationChoices } from '../../core_api/fare/dispatch_continuation_projection';
import type { PassengerFareRideClass } from '../../core_api/fare/fare_forms';
import type { ActiveRide } from '../active_ride';
import { rideTypeLabel } from '../record/formatters';
import { fareRideVersion } from '../selectors';
import { translator } from '../texts';
import { continuationProjection } from '../truth/continuation';
import { attemptFareChange, carryOutFareChange, type FareChangeEnding, isReadyForFareChange } from './change_sequence';
import { fareAmountText, offeredContinuationTotal } from './continuation_choices';
import { isPassengerFarePrepareBlockedByCancellation, passengerFareReconsentErrorKey } from './fare_rules';
import { CANCELLATION_UNRESOLVED, failedNotice, type Notice, RECONCILED, showNotice } from './notices';
import { checkOldPickup } from './old_pickup';
import type { PassengerFarePreparingKind } from './records/fare_records';
import { tellPriceMoved } from './recovery/one_tap';

const REFRESHING = failedNotice('activeRide.rideRefreshingTryAgain');
const NO_PRICES: Notice = {
  title: 'activeRide.continuation.title',
  body: 'activeRide.continuation.priceUnavailableBody',
};
const CLASS_ACCEPTED: Notice = {
  title: 'activeRide.fareReconsent.acceptedTitle',
  body: 'activeRide.fareReconsent.classAccepted',
};

/**
 * A blocking cancellation is tested first and tells the passenger from here, so callers only have
 * to return on false.
 */
function mayChoose(ride: ActiveRide): boolean {
  const isBlocked = isPassengerFarePrepareBlockedByCancellation(ride.get().cancellationBlocking);
  if (!isBlocked) return isReadyForFareChange(ride);
  showNotice(ride, 'fare-cancel-pending', CANCELLATION_UNRESOLVED);
  return false;
}

/** The tap is the consent, to the price that stood beside it and to no other. */
async function carryOutTap(
  ride: ActiveRide,
  choices: DispatchContinuationChoices,
  kind: PassengerFarePreparingKind,
  tell: (ending: FareChangeEnding) => void,
): Promise<void> {
  const t = translator(ride.get());
  await checkOldPickup(ride.get().rideRecord, t, { text: t('home.cancel'), style: 'cancel' }, async () => {
    // A driver may have come, or the ride have ended, while the question stood open.
    if (ride.get().phase !== 'searching' || !mayChoose(ride)) return;
    // Set after the second check, so a tap that is refused there leaves the earlier choices in
    // place. These are the choices read at the tap, and the change below carries their
    // expected_version rather than that of a fresh projection.
    ride.work.tappedChoices = choices;
    await attemptFareChange(ride, 'classChangeBusy', async (intent) => {
      const ending = await carryOutFareChange(ride, intent, choices.expected_version, kind);
      // A declined change is answered alike for both ways in, so `tell` never receives DECLINED.
      if (ending.end === 'DECLINED') tellPriceMoved(ride);
      else tell(ending);
    });
  });
}

/** Searches on in another class. */
export async function retryDispatchWithRideType(ride: ActiveRide, rideType: PassengerFareRideClass): Promise<void> {
  if (!mayChoose(ride)) return;
  if (fareRideVersion(ride.get()) === null) return showNotice(ride, 'fare-retry-version', REFRESHING);
  const choices = continuationProjection(ride.get());
  // The class must be listed and itself available. Without a projection the chain gives undefined,
  // which is refused in the same way.
  const isOffered =
    choices?.available &&
    choices.alternative_classes.some((entry) => entry.vehicle_class === rideType && entry.available);
  if (!isOffered) return showNotice(ride, 'fare-retry-continuation-recovery', NO_PRICES);

  await carryOutTap(ride, choices, { type: 'RIDE_TYPE_REBIND', requested_ride_type: rideType }, (ending) => {
    // An ending that brings its own notice is shown as it is; only the others are told apart by
    // `end`.
    if ('notice' in ending) showNotice(ride, 'fare-retry', ending.notice);
    else if (ending.end === 'FAILED') {
      showNotice(ride, 'fare-retry-failed', failedNotice(passengerFareReconsentErrorKey(ending.failure)));
    } else if (ending.end === 'APPLIED') {
      const { reply } = ending;
      // A change can be applied without a reply at hand. There is then no accepted total to quote,
      // so the general notice takes the place of the one with class and fare.
      if (!reply) return showNotice(ride, 'fare-retry-reconciled', RECONCILED);
      const fare = fareAmountText(reply.accepted_total_exact, reply.currency_code, translator(ride.get()));
      showNotice(ride, 'fare-retry-ok', CLASS_ACCEPTED, { type: rideTypeLabel(rideType), fare });
    }
  });
}

/** Searches on in the same class. The new search on screen is the only word of success. */
export async function choosePassengerDispatchContinuation(
  ride: ActiveRide,
  optionKind: PassengerContinuationOptionKind,
  customTotalExact: string | null = null,
): Promise<void> {
  if (!mayChoose(ride)) return;
  const choices = continuationProjection(ride.get());
  if (!choices) return showNotice(ride, 'continuation-refresh', REFRESHING);
  if (!choices.available) return showNotice(ride, 'continuation-recovery', NO_PRICES);
  // A null total ends the tap here without a notice and before any question is put.
  const total = offeredContinuationTotal(choices, optionKind, customTotalExact);
  if (total === null) return;

  // For CUSTOM the amount passed on is the total that came back from the check, not the text as it
  // was handed in. For the other kinds the total only decides whether to go on.
  const kind = { option_kind: optionKind, custom_total_exact: optionKind === 'CUSTOM' ? total : null };
  await carryOutTap(ride, choices, { type: 'DISPATCH_CONTINUATION', ...kind }, (ending) => {
    // A priced change that is on file goes on by itself.
    if (ending.end === 'NOT_STORED' && !ride.get().farePending) showNotice(ride, 'continuation-storage', ending.notice);
    else if (ending.end === 'FAILED') {
      showNotice(ride, 'continuation-failed', failedNotice(passengerFareReconsentErrorKey(ending.failure)));
    }
  });
}
