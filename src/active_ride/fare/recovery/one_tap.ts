import { serverNow } from '../../../core_api/server_clock';
import type { ActiveRide } from '../../active_ride';
import { rideServerFresh } from '../../selectors';
import { continuationProjection } from '../../truth/continuation';
import { pollPassengerRideTruthNow } from '../../truth/poll';
import { isOneTapConsent } from '../fare_rules';
import type { FarePromptDecision } from '../fare_state';
import { PRICE_MOVED, showNotice } from '../notices';
import type { PassengerFareReconsentPending } from '../records/fare_records';

/**
 * What the tap on a priced class or option means for the price that the server has prepared. After a restart the
 * prices on offer stand in for those that were tapped; "RECONCILE" waits for them.
 */
export function oneTapAnswer(ride: ActiveRide, pending: PassengerFareReconsentPending): FarePromptDecision {
  const { decision, kind, prepared } = pending;
  if (decision === 'DECLINE') return decision;
  if (decision === 'ACCEPT' && kind.type === 'DISPATCH_CONTINUATION') return decision;
  const s = ride.get();
  const { tappedChoices } = ride.work;
  const tapped = tappedChoices?.expected_version === prepared.expected_version ? tappedChoices : null;
  if (isOneTapConsent(pending, tapped ?? continuationProjection(s))) return 'ACCEPT';
  const knowsPrices = tapped !== null || rideServerFresh(s, serverNow());
  return decision === 'AWAITING_DECISION' && knowsPrices ? 'DECLINE' : 'RECONCILE';
}

/** Tells why nothing has changed, and fetches the price that holds now. */
export function tellPriceMoved(ride: ActiveRide): void {
  showNotice(ride, 'fare-price-moved', PRICE_MOVED);
  pollPassengerRideTruthNow(ride);
}
