import type { DispatchContinuationChoices } from '../../core_api/fare/dispatch_continuation_projection';
import type { PassengerRouteMutationType } from '../../core_api/fare/route_mutation_projection';
import type { PassengerContinuationReadModel } from './continuation_read_model';
import type {
  PassengerFareDecision,
  PassengerFareReconsentPending,
  PassengerFareReconsentPreparing,
} from './records/fare_records';

/** "RECONCILE": the card went away unanswered, and the server knows what became of the price. */
export type FarePromptDecision = PassengerFareDecision | 'RECONCILE';

/** The card that asks for consent to the fare of another route. */
export type FarePrompt = {
  receiptId: string;
  mutationType: PassengerRouteMutationType;
  addressLine: string;
  fareLine: string;
  expiresAt: string;
  resolve: (decision: FarePromptDecision) => void;
};

export type FareState = {
  continuationReadModel: PassengerContinuationReadModel | null;
  farePreparing: PassengerFareReconsentPreparing | null;
  /** While its own call is under way, nobody asks the server about this key. */
  farePrepareKeyInFlight: string | null;
  farePending: PassengerFareReconsentPending | null;
  farePrompt: FarePrompt | null;
  /** The files were read, and nothing in them blocks a new change. */
  fareRecoveryHydrated: boolean;
  fareIntentUnreadable: boolean;
  fareContradictionReceiptId: string | null;
  classChangeBusy: boolean;
  routeMutationBusy: boolean;
};

export const initialFareState = (): FareState => ({
  continuationReadModel: null,
  farePreparing: null,
  farePrepareKeyInFlight: null,
  farePending: null,
  farePrompt: null,
  fareRecoveryHydrated: false,
  fareIntentUnreadable: false,
  fareContradictionReceiptId: null,
  classChangeBusy: false,
  routeMutationBusy: false,
});

export type FareWork = {
  fareIntentEpoch: number;
  /** Of the change that the passenger has set off and that is still running. */
  fareAttemptEpoch: number | null;
  /** Entries whose consent a step has taken in hand. */
  shownFarePromptKeys: Set<string>;
  /** The prices on screen at the last tap on one of them. A new token doesn't forget them. */
  tappedChoices: DispatchContinuationChoices | null;
  /** Of a change that was never sent, as the passenger has been told. */
  unsentPrepareKey: string | null;
};

export const initialFareWork = (): FareWork => ({
  fareIntentEpoch: 0,
  fareAttemptEpoch: null,
  shownFarePromptKeys: new Set(),
  tappedChoices: null,
  unsentPrepareKey: null,
});
