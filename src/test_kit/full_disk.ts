import { openDisk } from '../platform/browser_phone/disk.web';
import { files } from '../platform/files';
import { secureStore } from '../platform/secure_store';
import { androidSecrets } from './android/secrets';

const spies: jest.SpyInstance[] = [];
afterEach(() => {
  for (const spy of spies.splice(0)) spy.mockRestore();
});

/** Fills the simulated phone's disk until the test ends: secrets change in memory alone, files only go or get a new name. */
export async function fillDisk() {
  const store = await openDisk();
  const [keys, texts] = [await store.getAllKeys('secrets'), await store.getAll('secrets')];
  const secrets = androidSecrets(new Map(keys.map((key, index) => [key, texts[index] ?? ''])));
  secrets.disk.isFull = true;
  for (const name of ['getItem', 'setItem', 'deleteItem'] as const) {
    spies.push(jest.spyOn(secureStore, name).mockImplementation(secrets[name] as never));
  }
  const isKept = () =>
    secrets.deleteItem('').then(
      () => true,
      () => false,
    );
  const writeText = files.writeText.bind(files);
  const writeIfRoom = async (path: string, text: string) => {
    if (!secrets.disk.isFull) return writeText(path, text);
    // The file is opened, and with that emptied, before its text finds no room.
    await writeText(path, '');
    throw new Error('ENOSPC');
  };
  spies.push(
    jest.spyOn(files, 'freeBytes').mockImplementation(async () => (secrets.disk.isFull ? 128e6 : 8e9)),
    jest.spyOn(secureStore, 'isKept').mockImplementation(isKept),
    jest.spyOn(files, 'writeText').mockImplementation(writeIfRoom),
  );
  return secrets;
}
