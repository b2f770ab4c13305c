import { files } from '../../platform/files';
import { removeText, replaceText } from '../../toolkit/replaced_text';
import { createTurns } from '../../toolkit/turns';

/** "v1" names the place, not the form of what lies there. */
export const passengerRequestRideDraftPath = (passengerId: string): string =>
  `${files.documentDirectory}passenger.requestRideDraft.v1.${encodeURIComponent(passengerId)}.json`;

const takeTurn = createTurns();

/** What a full phone had no room for, by its place. */
const unwritten = new Map<string, string>();

async function writeDraft(path: string, text: string): Promise<void> {
  unwritten.set(path, text);
  await replaceText(path, text);
  unwritten.delete(path);
}

/** In the order of the calls, so that a slow write never brings back a draft that was deleted after it. */
async function withDraft<T>(passengerId: string, work: (path: string) => Promise<T>): Promise<T | null> {
  const id = passengerId.trim();
  if (!id) return null;
  const path = passengerRequestRideDraftPath(id);
  return takeTurn(path, () => work(path)).catch(() => null);
}

/** The draft's text, or null when there is none or it can't be read. */
export const readPassengerRequestRideDraft = (passengerId: string): Promise<string | null> =>
  withDraft(passengerId, (path) => files.readText(path));

/** A function is asked when the write's turn comes; null leaves the file as it is, and so does a failure. */
export async function writePassengerRequestRideDraft(
  passengerId: string,
  snapshot: object | null | (() => object | null),
): Promise<void> {
  await withDraft(passengerId, async (path) => {
    const draft = typeof snapshot === 'function' ? snapshot() : snapshot;
    if (draft) await writeDraft(path, JSON.stringify(draft));
  });
}

/** Writes only a draft that couldn't be written, as it was: it gets no younger. */
export async function retryPassengerRequestRideDraft(passengerId: string): Promise<void> {
  await withDraft(passengerId, async (path) => {
    const text = unwritten.get(path);
    if (text !== undefined) await writeDraft(path, text);
  });
}

/** Never fails. */
export async function clearPassengerRequestRideDraft(passengerId: string): Promise<void> {
  await withDraft(passengerId, async (path) => {
    unwritten.delete(path);
    await removeText(path);
  });
}
