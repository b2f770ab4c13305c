import { androidSecrets } from '../test_kit/android/secrets';
import { secureChunkStorage } from './secure_chunk_storage';

/** A store whose process is killed (or whose disk fails) when it is about to write for the n-th time. */
function memoryStore(items: Map<string, string>, { killedAtWrite = 0, failsAtWrite = 0 } = {}) {
  let writes = 0;
  return {
    getItem: async (key: string) => items.get(key) ?? null,
    setItem: async (key: string, value: string) => {
      writes += 1;
      if (writes === killedAtWrite) await new Promise(() => undefined);
      if (writes === failsAtWrite) throw new Error('disk_full');
      items.set(key, value);
    },
    deleteItem: async (key: string) => {
      items.delete(key);
    },
  };
}

let generation = 0;
const open = (items: Map<string, string>, faults = {}) =>
  secureChunkStorage(memoryStore(items, faults), () => `generation-${++generation}`);

const partsIn = (items: Map<string, string>) =>
  [...items].filter(([key]) => key.includes('_secure_')).map(([, part]) => Buffer.byteLength(part));

describe('secure chunk storage', () => {
  test.each([
    ['a short value plain', 'я'.repeat(900), []],
    ['a value one byte too long in two parts', 'x'.repeat(1801), [1800, 1]],
    ['a wide character whole', `${'x'.repeat(1799)}🚕`, [1799, 4]],
    ['an empty value plain', '', []],
  ])('keeps %s', async (_, value, parts) => {
    const items = new Map<string, string>();
    await open(items).setItem('record', value);
    expect(partsIn(items)).toEqual(parts);
    expect(await open(items).getItem('record')).toBe(value);
  });

  test('a value replaced or deleted leaves no parts behind', async () => {
    const items = new Map<string, string>();
    const storage = open(items);
    await storage.setItem('record', 'a'.repeat(5000));
    await storage.setItem('record', 'b'.repeat(4000));
    expect(partsIn(items)).toEqual([1800, 1800, 400]);
    await storage.setItem('record', 'short');
    expect([...items]).toEqual([['record', 'short']]);
    await storage.setItem('record', 'c'.repeat(4000));
    await storage.deleteItem('record');
    expect(items.size).toBe(0);
  });

  test.each([1, 2, 3, 4])(
    'a process killed at write %i of a long value leaves the earlier one',
    async (killedAtWrite) => {
      const items = new Map<string, string>();
      await open(items).setItem('record', 'old'.repeat(1000));
      void open(items, { killedAtWrite }).setItem('record', 'n'.repeat(5000));
      await new Promise(setImmediate);
      expect(await open(items).getItem('record')).toBe('old'.repeat(1000));
    },
  );

  test('a failed write removes its parts, keeps the earlier value and lets the next one through', async () => {
    const items = new Map([['record', 'old']]);
    const storage = open(items, { failsAtWrite: 3 });
    const failed = storage.setItem('record', 'n'.repeat(5000));
    const afterwards = storage.getItem('record');
    await expect(failed).rejects.toThrow('disk_full');
    expect(await afterwards).toBe('old');
    expect(items.size).toBe(1);
  });

  test('a value deleted on a full phone is gone with all its parts; one that stays is told', async () => {
    const items = new Map<string, string>();
    const secrets = androidSecrets(items);
    const storage = secureChunkStorage(secrets, () => 'generation');
    await storage.setItem('record', 'a'.repeat(5000));
    secrets.disk.isFull = true;
    await storage.deleteItem('record');
    expect(items.size).toBe(0);
    await storage.setItem('record', 'a');
    secrets.deleteItem = () => Promise.reject(new Error('locked'));
    await expect(storage.deleteItem('record')).rejects.toThrow('locked');
  });

  test('a short record doesn’t wait for the parts of a long one', async () => {
    const storage = open(new Map(), { killedAtWrite: 1 });
    void storage.setItem('search', 'a'.repeat(5000));
    await storage.setItem('journal', 'write');
    expect(await storage.getItem('journal')).toBe('write');
  });

  test('tells of each value that it splits', async () => {
    const observe = jest.fn();
    const storage = secureChunkStorage(memoryStore(new Map()), () => 'generation', observe);
    await storage.setItem('kelvo_pending', 'short');
    for (const key of ['kelvo_last_known_BUYER_PUBLIC', 'kelvo_pending', 'kelvo_draft']) {
      await storage.setItem(key, 'я'.repeat(901));
    }
    expect(observe.mock.calls.flat()).toEqual(
      ['BUYER_PUBLIC_LAST_KNOWN', 'ORIGINAL_PENDING_INTENT', 'KELVO_PROTECTED_RECORD'].map((kind) => ({
        kind,
        utf8Bytes: 1802,
        parts: 2,
      })),
    );
  });

  test('refuses what is too long, torn or damaged', async () => {
    const items = new Map([['damaged', '{"orvaSecureChunks":"ORVA_SECURE_CHUNKS_V1","generation":"a/b","parts":1}']]);
    const storage = open(items);
    await expect(storage.setItem('record', 'x'.repeat(1800 * 2048 + 1))).rejects.toThrow('SECURE_RECORD_SIZE_LIMIT');
    await expect(storage.getItem('damaged')).rejects.toThrow('SECURE_RECORD_MANIFEST_INVALID');
    await storage.setItem('record', 'x'.repeat(4000));
    items.delete([...items.keys()].find((key) => key.endsWith('_1')) ?? '');
    await expect(storage.getItem('record')).rejects.toThrow('SECURE_RECORD_INCOMPLETE');
  });
});
