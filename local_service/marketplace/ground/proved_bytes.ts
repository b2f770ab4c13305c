import { textOf } from '../../../src/toolkit/lenient_values';
import { Refusal } from '../../refusal';
import { sha256 } from '../../sha256';

/** The bytes of a photo or a record that came in Base64 beside their digest. */
export function provedBytes(base64: unknown, digest: unknown): Buffer {
  const bytes = Buffer.from(textOf(base64), 'base64');
  if (bytes.length === 0 || sha256(bytes) !== digest) {
    throw new Refusal(422, { code: 'EVIDENCE_DIGEST_MISMATCH' });
  }
  return bytes;
}
