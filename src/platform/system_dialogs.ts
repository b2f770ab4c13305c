import { appState } from './app_state';
import type { AppStateEvents, AppStateValue } from './app_state.types';
import { clock } from './clock';
import { noteDialogEnd } from './double_tap';

/** Android reports the return from a dialog some time after its answer. */
const AFTER_DIALOG_MS = 2000;
const QUICKEST_PRESS_MS = 100;

const listeners = new Set<{ hear(state: AppStateValue): void; isEarly: boolean }>();
let openDialogs = 0;
let heldUntil = Number.NEGATIVE_INFINITY;
let heldState: AppStateValue = 'active';
let told: AppStateValue = 'active';
let catchingUp: ReturnType<typeof setTimeout> | undefined;
let endListening = () => {};

const isHeld = () => openDialogs > 0 || clock.monotonic() < heldUntil;
const current = () => (isHeld() ? heldState : appState.current());

function tell(isEarly: boolean, state: AppStateValue): void {
  for (const listener of [...listeners])
    if (listener.isEarly === isEarly && listeners.has(listener)) listener.hear(state);
}

function catchUp(): void {
  if (catchingUp !== undefined) clearTimeout(catchingUp);
  catchingUp = undefined;
  if (listeners.size === 0 || openDialogs > 0 || appState.current() === told) return;
  if (isHeld()) {
    catchingUp = setTimeout(catchUp, heldUntil - clock.monotonic());
    return;
  }
  told = appState.current();
  tell(false, told);
}

function listen(hear: (state: AppStateValue) => void, isEarly: boolean): () => void {
  if (listeners.size === 0) {
    told = current();
    endListening = appState.subscribe((state) => {
      if (state !== 'active') tell(true, state);
      catchUp();
    });
  }
  const listener = { hear, isEarly };
  listeners.add(listener);
  if (isHeld()) catchUp();
  return () => {
    if (!listeners.delete(listener) || listeners.size > 0) return;
    endListening();
    catchUp();
  };
}

/** Wraps a permission question, the picture library, the camera or the share sheet: Android calls each "background". */
export async function duringSystemDialog<T>(dialog: () => Promise<T>): Promise<T> {
  heldState = current();
  openDialogs += 1;
  let shownMs = Number.POSITIVE_INFINITY;
  const stopListening = appState.subscribe((state) => {
    if (state !== 'active') shownMs = Math.min(shownMs, clock.monotonic());
  });
  try {
    return await dialog();
  } finally {
    stopListening();
    // What was never shown, or ended at once, no finger has pressed.
    if (clock.monotonic() - shownMs > QUICKEST_PRESS_MS) noteDialogEnd();
    openDialogs -= 1;
    heldUntil = clock.monotonic() + AFTER_DIALOG_MS;
    catchUp();
  }
}

/** The app's state without its own system dialogs. */
export const steadyAppState: AppStateEvents & {
  /** Hears every loss of the foreground, ahead of the others: behind a dialog too the system may end the app. */
  beforeLeaving(listener: () => void): () => void;
} = {
  current,
  subscribe: (listener) => listen(listener, false),
  beforeLeaving: (listener) => listen(listener, true),
};
