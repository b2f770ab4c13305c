import { clock } from '../platform/clock';
import type { ActiveRide } from './active_ride';
import type { ActiveRideToast } from './ride_state';
import { formatText } from './texts';

const TOAST_MS = 15_000;
export const TOAST_FADE_MS = 140;

/** There is one slot: a new toast takes the place of any other. */
export function showToast(ride: ActiveRide, toast: ActiveRideToast): void {
  if (!ride.work.screenMounted) return;
  ride.set({ toast, toastLeaving: false });
  ride.timers.start('toast', TOAST_MS, () => hideToast(ride));
}

export function hideToast(ride: ActiveRide): void {
  if (!ride.get().toast || !ride.work.screenMounted) return;
  ride.set({ toastLeaving: true });
  ride.timers.start('toast', TOAST_FADE_MS, () => ride.set({ toast: null, toastLeaving: false }));
}

/** Takes a toast away that what is known now would contradict. */
export function retractToast(ride: ActiveRide, idStart: string): void {
  if (ride.get().toast?.id.startsWith(idStart)) hideToast(ride);
}

export function showVerificationRequiredToast(ride: ActiveRide): void {
  const s = ride.get();
  showToast(ride, {
    id: `route-edit-auth-${clock.now()}`,
    kind: 'auth',
    title: formatText(s, 'activeRide.verificationRequired'),
    body: formatText(s, 'activeRide.verifyAccountFeature'),
  });
}
