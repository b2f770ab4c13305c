/*
 * Keeps the cancellation intent of a ride on the phone, so that a request whose answer was lost
 * can be looked up or repeated under the same key. Saving strips the auth generation, and loading
 * fills it in from the scope that asks. Saving, loading and clearing turn down an invalid
 * generation before they reach the files.
 */
import { z } from 'zod';
import { isPassengerFareNonnegativeInteger } from '../../core_api/fare/fare_forms';
import type { Fields } from '../../toolkit/lenient_values';
import {
  type AfterChoices,
  createSingleRecordFiles,
  instantText,
  ownerFields,
  type RideOwner,
  type Unreadable,
  uuidText,
} from '../fare/records/ride_files';
import { isPassengerRideCancellationIntentCurrent, type PassengerRideCancellationIntent } from './cancellation_rules';

const SCHEMA_VERSION = 'passenger_ride_cancellation_intent.v2';
const EARLIER_SCHEMA_VERSION = 'passenger_ride_cancellation_intent.v1';

/** Without the auth generation: whoever loads the intent proves it under the sign-in of that time. */
const durableIntent = z.object({ ...ownerFields, recorded_at: instantText, cancellation_idempotency_key: uuidText });

type Scope = RideOwner & { authGeneration: number };

/**
 * The current form must lack auth_generation and the earlier one must carry a valid one. Either
 * way the value is dropped, because a zod object strips keys it doesn't list.
 */
function isOfKnownSchema(fields: Fields): boolean {
  if (fields.schema_version === SCHEMA_VERSION) return !('auth_generation' in fields);
  return fields.schema_version === EARLIER_SCHEMA_VERSION && isPassengerFareNonnegativeInteger(fields.auth_generation);
}

const stored = createSingleRecordFiles<z.infer<typeof durableIntent>>({
  folder: 'passenger-ride-cancellation-intent',
  schemaVersion: SCHEMA_VERSION,
  notADirectory: 'cancellation_intent_directory_invalid',
  read: (fields) => (isOfKnownSchema(fields) ? (durableIntent.safeParse(fields).data ?? null) : null),
  // The key is part of the name, so a second intent for the same ride gets a file of its own and
  // doesn't overwrite the first.
  nameOf: (intent) => `${intent.ride_id}--${intent.cancellation_idempotency_key}.json`,
});

/**
 * The generation is checked by hand because the schema would drop a bad one without failing.
 * Undefined means that nothing may be written or cleared.
 */
const durableFormOf = (intent: PassengerRideCancellationIntent) =>
  isPassengerFareNonnegativeInteger(intent.auth_generation) ? durableIntent.safeParse(intent).data : undefined;

/** True when this intent is the ride's only one on the phone. Another one is never replaced. */
export async function savePassengerRideCancellationIntent(intent: PassengerRideCancellationIntent): Promise<boolean> {
  const record = durableFormOf(intent);
  return record !== undefined && stored.save(record);
}

export type UnreadableCancellationIntent = Unreadable<'MULTIPLE_INTENTS' | 'INVALID_INTENT'>;
export type PassengerRideCancellationIntentLoad =
  { status: 'ABSENT' } | { status: 'PENDING'; intent: PassengerRideCancellationIntent } | UnreadableCancellationIntent;

export async function loadPassengerRideCancellationIntent(scope: Scope): Promise<PassengerRideCancellationIntentLoad> {
  if (!isPassengerFareNonnegativeInteger(scope.authGeneration)) {
    return { status: 'UNREADABLE', reason: 'INVALID_ARGUMENT' };
  }
  const found = await stored.load(scope);
  if (found.status !== 'FOUND') return found;
  // An intent saved under generation 1 and loaded under 3 comes back with 3, and so passes as
  // current for the scope that loaded it.
  return { status: 'PENDING', intent: { ...found.record, auth_generation: scope.authGeneration } };
}

/**
 * False also when the intent is of another owner or generation than the scope; its file then stays
 * where it is.
 */
export async function clearPassengerRideCancellationIntent(
  intent: PassengerRideCancellationIntent,
  scope: Scope,
): Promise<boolean> {
  const record = durableFormOf(intent);
  return record !== undefined && isPassengerRideCancellationIntentCurrent({ intent, scope }) && stored.clear(record);
}

export const discardUnreadablePassengerRideCancellationIntentAfterChoices = async (
  request: AfterChoices & { authGeneration: number },
): Promise<boolean> => isPassengerFareNonnegativeInteger(request.authGeneration) && stored.discardAfterChoices(request);

/** For a passenger who asks to cancel anew: whatever the damaged files meant, it was the same. */
export const discardPassengerRideCancellationIntents = stored.discard;
