import { fareFields, isPassengerFareNonnegativeInteger } from './fare_forms';

export type PassengerFareReconsentErrorDetail = {
  code: string;
  ride_id: string | null;
  current_version: number | null;
  prepared_receipt_id: string | null;
  expires_at: string | null;
  safe_next?: string;
};

/** What a failed fare operation says, whether the server refused it or a contract check did; null without a code. */
export function getPassengerFareReconsentErrorDetail(failure: unknown): PassengerFareReconsentErrorDetail | null {
  const body = fareFields(fareFields(fareFields(failure).response).data);
  const source = typeof body.detail === 'object' && body.detail !== null ? fareFields(body.detail) : body;
  const code = textOrNull(source.code)?.trim() || textOrNull(source.error_code)?.trim();
  if (!code) return null;
  const safeNext = textOrNull(source.safe_next);
  return {
    code,
    ride_id: textOrNull(source.ride_id),
    current_version: isPassengerFareNonnegativeInteger(source.current_version) ? source.current_version : null,
    prepared_receipt_id: textOrNull(source.prepared_receipt_id),
    expires_at: textOrNull(source.expires_at),
    ...(safeNext === null ? {} : { safe_next: safeNext }),
  };
}

function textOrNull(value: unknown): string | null {
  return value == null ? null : String(value);
}
