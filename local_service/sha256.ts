/*
 * Turns text or bytes into a lowercase hexadecimal SHA-256 digest of 64 characters.
 */
import { createHash } from 'node:crypto';

export const sha256 = (data: string | Uint8Array): string => createHash('sha256').update(data).digest('hex');
