import { useEffect } from 'react';
import { initializeAuth, whileSamePerson } from '../../core_api/core_client';
import { isKelvoBuyer } from '../../core_api/edition_profile';
import { usersAPI } from '../../core_api/endpoints/users_api';
import {
  findRunningRide,
  passengerIdOf,
  readPassengerId,
  resolvePassengerActiveRideRoute,
  rideIdOf,
} from '../../navigation/active_ride_lookup';
import {
  isPassengerActiveRideAlreadyFocused,
  isPassengerActiveRideScreenLocallyOwned,
} from '../../navigation/navigation_state';
import {
  passengerNavigationRef,
  resetPassengerStack,
  shownPassengerRoute,
} from '../../navigation/passenger_navigation';
import { appState } from '../../platform/app_state';

const FIRST_CHECKS_MS = [0, 1200, 3500];
const POLL_MS = 15_000;

/** Brings the passenger's running ride to the front while they look at anything else. */
export class ActiveRidePriorityGuard {
  private checking = false;
  /** Who the passenger is, and the sign-in in which that was read. */
  private passenger = { id: '', isSamePerson: () => false };

  run(): () => void {
    const check = () => void this.check();
    const timers = FIRST_CHECKS_MS.map((delay) => setTimeout(check, delay));
    const poll = setInterval(check, POLL_MS);
    const endAppState = appState.subscribe((state) => state === 'active' && check());
    return () => {
      for (const timer of timers) clearTimeout(timer);
      clearInterval(poll);
      endAppState();
    };
  }

  /** Never fails; the next one tries again. */
  async check(): Promise<void> {
    if (this.checking || !passengerNavigationRef.isReady()) return;
    if (isPassengerActiveRideScreenLocallyOwned(shownPassengerRoute())) return;
    this.checking = true;
    try {
      await this.bringRideToFront();
    } catch {
    } finally {
      this.checking = false;
    }
  }

  private async bringRideToFront(): Promise<void> {
    if (!(await initializeAuth())) return;
    const isSamePerson = whileSamePerson();
    const isCurrent = () => isSamePerson() && (!isKelvoBuyer() || appState.current() === 'active');

    const passengerId = await this.readPassengerId(isSamePerson);
    if (!passengerId || !isCurrent()) return;
    const ride = await findRunningRide(passengerId);
    if (!ride || !isCurrent()) return;
    const isShown = () => isPassengerActiveRideAlreadyFocused(shownPassengerRoute(), rideIdOf(ride));
    if (isShown()) return;

    const route = await resolvePassengerActiveRideRoute(ride, passengerId);
    // Another owner may have opened the ride meanwhile; a second reset would tear down its chat or call.
    if (route && isCurrent() && !isShown()) resetPassengerStack(route);
  }

  private async readPassengerId(isSamePerson: () => boolean): Promise<string> {
    if (isKelvoBuyer()) return passengerIdOf(await usersAPI.getMe());
    if (!this.passenger.id || !this.passenger.isSamePerson()) {
      this.passenger = { id: await readPassengerId(), isSamePerson };
    }
    return this.passenger.id;
  }
}

export function PassengerActiveRidePriorityGuard({ enabled }: { enabled: boolean }) {
  useEffect(() => (enabled ? new ActiveRidePriorityGuard().run() : undefined), [enabled]);
  return null;
}
