import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';

import type { PhoneSecureStore } from './secure_store.types';
import { assertSecureKey, assertSecureValue } from './secure_store_limits';

export const secureStore: PhoneSecureStore = {
  async getItem(key) {
    assertSecureKey(key);
    return getItemAsync(key);
  },
  async setItem(key, value) {
    assertSecureKey(key);
    assertSecureValue(value);
    await setItemAsync(key, value);
  },
  async deleteItem(key) {
    assertSecureKey(key);
    await deleteItemAsync(key);
  },
  // Android commits all that isn't on the disk yet with any deletion, also of a key that never was, and tells of this
  // commit. The library says nothing of a write's own.
  isKept: () =>
    deleteItemAsync('never_written').then(
      () => true,
      () => false,
    ),
};
