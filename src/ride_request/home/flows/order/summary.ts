/*
 * Fetches the passenger's profile summary into the home state and keeps asking while none is
 * there. A load takes its scope and passenger from the state, then checks both again when the
 * answer is in, because the awaits leave time for either to change. The counter in
 * work.summaryLoadEpoch tells the newest load from older ones, and work.summaryLoading keeps the
 * repeating reaction from starting a second read.
 */
import { getSignInGeneration, initializeAuth } from '../../../../core_api/core_client';
import { ridesAPI } from '../../../../core_api/endpoints/rides_api';
import { readAgain } from '../../../../toolkit/once_online';
import { canCommitPassengerSummaryRefresh } from '../../../passenger_summary_scope';
import type { Home } from '../../home';
import { whenever } from '../../home';
import type { HomeState } from '../../home_state';
import { summaryReady, summaryScopeKey } from '../../selectors';

/** A summary that is held stays on view meanwhile, and also when this read fails. */
export async function loadPassengerSummary(home: Home): Promise<void> {
  // The state is read after this wait, so passenger and sign-in are those that hold once it has
  // settled.
  await initializeAuth().catch(() => null);
  const { work } = home;
  const s = home.get();
  const scopeKey = summaryScopeKey(s);
  // Raised before the early returns: a load that ends there still makes earlier ones stale.
  const requestEpoch = ++work.summaryLoadEpoch;
  if (!work.isRunning) return;
  if (!scopeKey) return home.set({ summaryState: { scopeKey, status: 'FAILED', summary: null } });
  if (s.summaryState.scopeKey !== scopeKey || !s.summaryState.summary) {
    home.set({ summaryState: { scopeKey, status: 'LOADING', summary: null } });
  }
  work.summaryLoading = true;
  const summary = await ridesAPI.getPassengerProfileSummary().catch(() => null);
  // If load 3 ends while load 4 is reading, the flag stays true, for it now speaks of load 4.
  if (requestEpoch === work.summaryLoadEpoch) work.summaryLoading = false;
  const held = home.get().summaryState;
  // Without an answer the expected passenger id is compared with itself, so a failed read can
  // still be recorded as FAILED.
  const isCurrent = canCommitPassengerSummaryRefresh({
    requestEpoch,
    currentEpoch: work.summaryLoadEpoch,
    expectedPassengerId: s.passengerId,
    responsePassengerId: summary ? summary.passenger_id : s.passengerId,
    expectedSignIn: s.signIn,
    currentSignIn: getSignInGeneration(),
    expectedScopeKey: scopeKey,
    currentScopeKey: held.scopeKey,
  });
  if (!isCurrent || (!summary && held.summary)) return;
  home.set({ summaryState: { scopeKey, status: summary ? 'READY' : 'FAILED', summary } });
}

/** For what no ride can be requested without. A read that is still under way isn't overtaken: the network may just be slow. */
export const readUntilThere = (
  isThere: (s: HomeState) => boolean,
  isReading: (home: Home) => boolean,
  read: (home: Home) => Promise<void>,
) =>
  whenever(
    (s) => [s.signIn, s.screenVisible, isThere(s)],
    (home) => {
      if (!home.get().screenVisible || isThere(home.get())) return;
      return readAgain(async () => {
        if (!isReading(home)) await read(home);
        return isThere(home.get());
      });
    },
  );

export const summaryReactions = [
  whenever((s) => [summaryScopeKey(s), s.returnCount], loadPassengerSummary),
  readUntilThere(summaryReady, (home) => home.work.summaryLoading, loadPassengerSummary),
];
