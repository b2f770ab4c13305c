import { type DBSchema, type IDBPDatabase, openDB } from 'idb';

export type DiskEntry = {
  path: string;
  parent: string;
  isDirectory: boolean;
  /** Names the chunks; null for a folder. A move changes the path alone. */
  content: string | null;
  size: number;
  modifiedAtMs: number;
};

export interface PhoneDisk extends DBSchema {
  secrets: { key: string; value: string };
  entries: { key: string; value: DiskEntry; indexes: { parent: string } };
  /** The bytes of a file in pieces, by content and number. */
  chunks: { key: [string, number]; value: Uint8Array<ArrayBuffer> };
}

let opening: Promise<IDBPDatabase<PhoneDisk>> | null = null;

export function openDisk(): Promise<IDBPDatabase<PhoneDisk>> {
  opening ??= openDB<PhoneDisk>('simulated_phone', 1, {
    upgrade(disk) {
      disk.createObjectStore('secrets');
      disk.createObjectStore('entries', { keyPath: 'path' }).createIndex('parent', 'parent');
      disk.createObjectStore('chunks');
    },
    blocking: (_current, _blocked, event) => {
      (event.target as IDBDatabase).close();
      opening = null;
    },
    terminated: () => {
      opening = null;
    },
  }).catch((failure) => {
    opening = null;
    throw failure;
  });
  return opening;
}

export async function eraseDisk(): Promise<void> {
  const disk = await openDisk();
  const transaction = disk.transaction(['secrets', 'entries', 'chunks'], 'readwrite');
  await Promise.all([
    transaction.objectStore('secrets').clear(),
    transaction.objectStore('entries').clear(),
    transaction.objectStore('chunks').clear(),
    transaction.done,
  ]);
}
