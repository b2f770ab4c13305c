/*
 * Loads the active ride screen on demand and keeps it in `held`, where `heldActiveRideScreen`
 * finds it without waiting. Calls made during a load share the promise in `creating`.
 */
import type { ComponentType } from 'react';
import type { PassengerScreenProps } from '../../navigation/routes';

export type ActiveRideScreenProps = PassengerScreenProps<'ActiveRide'> & { onActiveMapHandoffResolved: () => void };
type ActiveRideScreen = ComponentType<ActiveRideScreenProps>;

let held: ActiveRideScreen | null = null;
let creating: Promise<ActiveRideScreen> | null = null;

export const heldActiveRideScreen = (): ActiveRideScreen | null => held;

/** Loads the app's largest screen, once; after a failure the next call tries again. */
export function resolveActiveRideScreen(): Promise<ActiveRideScreen> {
  if (held) return Promise.resolve(held);
  // Cleared when the import settles: after success `held` answers, after a failure a new import
  // can begin.
  creating ??= import('../screens/active_ride')
    .then((file) => {
      held = file.default as ActiveRideScreen;
      return held;
    })
    .finally(() => {
      creating = null;
    });
  return creating;
}
