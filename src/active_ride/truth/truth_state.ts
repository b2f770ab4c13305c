import type { PassengerProfileSummary } from '../../core_api/passenger_summary';
import type { ServerRecord } from '../../core_api/reply';
import type { PassengerRoutes } from '../../navigation/routes';
import type { PassengerActiveRidePhase } from '../record/phases';
import type { PassengerRideRecord, PassengerRideStop } from '../record/ride_record';
import { PASSENGER_SEARCH_PROJECTION_CATCHUP_MAX_POLLS } from './truth_rules';

export type EarlyCompleteAnswer = 'yes' | 'not_now';

/** The wait at the pickup; all absent in any other phase. */
export type WaitState = {
  waitState: ServerRecord | null;
  waitServerNowMs: number | null;
  waitServerNowReceivedAtMs: number | null;
  paidWaitSeconds: number | null;
  paidWaitFee: number | null;
  paidWaitCurrency: string | null;
};

export const NO_WAIT: WaitState = {
  waitState: null,
  waitServerNowMs: null,
  waitServerNowReceivedAtMs: null,
  paidWaitSeconds: null,
  paidWaitFee: null,
  paidWaitCurrency: null,
};

export type TruthState = WaitState & {
  /** Replaced only through `applyPassengerRideSnapshot`, and by the ride's end. */
  rideRecord: PassengerRideRecord | null;
  phase: PassengerActiveRidePhase;
  /** The screen of a trusted driver's offer, while nobody could read yet whether it is open for this ride. */
  unreadOffer: PassengerRoutes['TrustedDriverFlowScreen'] | null;
  rideHydrated: boolean;
  rideTruthFresh: boolean;
  /** The server no longer knows the ride. */
  rideRecordCleared: boolean;
  serverVerifiedAtMs: number;
  /** The last read of the ride has failed. */
  truthReadFailed: boolean;
  /** An answer to a read of another generation is dropped. */
  lifecycleGeneration: number;
  /** Set by the first exit; the others then stay silent. */
  exitNavigated: boolean;
  /** The ride has read as cancelled for so long that nothing may hold the passenger on the screen. */
  cancelledExitOverdue: boolean;
  /** Read it through `passengerId` and `passengerProfile`, which know whether it still belongs to this scope. */
  heldProfile: { scope: string; passengerId: string; summary: PassengerProfileSummary | null } | null;
  rideStops: readonly PassengerRideStop[];
  rideStopsLoaded: boolean;
  expiredEarlyCompleteRequestId: string;
  earlyCompleteResponding: EarlyCompleteAnswer | null;
  passengerExitClaim: ServerRecord | null;
  passengerExitSubmitting: boolean;
};

export const NO_STOPS: readonly PassengerRideStop[] = [];

export const initialTruthState = (): TruthState => ({
  ...NO_WAIT,
  rideRecord: null,
  phase: 'searching',
  unreadOffer: null,
  rideHydrated: false,
  rideTruthFresh: false,
  rideRecordCleared: false,
  serverVerifiedAtMs: 0,
  truthReadFailed: false,
  lifecycleGeneration: 0,
  exitNavigated: false,
  cancelledExitOverdue: false,
  heldProfile: null,
  rideStops: NO_STOPS,
  rideStopsLoaded: false,
  expiredEarlyCompleteRequestId: '',
  earlyCompleteResponding: null,
  passengerExitClaim: null,
  passengerExitSubmitting: false,
});

export type TruthWork = {
  truthRequestSequence: number;
  lastAppliedRequestSequence: number;
  truthPollBinding: number | null;
  /** While above 0 the ride is polled every second. */
  searchCatchupPollsLeft: number;
  rideStopsRequestSequence: number;
  rideStopsRefreshInFlight: boolean;
  profileRead: Promise<unknown> | null;
  lastDriverCancelToastKey: string | null;
};

export const initialTruthWork = (): TruthWork => ({
  truthRequestSequence: 0,
  lastAppliedRequestSequence: 0,
  truthPollBinding: null,
  searchCatchupPollsLeft: PASSENGER_SEARCH_PROJECTION_CATCHUP_MAX_POLLS,
  rideStopsRequestSequence: 0,
  rideStopsRefreshInFlight: false,
  profileRead: null,
  lastDriverCancelToastKey: null,
});
