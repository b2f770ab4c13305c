/*
 * Defines what is tracked about cancelling a ride, as a state with its starting value and a
 * separate set of working fields. A fresh state is HYDRATING and blocking, so fare changes are
 * refused until a later update such as NO_CANCELLATION lifts the block.
 */
import type { UnreadableCancellationIntent } from './cancellation_intent_file';
import type {
  PassengerRideCancellationExitOwner,
  PassengerRideCancellationIntent,
  PassengerRideCancellationRecoveryState,
} from './cancellation_rules';

export type CancellationState = {
  recoveryState: PassengerRideCancellationRecoveryState;
  cancellationIntent: PassengerRideCancellationIntent | null;
  cancellationSending: boolean;
  /** An intent exists or is being read; fare changes are refused meanwhile. */
  cancellationBlocking: boolean;
  /** Why the intent's file could not be read at the last load. */
  cancellationIntentUnreadable: UnreadableCancellationIntent['reason'] | null;
  cancellationExitOwner: PassengerRideCancellationExitOwner | null;
};

export const initialCancellationState = (): CancellationState => ({
  recoveryState: 'HYDRATING',
  cancellationIntent: null,
  cancellationSending: false,
  cancellationBlocking: true,
  cancellationIntentUnreadable: null,
  cancellationExitOwner: null,
});

/**
 * Merged over a state, this leaves cancellationSending and cancellationExitOwner as they were,
 * since neither is listed here.
 */
export const NO_CANCELLATION = {
  recoveryState: 'NONE',
  cancellationIntent: null,
  cancellationBlocking: false,
  cancellationIntentUnreadable: null,
} as const satisfies Partial<CancellationState>;

export type CancellationWork = {
  cancellationScopeEpoch: number;
  cancellationOutcomePollInFlight: boolean;
  shownCancellationAlertKeys: Set<string>;
};

/**
 * A function and not a constant, so that each caller gets a Set of its own and shown alert keys
 * don't leak between holders.
 */
export const initialCancellationWork = (): CancellationWork => ({
  cancellationScopeEpoch: 0,
  cancellationOutcomePollInFlight: false,
  shownCancellationAlertKeys: new Set(),
});
