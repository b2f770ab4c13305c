import { isBusy, isSettling } from '../page/onboarding_state';
import { retryBuyerProfileSave } from '../page/profile_writes';
import { buyerFormText } from './profile_copy';
import type { ProfileView } from './profile_view';

/** In place of any other save, while the outcome of the last one is unknown. */
export function resaveAction({ page, state, language }: ProfileView) {
  if (!isSettling(state)) return null;
  const isWaiting = state.unresolved?.mode === 'waiting';
  return {
    title: buyerFormText(language, isWaiting ? 'checkingSave' : 'retrySave'),
    disabled: isWaiting || isBusy(state),
    onPress: () => retryBuyerProfileSave(page),
  };
}
