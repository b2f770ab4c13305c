import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';

import type { SecureStore } from './secure_store.types';
import { assertSecureKey, assertSecureValue } from './secure_store_limits';

export const secureStore: SecureStore = {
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
};
