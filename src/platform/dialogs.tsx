import { Alert } from 'react-native';

import { appState } from './app_state';
import { clock } from './clock';
import type { ShowAlert } from './dialogs.types';
import { noteDialogEnd, UNSEEN_MS } from './double_tap';

const queue: Parameters<ShowAlert>[] = [];
/** One showing of the first dialog; what an earlier showing reports comes too late. */
let showing: object = {};

function showFirst(): void {
  const own = {};
  showing = own;
  if (queue[0] === undefined) return;
  const [title, message, buttons = [{ text: 'OK' }], options] = queue[0];
  const shownMs = clock.monotonic();
  const closeWith = (answer: (() => void) | undefined) => () => {
    if (showing !== own) return;
    const nowMs = clock.monotonic();
    noteDialogEnd();
    // The second tap of a double tap on what opened it: nobody has read it yet, and the system has closed it.
    if (nowMs - shownMs < UNSEEN_MS) return showFirst();
    queue.shift();
    showFirst();
    answer?.();
  };
  Alert.alert(
    title,
    message,
    buttons.map((button) => ({ ...button, onPress: closeWith(button.onPress) })),
    { cancelable: true, ...options, onDismiss: closeWith(options?.onDismiss) },
  );
}

// The system forgets a dialog with the window that it stood in.
appState.subscribe((state) => state === 'active' && showFirst());

/** Android closes an open dialog for the next one, and with it the way on that only its button may offer. */
export const showAlert: ShowAlert = (...dialog) => {
  // The second tap of a double tap asks the same again.
  if (queue.some(([title, message]) => title === dialog[0] && message === dialog[1])) return;
  queue.push(dialog);
  if (queue.length === 1) showFirst();
};

/** The system draws the dialogs itself. */
export const DialogHost = () => null;
