import { createStore } from 'zustand/vanilla';
import { setAuthExpiredHandler, subscribeSignInGeneration } from '../../core_api/core_client';
import { isKelvoBuyer } from '../../core_api/edition_profile';
import {
  getDeepestPassengerRoute,
  isPassengerSignInRoute,
  type PassengerNavigationState,
} from '../../navigation/navigation_state';
import { passengerNavigationRef, resetPassengerStack } from '../../navigation/passenger_navigation';
import { clearPassengerNavigationState, persistPassengerNavigationState } from '../../navigation/saved_navigation';
import { appState } from '../../platform/app_state';
import { BenefitsCheck } from './benefits_check';
import { bootstrap } from './bootstrap';
import type { StartFacts } from './first_screen';
import { startPushTokenRelease } from './push_token_release';

/** `begun`: the session is settled, and the first screen is still sought. */
type Start = { begun: boolean; finished: boolean; initialState: PassengerNavigationState | null };

/** Loaded while the server is asked for the session. Without maps on the phone the app asks for them online. */
async function startMaps(): Promise<() => void> {
  try {
    const { startMapPacks } = await import('../../map_packs/start_map_packs');
    console.log('[offline-routing] registering native engine');
    return startMapPacks();
  } catch {
    return () => {};
  }
}

/** It settles by itself where the person belongs. Opened anew it would renew the refused session, and so for ever. */
const isLoginAlone = (): boolean => {
  const routes = passengerNavigationRef.getRootState()?.routes;
  return routes?.length === 1 && routes[0]?.name === 'Login';
};

/** What the root owns: the start, the kept stack, and what happens when the session is over. */
export class Shell {
  readonly start = createStore<Start>(() => ({ begun: false, finished: false, initialState: null }));
  readonly benefits = new BenefitsCheck();
  /** After a failed start "Login" stands in for the kept stack, and must not replace it on file. */
  private keepsEarlierStack = false;

  /** `loadScreens`: loads the screens of these routes, so that each is drawn in one go. Never fails. */
  constructor(private readonly loadScreens: (routes: string[]) => Promise<void>) {}

  /** Returns the function that ends it. */
  run(): () => void {
    let live = true;
    const maps = startMaps();
    const begin = async (session: StartFacts['session']) => {
      await maps;
      if (!live) return;
      this.start.setState({ begun: true });
      if (session === 'signed_in') await this.loadScreens(['RequestRide']);
    };
    const chooseScreen = async () => {
      const first = await bootstrap((session) => void begin(session));
      await this.loadScreens(first.state?.routes.map(({ name }) => name) ?? ['Login']);
      return first;
    };
    void Promise.all([chooseScreen(), maps]).then(([{ state, session }]) => {
      if (!live) return;
      this.keepsEarlierStack = session === 'failed';
      const isPostRide = this.benefits.notePostRideFlow(state);
      this.start.setState({ begun: true, finished: true, initialState: state });
      if (session === 'signed_in' && !isPostRide) this.benefits.openVerificationBenefitsOnce('launch');
    });
    setAuthExpiredHandler(() => this.handleSessionEnd());
    const endSignIns = subscribeSignInGeneration(() => this.forgetEarlierStack());
    const endRelease = isKelvoBuyer() ? () => {} : startPushTokenRelease();
    const endAppState = appState.subscribe((state) => {
      if (state === 'active') this.benefits.handleForeground();
      else this.keepShownStack();
    });
    return () => {
      live = false;
      setAuthExpiredHandler(null);
      endSignIns();
      endAppState();
      endRelease();
      void maps.then((end) => {
        console.log('[offline-routing] unregistering engine');
        end();
      });
    };
  }

  handleNavigation(state: PassengerNavigationState | undefined): void {
    this.keepStack(state);
    this.benefits.notePostRideFlow(state);
  }

  handleNavigationReady(): void {
    this.handleNavigation(passengerNavigationRef.getRootState() as PassengerNavigationState);
  }

  private keepShownStack(): void {
    if (!passengerNavigationRef.isReady()) return;
    this.keepStack(passengerNavigationRef.getRootState() as PassengerNavigationState);
  }

  private keepStack(state: PassengerNavigationState | undefined): void {
    if (this.keepsEarlierStack && isPassengerSignInRoute(getDeepestPassengerRoute(state))) return;
    this.keepsEarlierStack = false;
    void persistPassengerNavigationState(state);
  }

  /** Whoever signs in now may be another person, and may close the app before another screen opens. */
  private forgetEarlierStack(): void {
    if (!this.keepsEarlierStack) return;
    this.keepsEarlierStack = false;
    void clearPassengerNavigationState();
  }

  private handleSessionEnd(): void {
    this.keepsEarlierStack = false;
    this.benefits.forget();
    void clearPassengerNavigationState();
    if (passengerNavigationRef.isReady() && !isLoginAlone()) resetPassengerStack({ name: 'Login' });
  }
}
