/*
 * Ties a passenger summary to the person and sign-in it was read for, and says what may be
 * concluded from it. A reply is taken only if its epoch, passenger, sign-in and scope key all
 * still match the current ones. The caller holds those values; the functions here only compare
 * them.
 */
import { trimmed } from '../toolkit/lenient_values';

export type PassengerCapability = 'ELIGIBLE' | 'INELIGIBLE' | 'UNKNOWN';

/** Names for whom and under which sign-in a passenger summary was read. */
export function buildPassengerSummaryScopeKey(scope: { passengerId: unknown; signIn: number }): string | null {
  const passengerId = trimmed(scope.passengerId);
  const { signIn } = scope;
  // No key is made for a blank id or for a negative or fractional sign-in, and a null key can't
  // pass the commit check.
  if (!passengerId || !Number.isInteger(signIn) || signIn < 0) return null;
  return JSON.stringify(['passenger_summary_scope_v1', passengerId, signIn]);
}

export function canCommitPassengerSummaryRefresh(refresh: {
  requestEpoch: number;
  currentEpoch: number;
  expectedPassengerId: unknown;
  responsePassengerId: unknown;
  expectedSignIn: number;
  currentSignIn: number;
  expectedScopeKey: string | null;
  currentScopeKey: string | null;
}): boolean {
  // Two blank ids would equal each other, so a blank one is ruled out before the comparison.
  const passengerId = trimmed(refresh.expectedPassengerId);
  return (
    refresh.requestEpoch === refresh.currentEpoch &&
    passengerId !== '' &&
    passengerId === trimmed(refresh.responsePassengerId) &&
    Number.isInteger(refresh.expectedSignIn) &&
    refresh.expectedSignIn === refresh.currentSignIn &&
    !!refresh.expectedScopeKey &&
    refresh.expectedScopeKey === refresh.currentScopeKey
  );
}

/** "UNKNOWN" until there is a summary of this very passenger: nobody is refused on another's. */
export function resolvePassengerCapability(capability: {
  summaryReady: boolean;
  expectedPassengerId: unknown;
  summaryPassengerId: unknown;
  allowed: boolean;
}): PassengerCapability {
  const passengerId = trimmed(capability.expectedPassengerId);
  const isOwn = passengerId !== '' && passengerId === trimmed(capability.summaryPassengerId);
  if (!capability.summaryReady || !isOwn) return 'UNKNOWN';
  return capability.allowed ? 'ELIGIBLE' : 'INELIGIBLE';
}
