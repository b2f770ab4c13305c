export type CancellationState = {
  recoveryState: 'HYDRATING' | 'NONE' | 'SENDING' | 'UNKNOWN';
  cancellationSending: boolean;
  /** An intent exists or is being read; fare changes are refused meanwhile. */
  cancellationBlocking: boolean;
  cancellationIntentUnreadable: boolean;
  cancellationExitOwner: object | null;
};

export const initialCancellationState = (): CancellationState => ({
  recoveryState: 'HYDRATING',
  cancellationSending: false,
  cancellationBlocking: false,
  cancellationIntentUnreadable: false,
  cancellationExitOwner: null,
});

export type CancellationWork = { cancellationScopeEpoch: number };

export const initialCancellationWork = (): CancellationWork => ({ cancellationScopeEpoch: 0 });
