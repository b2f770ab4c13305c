import { useEffect, useRef, useState } from 'react';
import { clamp } from '../toolkit/numbers';

const LEAST_STEP_M = 0.01;
const LONGEST_SETTLE_MS = 60_000;

export function classifyActiveNavigationRouteTrimUpdate(update: {
  currentIdentityKey: string;
  currentProgressMeters: number;
  nextIdentityKey: string;
  nextProgressMeters: number;
}): 'reset' | 'settle_after_motion' | 'retain' {
  if (update.currentIdentityKey !== update.nextIdentityKey) return 'reset';
  return update.nextProgressMeters > update.currentProgressMeters + LEAST_STEP_M ? 'settle_after_motion' : 'retain';
}

/**
 * Where to cut a line that is drawn apart from its car: only as far as the car has finished gliding, and never back.
 * The ride's own line needs none of this, as it travels in one shape with the car.
 */
export function useCompletedActiveNavigationRouteTrimProgress(motion: {
  identityKey: string;
  targetProgressMeters: number;
  motionDurationMs: number;
}): number {
  const identity = motion.identityKey || 'missing-route-identity';
  const target = Math.max(0, motion.targetProgressMeters || 0);
  const durationMs = clamp(motion.motionDurationMs || 0, 0, LONGEST_SETTLE_MS);
  const [presented, setPresented] = useState({ identity, meters: target });
  const settles = useRef(new Map<number, ReturnType<typeof setTimeout>>());
  const update = classifyActiveNavigationRouteTrimUpdate({
    currentIdentityKey: presented.identity,
    currentProgressMeters: presented.meters,
    nextIdentityKey: identity,
    nextProgressMeters: target,
  });
  if (update === 'reset') setPresented({ identity, meters: target });

  // biome-ignore lint/correctness/useExhaustiveDependencies: the settles belong to one identity and end with it.
  useEffect(() => {
    const pending = settles.current;
    return () => {
      for (const timer of pending.values()) clearTimeout(timer);
      pending.clear();
    };
  }, [identity]);

  useEffect(() => {
    const pending = settles.current;
    const isOnItsWay = [...pending.keys()].some((meters) => meters >= target - LEAST_STEP_M);
    if (update !== 'settle_after_motion' || isOnItsWay) return;
    const settle = () => {
      pending.delete(target);
      setPresented((cut) => (cut.identity === identity && target > cut.meters ? { identity, meters: target } : cut));
    };
    pending.set(target, setTimeout(settle, durationMs));
  }, [update, identity, target, durationMs]);

  return update === 'reset' ? target : presented.meters;
}
