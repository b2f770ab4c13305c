import type { DispatchContinuationProjection } from '../../core_api/fare/dispatch_continuation_projection';

export type FarePromptDecision = 'ACCEPT' | 'DECLINE' | 'CANCEL_RIDE' | 'RECONCILE';

export type FareState = {
  continuationReadModel: {
    rideId: string;
    expectedVersion: number;
    projection: DispatchContinuationProjection | null;
  } | null;
  farePreparing: object | null;
  farePrepareKeyInFlight: string | null;
  farePending: object | null;
  farePrompt: {
    receiptId: string;
    mutationType: string;
    addressLine: string;
    fareLine: string;
    expiresAt: string;
    resolve: (decision: FarePromptDecision) => void;
  } | null;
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

export type FareWork = { fareIntentEpoch: number };

export const initialFareWork = (): FareWork => ({ fareIntentEpoch: 0 });
