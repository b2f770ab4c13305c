import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex } from '@noble/hashes/utils.js';

import type { PhoneCrypto } from './crypto.types';

const randomBytes = (count: number) => globalThis.crypto.getRandomValues(new Uint8Array(count));

/** A browser offers `randomUUID` and `subtle` to https pages only; a phone on the local network opens this one by http. */
export const phoneCrypto: PhoneCrypto = {
  uuidv4() {
    const bytes = randomBytes(16);
    bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40;
    bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80;
    return bytesToHex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5');
  },
  randomBytes,
  sha256: async (data) => bytesToHex(sha256(typeof data === 'string' ? new TextEncoder().encode(data) : data)),
};
