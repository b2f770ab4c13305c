import { useEffect, useEffectEvent } from 'react';
import { steadyAppState } from '../../../platform/system_dialogs';

export function useLeavingForeground(left: () => void): void {
  const onLeft = useEffectEvent(left);
  useEffect(
    () =>
      steadyAppState.subscribe((state) => {
        if (state !== 'active') onLeft();
      }),
    [],
  );
}
