/*
 * Builds, checks, writes and reads the record of one ride request, without touching a file itself.
 * A new intent and one about to be saved pass through `storableIntent`, stored text through
 * `readIntent`, and both paths end in `validated`. That step puts the payload into canonical form,
 * recomputes its fingerprint and compares the record's members with what the payload says. The
 * sign-in number exists beside the record in memory and is dropped on the way to storage. Receipts
 * reuse the record's identity and fingerprint, so that one fits a single exact intent.
 */
import { z } from 'zod';

import { serverRecord } from '../../core_api/reply';
import { type PassengerRideCreateRuntimeScope, RIDE_CLASSES } from '../../core_api/ride_create_result';
import { UUID_PATTERN } from '../../core_api/uuid';
import { canonicalJson } from '../../toolkit/canonical_json';

const SCHEMA = 'passenger_ride_create_intent.v1';
const CLOSED_SCHEMA = 'passenger_ride_create_intent_closed.v1';
/**
 * Counted in UTF-16 units of the canonical text, not in bytes.
 */
const LONGEST_PAYLOAD = 65_536;
const DEEPEST_LEVEL = 16;
const LONGEST_NAME = 128;

const uuid = z.string().regex(UUID_PATTERN);
const country = z.string().regex(/^[A-Z]{2}$/);
/**
 * The pattern demands a time zone, and the parse then refuses impossible dates that fit the
 * pattern, such as month 13.
 */
const instant = z
  .string()
  .regex(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d{1,9})?(Z|[+-]\d\d:\d\d)$/)
  .refine((text) => !Number.isNaN(Date.parse(text)));

/**
 * A parse drops members not listed here instead of refusing them; that is how `auth_generation`
 * falls away from an intent in memory.
 */
const terms = z.object({
  owner_passenger_id: uuid,
  country_code: country,
  recorded_at: instant,
  ride_create_idempotency_key: uuid,
  intent_kind: z.enum(['SESSION', 'LEGACY']),
  dispatch_type: z.enum(['single_offer', 'airport_matching', 'reservation']),
  ride_type: z.enum(RIDE_CLASSES),
  payment_method: z.enum(['cash', 'phone_transfer']),
  request_payload: serverRecord,
  request_fingerprint: z.string(),
  /** The request itself names its stop only through its session. */
  stop_text: z.string().optional(),
});

/** One ride request as it lies on the phone from before it is sent until its outcome is proved. */
export type StoredRideCreateIntent = z.infer<typeof terms>;

/** With the sign-in under which it was made or loaded, which is never stored. */
export type PassengerRideCreateIntent = StoredRideCreateIntent & { auth_generation: number };

/**
 * `terms` alone would silently drop a stored sign-in number; here its presence makes the whole
 * file invalid.
 */
const storedFile = terms.extend({ schema_version: z.literal(SCHEMA), auth_generation: z.undefined().optional() });

const closedReceipt = terms
  .pick({ owner_passenger_id: true, country_code: true, ride_create_idempotency_key: true, request_fingerprint: true })
  .extend({ schema_version: z.literal(CLOSED_SCHEMA), intent_file_name: z.string(), closed_at: instant });

/**
 * Refuses values that JSON would drop or alter, such as undefined, NaN or a Date. The payload
 * itself is level 0, so a value at level 16 passes and one at 17 doesn't; the limit also ends the
 * walk through an object that contains itself.
 */
function isStorable(value: unknown, level: number): boolean {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return level <= DEEPEST_LEVEL;
  if (typeof value === 'number') return level <= DEEPEST_LEVEL && Number.isFinite(value);
  if (typeof value !== 'object' || level > DEEPEST_LEVEL) return false;
  // Array.from shows the holes of a list, which `every` would step over.
  if (Array.isArray(value)) return Array.from(value).every((entry) => isStorable(entry, level + 1));
  // A plain object's prototype is the end of its chain. An instance of a class has at least one
  // more step and is refused.
  const prototype = Object.getPrototypeOf(value);
  return (
    (prototype === null || Object.getPrototypeOf(prototype) === null) &&
    Object.entries(value).every(
      ([name, member]) => name.length >= 1 && name.length <= LONGEST_NAME && isStorable(member, level + 1),
    )
  );
}

