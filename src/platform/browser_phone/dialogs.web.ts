import type { AlertButton, AlertOptions } from '../dialogs.types';
import { Listeners } from './listeners.web';

export type SimulatedDialog = {
  title: string;
  message: string;
  buttons: AlertButton[];
  cancelable: boolean;
  onDismiss: (() => void) | undefined;
};

const changes = new Listeners<void>();
let queue: SimulatedDialog[] = [];

function closeWith(dialog: SimulatedDialog, answer: (() => void) | undefined): void {
  if (queue[0] !== dialog) return;
  queue = queue.slice(1);
  changes.tell();
  answer?.();
}

/** The system's alert dialogs, one at a time in the order in which the app asked for them. */
export const simulatedDialogs = {
  subscribe: changes.add,
  current: (): SimulatedDialog | null => queue[0] ?? null,

  show(title: string, message = '', buttons: AlertButton[] = [], options: AlertOptions = {}): void {
    if (queue.some((asked) => asked.title === title && asked.message === message)) return;
    // Android has room for three buttons and drops the rest.
    const shown = buttons.length > 0 ? buttons.slice(0, 3) : [{ text: 'OK' }];
    const { cancelable = true, onDismiss } = options;
    queue = [...queue, { title, message, buttons: shown, cancelable, onDismiss }];
    changes.tell();
  },
  /** Presses a button of the dialog on the screen, given by its text too. */
  press(choice: string | AlertButton): void {
    const dialog = queue[0];
    const button = dialog?.buttons.find((candidate) => candidate === choice || candidate.text === choice);
    if (!dialog || !button) throw new Error('No dialog on the screen has this button');
    closeWith(dialog, button.onPress);
  },
  /** The back button, or a touch beside the dialog. */
  cancel(): void {
    const dialog = queue[0];
    if (dialog?.cancelable) closeWith(dialog, dialog.onDismiss);
  },
  clear(): void {
    queue = [];
    changes.tell();
  },
};
