/*
 * Takes random values and SHA-256 from expo-crypto and brings them into the form that
 * `PhoneCrypto` promises.
 */
import { CryptoDigestAlgorithm, digest, getRandomBytes, randomUUID } from 'expo-crypto';

import type { PhoneCrypto } from './crypto.types';

export const phoneCrypto: PhoneCrypto = {
  uuidv4: () => randomUUID().toLowerCase(),
  randomBytes: (count) => getRandomBytes(count),
  async sha256(data) {
    const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : new Uint8Array(data);
    const hash = new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, bytes));
    // Without the padding a byte of 10 would give 'a' and not '0a', and the text would be shorter
    // than 64 characters.
    return Array.from(hash, (byte) => byte.toString(16).padStart(2, '0')).join('');
  },
};
