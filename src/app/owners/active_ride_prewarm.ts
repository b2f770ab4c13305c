import { useEffect } from 'react';
import { phoneSystem } from '../../platform/system';
import { heldActiveRideScreen, resolveActiveRideScreen } from '../start/active_ride_screen';

/** Loads the ride's screen while the phone has nothing else to do, so that a ride opens at once. */
export function PassengerActiveRidePrewarmOwner({ enabled }: { enabled: boolean }) {
  useEffect(() => {
    if (!enabled || heldActiveRideScreen()) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const cancelWait = phoneSystem.afterInteractions(() => {
      timer = setTimeout(() => {
        resolveActiveRideScreen().catch(() => undefined);
      }, 0);
    });
    return () => {
      cancelWait();
      clearTimeout(timer);
    };
  }, [enabled]);
  return null;
}
