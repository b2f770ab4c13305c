import { useSyncExternalStore } from 'react';
import { steadyAppState } from '../../../platform/system_dialogs';
import { useSplashCover } from '../../../toolkit/screen/splash_cover';
import { Notice } from '../controls/notice';
import type { Translate } from '../copy/language_from_t';

/** In front, an inactive page is one whose person is still being asked for. */
export function InactiveNotice({ t }: { t: Translate }) {
  const state = useSyncExternalStore(steadyAppState.subscribe, steadyAppState.current);
  return (
    !useSplashCover(state === 'active') && (
      <Notice text={t(state === 'active' ? 'kelvo.loading' : 'kelvo.sessionPaused')} />
    )
  );
}
