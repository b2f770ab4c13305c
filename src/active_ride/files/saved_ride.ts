import { type ActiveRide, whenever } from '../active_ride';
import { isAcceptedOrActivePhase, statusToPhase } from '../record/phases';
import { passengerId } from '../selectors';
import { clearActiveRideSnapshot, loadActiveRideSnapshot, saveActiveRideSnapshot } from './ride_snapshot_file';
import { clearActiveRuntimeRouteSnapshot } from './runtime_route_file';

/**
 * After a restart without a network, the passenger still sees who drives them and where to. The ride stays unverified,
 * so nothing can be done to it, and the first answer of the server replaces it whatever its version.
 */
export async function showSavedRide(ride: ActiveRide): Promise<void> {
  const s = ride.get();
  if (s.rideRecord) return;
  const saved = await loadActiveRideSnapshot(s.screenRideId, passengerId(s));
  const phase = statusToPhase(saved?.status, 'searching', saved);
  const { rideRecord, exitNavigated } = ride.get();
  if (isAcceptedOrActivePhase(phase) && !rideRecord && !exitNavigated) ride.set({ rideRecord: saved, phase });
}

function keepRideFiles(ride: ActiveRide): void {
  const { screenRideId, rideRecord, rideHydrated, phase } = ride.get();
  if (phase === 'completed') {
    void clearActiveRideSnapshot(screenRideId);
    void clearActiveRuntimeRouteSnapshot(screenRideId);
  } else if (rideRecord && rideHydrated) void saveActiveRideSnapshot(rideRecord);
}

export const rideFilesReaction = whenever((s) => [s.rideRecord, s.phase], keepRideFiles);
