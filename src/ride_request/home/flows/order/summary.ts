import { getSignInGeneration, initializeAuth } from '../../../../core_api/core_client';
import { ridesAPI } from '../../../../core_api/endpoints/rides_api';
import { readAgain } from '../../../../toolkit/once_online';
import { canCommitPassengerSummaryRefresh } from '../../../passenger_summary_scope';
import type { Home } from '../../home';
import { whenever } from '../../home';
import { summaryReady, summaryScopeKey } from '../../selectors';

/** A summary that is held stays on view meanwhile, and also when this read fails. */
export async function loadPassengerSummary(home: Home): Promise<void> {
  await initializeAuth().catch(() => null);
  const { work } = home;
  const s = home.get();
  const scopeKey = summaryScopeKey(s);
  const requestEpoch = ++work.summaryLoadEpoch;
  if (!work.isRunning) return;
  if (!scopeKey) return home.set({ summaryState: { scopeKey, status: 'FAILED', summary: null } });
  if (s.summaryState.scopeKey !== scopeKey || !s.summaryState.summary) {
    home.set({ summaryState: { scopeKey, status: 'LOADING', summary: null } });
  }
  work.summaryLoading = true;
  const summary = await ridesAPI.getPassengerProfileSummary().catch(() => null);
  if (requestEpoch === work.summaryLoadEpoch) work.summaryLoading = false;
  const held = home.get().summaryState;
  const isCurrent = canCommitPassengerSummaryRefresh({
    requestEpoch,
    currentEpoch: work.summaryLoadEpoch,
    expectedPassengerId: s.passengerId,
    responsePassengerId: summary ? summary.passenger_id : s.passengerId,
    expectedAuthGeneration: s.signIn,
    currentAuthGeneration: getSignInGeneration(),
    expectedScopeKey: scopeKey,
    currentScopeKey: held.scopeKey,
  });
  if (!isCurrent || (!summary && held.summary)) return;
  home.set({ summaryState: { scopeKey, status: summary ? 'READY' : 'FAILED', summary } });
}

/** No ride can be requested without it. A read that is still under way isn't overtaken: the network may just be slow. */
function retryUntilReady(home: Home) {
  if (!home.get().screenVisible || summaryReady(home.get())) return;
  return readAgain(async () => {
    if (!home.work.summaryLoading) await loadPassengerSummary(home);
    return summaryReady(home.get());
  });
}

export const summaryReactions = [
  whenever((s) => [summaryScopeKey(s), s.returnCount], loadPassengerSummary),
  whenever((s) => [summaryScopeKey(s), s.screenVisible, summaryReady(s)], retryUntilReady),
];
