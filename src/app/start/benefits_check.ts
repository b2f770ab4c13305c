import { createStore } from 'zustand/vanilla';
import {
  getPassengerVerificationLockedCapabilityKeys,
  type PassengerCapabilityKey,
} from '../../core_api/capability_policy';
import { isKelvoBuyer } from '../../core_api/edition_profile';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import {
  getDeepestPassengerRoute,
  isPassengerMandatoryPostRideFlow,
  type PassengerNavigationState,
  showsPassengerRide,
} from '../../navigation/navigation_state';
import { clock } from '../../platform/clock';

type Benefits = { visible: boolean; lockedKeys: PassengerCapabilityKey[] };
const hidden: Benefits = { visible: false, lockedKeys: [] };

/** By then the passenger is typing or about to press something. */
const OPENS_WITHIN_MS = 3000;

/** Finds out once after the start what waits for the passenger's verification, and keeps the popup that tells it. */
export class BenefitsCheck {
  readonly popup = createStore<Benefits>(() => hidden);
  private readonly asked = new Set<string>();
  private isRideShown = false;
  private awaitsEndOfRide = false;
  private opened = false;
  /** A read counts only while this is as it was when the read began. */
  private sequence = 0;

  /** Over a ride it waits until the passenger has left that. */
  openVerificationBenefitsOnce(reason = 'launch'): void {
    this.awaitsEndOfRide = this.isRideShown;
    if (this.isRideShown || this.asked.has(reason)) return;
    this.asked.add(reason);
    void this.refreshVerificationBenefits({ mayOpen: true });
  }

  /** An open popup follows what the server says now. */
  handleForeground(): void {
    if (this.opened) void this.refreshVerificationBenefits({ mayOpen: false });
  }

  /** Tells whether a ride is to be rated or settled. The popup opens neither over that nor over a running ride. */
  notePostRideFlow(state: PassengerNavigationState | null | undefined): boolean {
    this.isRideShown = showsPassengerRide(getDeepestPassengerRoute(state));
    if (this.isRideShown) this.dismissVerificationBenefits();
    // A tapped message opens above the ride, which comes back at once.
    else if (this.awaitsEndOfRide && state?.routes.some(showsPassengerRide) === false)
      this.openVerificationBenefitsOnce();
    return isPassengerMandatoryPostRideFlow(state);
  }

  dismissVerificationBenefits(): void {
    this.sequence += 1;
    this.hideVerificationBenefits();
  }

  /** The next sign-in may be asked again. */
  forget(): void {
    this.asked.clear();
    this.awaitsEndOfRide = false;
    this.dismissVerificationBenefits();
  }

  private hideVerificationBenefits(): void {
    this.opened = false;
    if (this.popup.getState() !== hidden) this.popup.setState(hidden, true);
  }

  private async refreshVerificationBenefits({ mayOpen }: { mayOpen: boolean }): Promise<void> {
    if (isKelvoBuyer()) {
      this.hideVerificationBenefits();
      return;
    }
    this.sequence += 1;
    const asked = this.sequence;
    const askedAt = clock.monotonic();
    try {
      const summary = await ridesAPI.getPassengerProfileSummary();
      if (asked !== this.sequence) return;
      const lockedKeys = getPassengerVerificationLockedCapabilityKeys(summary);
      if (lockedKeys.length === 0 || this.isRideShown) this.hideVerificationBenefits();
      else if (this.opened || (mayOpen && clock.monotonic() - askedAt <= OPENS_WITHIN_MS)) {
        this.opened = true;
        this.popup.setState({ visible: true, lockedKeys });
      }
    } catch {
      if (mayOpen && asked === this.sequence) this.hideVerificationBenefits();
    }
  }
}