/** The request body in the one form that is stored, compared and sent; null when it can't be stored as it is. */
function canonicalPayload(payload: unknown): { payload: Record<string, unknown>; text: string } | null {
  if (typeof payload !== 'object' || payload === null || Array.isArray(payload) || !isStorable(payload, 0)) return null;
  const text = canonicalJson(payload);
  // Parsing the text again yields a copy that shares nothing with the caller's object, so later
  // edits there can't break the fingerprint.
  return text.length <= LONGEST_PAYLOAD ? { payload: JSON.parse(text), text } : null;
}

function hash(text: string, start: number, factor: number): string {
  // `Math.imul` keeps the product within 32 bits, and `>>> 0` makes it unsigned before printing:
  // -1 becomes "ffffffff", not "-1". The padding gives both halves of the fingerprint a fixed
  // width.
  let value = start;
  for (let index = 0; index < text.length; index += 1) value = Math.imul(value ^ text.charCodeAt(index), factor);
  return (value >>> 0).toString(16).padStart(8, '0');
}

/** Shows a payload that no longer fits its record. */
export const rideCreateFingerprint = (text: string): string =>
  `json-v1:${text.length}:${hash(text, 2_166_136_261, 16_777_619)}${hash(text, 2_654_435_769, 2_246_822_507)}`;

const trimmed = (value: unknown): string | null => (typeof value === 'string' ? value.trim() : null);
/**
 * The default covers a missing member alone; an explicit null stays null and matches no dispatch
 * type.
 */
const dispatchOf = ({ dispatch_type = 'single_offer' }: Record<string, unknown>) => trimmed(dispatch_type);

function isConsistent(intent: StoredRideCreateIntent): boolean {
  const { request_payload: payload, owner_passenger_id: owner, country_code: countryCode } = intent;
  // A session request needs a session id that isn't blank. A legacy one has to name the owner and
  // the country itself, where region " us " fits "US".
  const isBound =
    intent.intent_kind === 'SESSION'
      ? !!trimmed(payload.session_id)
      : trimmed(payload.passenger_id) === owner && trimmed(payload.region)?.toUpperCase() === countryCode;
  return (
    isBound &&
    dispatchOf(payload) === intent.dispatch_type &&
    trimmed(payload.ride_type)?.toUpperCase() === intent.ride_type &&
    trimmed(payload.payment_method)?.toLowerCase() === intent.payment_method &&
    typeof payload.location_proof === 'object' &&
    payload.location_proof !== null &&
    !Array.isArray(payload.location_proof)
  );
}

/** In the fixed order of members, with the payload in canonical form; null when any rule is broken. */
function validated(read: StoredRideCreateIntent | undefined): StoredRideCreateIntent | null {
  const canonical = read && canonicalPayload(read.request_payload);
  // The fingerprint is computed anew from the payload just read, so a price edited from 12.5 to
  // 13.5 is refused here.
  if (!canonical || read.request_fingerprint !== rideCreateFingerprint(canonical.text)) return null;
  // The second parse removes `schema_version`, which `writeIntent` adds again, and sets the member
  // order that `isSameIntent` relies on.
  const intent = { ...terms.parse(read), request_payload: canonical.payload };
  return isConsistent(intent) ? intent : null;
}

const isGeneration = (value: unknown) => Number.isInteger(value) && Number(value) >= 0;

/** The stored members of an intent in memory; null when it could not have been built. */
export function storableIntent(intent: PassengerRideCreateIntent): StoredRideCreateIntent | null {
  // `terms` doesn't know the sign-in number, so it is checked apart. A failed parse gives
  // undefined, which `validated` turns into null.
  return isGeneration(intent.auth_generation) ? validated(terms.safeParse(intent).data) : null;
}

