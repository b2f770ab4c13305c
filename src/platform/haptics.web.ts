import type { Haptics } from './haptics.types';

/** Chromium complains in its console when a page vibrates before the first touch. */
function vibrate(pattern: number | number[]): void {
  const { navigator } = globalThis;
  if (navigator?.userActivation?.hasBeenActive) navigator.vibrate?.(pattern);
}

const impacts = { light: 15, medium: 30, heavy: 50 };
const notifications = { success: [20, 60, 20], warning: [30, 80, 30], error: [40, 60, 40, 60, 40] };

export const haptics: Haptics = {
  selection: () => vibrate(10),
  impact: (strength) => vibrate(impacts[strength]),
  notification: (kind) => vibrate(notifications[kind]),
};
