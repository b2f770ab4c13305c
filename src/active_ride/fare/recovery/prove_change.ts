/*
 * Proves a fare change by reading the ride afresh and checking it twice: first the read itself
 * against the reported version, then the ride held in state after the snapshot was applied.
 * Callers treat null as not proved yet and keep their record.
 */
import type { ActiveRide } from '../../active_ride';
import { getPassengerActiveRideForPassengerScreen } from '../../record/ride_read';
import type { PassengerRideRecord } from '../../record/ride_record';
import { awaitsSearchProjection, pollPassengerRideTruthNow } from '../../truth/poll';
import { applyPassengerRideSnapshot, nextTruthRequest } from '../../truth/snapshot';
import { PASSENGER_SEARCH_PROJECTION_CATCHUP_MAX_POLLS } from '../../truth/truth_rules';
import { isPassengerFareRideTruthReconciled, showsResultingVersion } from '../fare_rules';
import { isPassengerFareReconsentIntentCurrent, type PassengerFareReconsentIntent } from '../step_scope';

/** The ride on screen once a fresh read shows the version that the server reported; else null. Never rejects. */
export async function refreshPassengerRideTruthAfterFareChange(
  ride: ActiveRide,
  { resulting_version: resultingVersion }: { resulting_version: number | null },
  intent: PassengerFareReconsentIntent,
): Promise<PassengerRideRecord | null> {
  // Drawn before the read starts, so the snapshot is applied under its request and not under its
  // time of arrival.
  const request = nextTruthRequest(ride);
  const read = await getPassengerActiveRideForPassengerScreen(intent.rideId, intent.passengerId).catch(() => null);
  if (!read || !isPassengerFareReconsentIntentCurrent(ride, intent)) return null;
  if (!showsResultingVersion(read, intent, resultingVersion)) return null;

  // Has to come before the snapshot is applied, because it compares the read with the ride as held
  // until now.
  const awaitsSearch = awaitsSearchProjection(ride.get(), read);
  ride.work.searchCatchupPollsLeft = awaitsSearch ? PASSENGER_SEARCH_PROJECTION_CATCHUP_MAX_POLLS : 0;

  // The poll may have brought this version, or a later one, in the meantime.
  applyPassengerRideSnapshot(ride, read, request);
  const { rideRecord: candidate, serverVerifiedAtMs } = ride.get();
  if (!isPassengerFareRideTruthReconciled({ ...intent, candidate, resultingVersion, serverVerifiedAtMs })) return null;
  // Polls at once for the search data, but not before the change itself is proved.
  if (awaitsSearch) pollPassengerRideTruthNow(ride);
  return candidate;
}
