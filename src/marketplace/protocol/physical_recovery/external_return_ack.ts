/*
 * Turns the details of an external return into a JSON record, and gives its bytes in base64
 * together with their SHA-256 digest.
 */
import { phoneCrypto } from '../../../platform/crypto';
import { base64Text } from '../../ui_kit/camera/photo_payload';

export type ReturnOutcome = 'ACCEPTED' | 'REFUSED' | 'UNAVAILABLE';

export type ExternalReturnAcknowledgement = {
  case_id: string;
  package_id: string;
  package_revision: number;
  holder_user_id: string;
  source_sha256: string | null | undefined;
  outcome: ReturnOutcome;
  external_reference: string;
  synthetic: boolean;
};

/** The record of a return to a seller outside the marketplace. The order of its keys is part of the format. */
export async function externalReturnAck(fields: ExternalReturnAcknowledgement, now = new Date()) {
  // JSON.stringify keeps this order of keys. A null `source_sha256` is turned into undefined,
  // which leaves the key out instead of writing null.
  const record = JSON.stringify({
    schema: 'ORVA_EXTERNAL_RETURN_ACK_V1',
    case_id: fields.case_id,
    package_id: fields.package_id,
    package_revision: fields.package_revision,
    holder_user_id: fields.holder_user_id,
    source_sha256: fields.source_sha256 ?? undefined,
    outcome: fields.outcome,
    external_reference: fields.external_reference,
    synthetic: fields.synthetic,
    occurred_utc: now.toISOString(),
  });
  // Encoded once, since the base64 text and the digest must describe the same bytes.
  const bytes = new TextEncoder().encode(record);
  return {
    acknowledgement_content_base64: base64Text(bytes),
    acknowledgement_sha256: await phoneCrypto.sha256(bytes),
  };
}
