import { Listeners } from './listeners.web';

export type SimulatedNote = { id: number; title: string; text: string; onPress: (() => void) | undefined };

const shownForMs = 6000;
const changes = new Listeners<void>();
let notes: SimulatedNote[] = [];
let lastId = 0;

function remove(id: number): void {
  notes = notes.filter((note) => note.id !== id);
  changes.tell();
}

/** Short notes at the top of the screen: pushes, and what another app of a real phone would have shown. */
export const simulatedNotes = {
  subscribe: changes.add,
  current: (): SimulatedNote[] => notes,
  show(title: string, text = '', onPress?: () => void): void {
    lastId += 1;
    const id = lastId;
    notes = [...notes, { id, title, text, onPress }];
    changes.tell();
    const timer: unknown = setTimeout(() => remove(id), shownForMs);
    (timer as { unref?: () => void }).unref?.();
  },
  press(note: SimulatedNote): void {
    remove(note.id);
    note.onPress?.();
  },
  clear(): void {
    notes = [];
    changes.tell();
  },
};
