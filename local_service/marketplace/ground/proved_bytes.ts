import { createHash } from 'node:crypto';
import { textOf } from '../../../src/toolkit/lenient_values';
import { Refusal } from '../../refusal';

/** The bytes of a photo or a record that came in Base64 beside their digest. */
export function provedBytes(base64: unknown, sha256: unknown): Buffer {
  const bytes = Buffer.from(textOf(base64), 'base64');
  if (bytes.length === 0 || createHash('sha256').update(bytes).digest('hex') !== sha256) {
    throw new Refusal(422, { code: 'EVIDENCE_DIGEST_MISMATCH' });
  }
  return bytes;
}
