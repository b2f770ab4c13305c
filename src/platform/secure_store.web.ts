import { openDisk } from './browser_phone/disk.web';
import type { PhoneSecureStore } from './secure_store.types';
import { assertSecureKey, assertSecureValue } from './secure_store_limits';

export const secureStore: PhoneSecureStore = {
  async getItem(key) {
    assertSecureKey(key);
    return (await (await openDisk()).get('secrets', key)) ?? null;
  },
  async setItem(key, value) {
    assertSecureKey(key);
    assertSecureValue(value);
    await (await openDisk()).put('secrets', value, key);
  },
  async deleteItem(key) {
    assertSecureKey(key);
    await (await openDisk()).delete('secrets', key);
  },
  isKept: async () => true,
};
