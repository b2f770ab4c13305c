import type { AppStateValue } from '../app_state.types';
import { simulatedDialogs } from './dialogs.web';
import { Listeners } from './listeners.web';

/** What the phone shows in place of the app; null while the app is open. */
export type CoveringScreen = 'home' | 'closed' | 'location_settings' | 'app_settings' | null;

const stateChanges = new Listeners<AppStateValue>();
const coverChanges = new Listeners<void>();
let backListeners: { ask: () => boolean }[] = [];
let cover: CoveringScreen = null;
let systemDialogs = 0;
let told: AppStateValue = 'active';

const pageIsHidden = () => globalThis.document?.visibilityState === 'hidden';
const state = (): AppStateValue => (cover !== null || systemDialogs > 0 || pageIsHidden() ? 'background' : 'active');

function tellState(): void {
  if (state() === told) return;
  told = state();
  stateChanges.tell(told);
}

function show(screen: CoveringScreen): void {
  cover = screen;
  coverChanges.tell();
  tellState();
}

function leaveSettings(): void {
  if (cover !== 'home' && cover !== 'closed') show(null);
}

function answerBack(): void {
  if (cover !== null) {
    leaveSettings();
    return;
  }
  if (simulatedDialogs.current()) {
    simulatedDialogs.cancel();
    return;
  }
  for (const listener of [...backListeners].reverse()) if (listener.ask()) return;
  show('home');
}

/** The app as Android sees it: in front or behind another screen, with its back button. */
export const simulatedApp = {
  state,
  subscribe: stateChanges.add,
  cover: () => cover,
  subscribeCover: coverChanges.add,

  /** What the back button does on another screen. */
  leaveSettings,

  /** Puts another screen in front of the app. */
  background(screen: Exclude<CoveringScreen, null> = 'home'): void {
    show(screen);
  },
  foreground(): void {
    // An app that closed itself starts anew.
    if (cover === 'closed' && globalThis.location?.reload) globalThis.location.reload();
    else show(null);
  },

  /** A dialog of the system pauses the app for as long as it shows. */
  async behindDialog<T>(dialog: () => Promise<T>): Promise<T> {
    systemDialogs += 1;
    tellState();
    try {
      return await dialog();
    } finally {
      systemDialogs = Math.max(0, systemDialogs - 1);
      tellState();
    }
  },

  onBack(ask: () => boolean): () => void {
    const entry = { ask };
    backListeners = [...backListeners, entry];
    return () => {
      backListeners = backListeners.filter((listener) => listener !== entry);
    };
  },
  /** In the browser the press goes the way of the Escape key, because an open modal window takes it first. */
  back(): void {
    if (globalThis.document?.body) {
      const target = document.activeElement ?? document.body;
      target.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape', bubbles: true }));
    } else answerBack();
  },
  reset(): void {
    backListeners = [];
    systemDialogs = 0;
    show(null);
  },
};

/** A page below the app's own catches the browser's back button, which would leave the app otherwise. */
function catchBrowserBack(): void {
  if (history.state?.phone !== 'app') {
    history.replaceState({ phone: 'below' }, '');
    history.pushState({ phone: 'app' }, '');
  }
  addEventListener('popstate', () => {
    if (history.state?.phone !== 'below') return;
    history.pushState({ phone: 'app' }, '');
    simulatedApp.back();
  });
}

if (globalThis.document?.body) {
  document.addEventListener('visibilitychange', tellState);
  addEventListener('keyup', (event) => {
    if (event.key === 'Escape') answerBack();
  });
  catchBrowserBack();
}
