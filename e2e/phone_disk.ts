import type { Page } from '@playwright/test';

/** Reads what the app has written by now: a reload would overtake a write. */
const readDisk = (page: Page, path: string) =>
  page.evaluate(async (path) => {
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => request.addEventListener('success', () => resolve(request.result)));
    const disk = await answer(indexedDB.open('simulated_phone'));
    const store = (name: string) => disk.transaction(name).objectStore(name);
    const secrets = await answer(store('secrets').getAll());
    const file = (await answer(store('entries').getAll())).find(
      (entry) => !entry.isDirectory && entry.path.includes(path),
    );
    const bytes = file && (await answer(store('chunks').get([file.content, 0])));
    disk.close();
    return { secrets, text: new TextDecoder().decode(bytes) };
  }, path);

/** The values that the simulated phone keeps under lock. */
export const secretsOnDisk = async (page: Page): Promise<unknown[]> => (await readDisk(page, '')).secrets;

/** The first file whose path holds these words; empty while there is none. */
export const fileOnDisk = async (page: Page, path: string): Promise<string> => (await readDisk(page, path)).text;
