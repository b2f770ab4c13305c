/*
 * Follows one order's tracking and returns the newest state beside a monotonic time, from which a
 * caller can work out how old the data is.
 */
import { useEffect, useState } from 'react';
import { clock } from '../../../platform/clock';
import { type TrackingAPI, type TrackingState, watchOrderTracking } from './order_tracking';

export type TrackedOrder = {
  order: { id: string; current_revision: number };
  api: TrackingAPI;
  scope: string;
  enabled: boolean;
};

/** The newest read with the monotonic time, by which what it says grows old. */
export function useTracking({ api, scope, enabled, order: { id, current_revision } }: TrackedOrder) {
  const [held, hold] = useState<{ scope: string; state: TrackingState } | null>(null);
  const [nowMs, setNowMs] = useState(() => clock.monotonic());
  useEffect(() => {
    if (!enabled) return;
    return watchOrderTracking(api, scope, id, current_revision, (state) => {
      hold({ scope, state });
      // Moves the clock along with the read, which would otherwise seem up to a second newer than
      // now.
      setNowMs(clock.monotonic());
    });
  }, [api, scope, id, current_revision, enabled]);

  // Hides a state held for another scope at once, before the effect resubscribes.
  const state = enabled && held?.scope === scope ? held.state : null;
  // The clock ticks only while there is a value to age.
  const ages = state?.value !== undefined;
  useEffect(() => {
    if (!ages) return;
    const ticks = setInterval(() => setNowMs(clock.monotonic()), 1000);
    return () => clearInterval(ticks);
  }, [ages]);
  return { state, nowMs };
}