/**
 * The kind and the ride's terms are derived from the payload, so the caller can't pass ones that
 * contradict it. A blank `session_id` makes the request "LEGACY", which then needs `passenger_id`
 * and `region`.
 */
export function buildPassengerRideCreateIntent(made: {
  passengerId: string;
  countryCode: string;
  authGeneration: number;
  idempotencyKey: string;
  requestPayload: unknown;
  stopText?: string | null;
  recordedAt?: string;
}): PassengerRideCreateIntent | null {
  const canonical = canonicalPayload(made.requestPayload);
  if (!canonical) return null;
  const { payload, text } = canonical;
  const intent = {
    owner_passenger_id: made.passengerId,
    country_code: made.countryCode,
    recorded_at: made.recordedAt ?? new Date().toISOString(),
    ride_create_idempotency_key: made.idempotencyKey,
    intent_kind: String(payload.session_id ?? '').trim() ? 'SESSION' : 'LEGACY',
    dispatch_type: dispatchOf(payload),
    ride_type: trimmed(payload.ride_type)?.toUpperCase(),
    payment_method: trimmed(payload.payment_method)?.toLowerCase(),
    request_payload: payload,
    request_fingerprint: rideCreateFingerprint(text),
    stop_text: made.stopText ?? undefined,
    auth_generation: made.authGeneration,
  };
  // The cast hides members that may be null or undefined here; this check is what refuses them.
  const stored = storableIntent(intent as PassengerRideCreateIntent);
  return stored && { ...stored, auth_generation: made.authGeneration };
}

/**
 * The owner comes first so that a passenger's files can be found by prefix, and a repeat under the
 * same key lands on the same file.
 */
export const intentFileName = (intent: StoredRideCreateIntent): string =>
  `${intent.owner_passenger_id}--${intent.ride_create_idempotency_key}.json`;

/**
 * An undefined `stop_text` is left out of the text, so an intent without a stop reads back equal
 * to itself.
 */
export const writeIntent = (intent: StoredRideCreateIntent): string =>
  JSON.stringify({ schema_version: SCHEMA, ...intent });

export function readIntent(text: string): StoredRideCreateIntent | null {
  try {
    return validated(storedFile.safeParse(JSON.parse(text)).data);
  } catch {
    return null;
  }
}

/**
 * Compares every stored member, `recorded_at` and `stop_text` included. Both sides must have come
 * through `validated`, because the text depends on member order.
 */
export const isSameIntent = (a: StoredRideCreateIntent | null, b: StoredRideCreateIntent): boolean =>
  a !== null && writeIntent(a) === writeIntent(b);

export const writeClosedReceipt = (intent: StoredRideCreateIntent, closedAt: string): string =>
  JSON.stringify({
    schema_version: CLOSED_SCHEMA,
    intent_file_name: intentFileName(intent),
    owner_passenger_id: intent.owner_passenger_id,
    country_code: intent.country_code,
    ride_create_idempotency_key: intent.ride_create_idempotency_key,
    request_fingerprint: intent.request_fingerprint,
    closed_at: closedAt,
  });

/** Whether the text is the receipt of this very intent. */
export function isClosedReceipt(text: string, intent: StoredRideCreateIntent): boolean {
  // Throws when the text isn't JSON, so the caller has to catch. The expected receipt is rebuilt
  // with the found `closed_at`: the time may be any valid one, while all other members must match.
  const receipt = closedReceipt.safeParse(JSON.parse(text)).data;
  return (
    !!receipt && canonicalJson(receipt) === canonicalJson(JSON.parse(writeClosedReceipt(intent, receipt.closed_at)))
  );
}

/**
 * Generation 0 is valid; -1, 1.5 and a lower-case country code are not.
 */
export const isRuntimeScope = (scope: PassengerRideCreateRuntimeScope): boolean =>
  UUID_PATTERN.test(scope.passengerId) && /^[A-Z]{2}$/.test(scope.countryCode) && isGeneration(scope.authGeneration);
