import { z } from 'zod';
import { readMoment } from '../../localisation/dates';
import { clock } from '../../platform/clock';
import { secureStore } from '../../platform/secure_store';
import { type Fields, fieldsOf } from '../../toolkit/lenient_values';
import { createTurns } from '../../toolkit/turns';
import { upperWord } from '../ride_words';
import { countryCode, type PhoneTransferSettlement, uuid } from './settlement_record';

const SCHEMA_VERSION = 'passenger_phone_transfer_action_intent.v1';

const actionIntent = z.object({
  passenger_id: uuid,
  ride_id: uuid,
  country_code: countryCode,
  settlement_id: uuid,
  action_identity: z.literal('PASSENGER_REPORT_SENT'),
  expected_revision: z.int().min(1),
  idempotency_key: uuid,
  recorded_at: z
    .string()
    .regex(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d{1,9})?(Z|[+-]\d\d:\d\d)$/)
    .refine(readMoment),
});

/** A report of a sent transfer, kept from before it is sent until the server's settlement shows it. */
export type PhoneTransferActionIntent = z.infer<typeof actionIntent>;

export type LoadedIntent =
  | { status: 'ABSENT' }
  | { status: 'PENDING'; intent: PhoneTransferActionIntent }
  | { status: 'UNREADABLE'; reason: 'INVALID_SCOPE' | 'STORAGE_UNAVAILABLE' | 'INVALID_INTENT' };

const takeTurn = createTurns();

const keyOf = (passengerId: string, rideId: string) => `passenger.phone-transfer-action.v1.${passengerId}.${rideId}`;

const normalized = (value: unknown) => actionIntent.safeParse(value).data ?? null;

/** Throws for text that isn't JSON. */
function readStored(text: string): PhoneTransferActionIntent | null {
  const record = fieldsOf(JSON.parse(text));
  return record.schema_version === SCHEMA_VERSION ? normalized(record) : null;
}

const holds = (text: string | null, intent: PhoneTransferActionIntent) =>
  !!text && JSON.stringify(readStored(text)) === JSON.stringify(intent);

/** Works on what is stored under a key, after all earlier work on that key; every failure is false. */
const withStored = (key: string, work: (stored: string | null) => Promise<boolean>): Promise<boolean> =>
  takeTurn(key, async () => work(await secureStore.getItem(key))).catch(() => false);

async function removeProved(key: string): Promise<boolean> {
  // On a full phone the deletion fails although it took effect: what is left says more.
  await secureStore.deleteItem(key).catch(() => undefined);
  return !(await secureStore.getItem(key));
}

export const buildPassengerPhoneTransferActionIntent = (report: {
  passengerId: string;
  rideId: string;
  countryCode: string;
  settlementId: string;
  expectedRevision: number;
  idempotencyKey: string;
  recordedAt?: string;
}): PhoneTransferActionIntent | null =>
  normalized({
    passenger_id: report.passengerId,
    ride_id: report.rideId,
    country_code: upperWord(report.countryCode),
    settlement_id: report.settlementId,
    action_identity: 'PASSENGER_REPORT_SENT',
    expected_revision: report.expectedRevision,
    idempotency_key: report.idempotencyKey,
    recorded_at: report.recordedAt ?? new Date(clock.now()).toISOString(),
  });

/** True when exactly this intent is stored afterwards. Another one is never overwritten. */
export async function savePassengerPhoneTransferActionIntent(value: PhoneTransferActionIntent): Promise<boolean> {
  const intent = normalized(value);
  if (!intent) return false;
  const key = keyOf(intent.passenger_id, intent.ride_id);
  return withStored(key, async (stored) => {
    if (stored) return holds(stored, intent);
    await secureStore.setItem(key, JSON.stringify({ schema_version: SCHEMA_VERSION, ...intent }));
    return holds(await secureStore.getItem(key), intent);
  });
}

export async function loadPassengerPhoneTransferActionIntent(scope: {
  passengerId: string;
  rideId: string;
}): Promise<LoadedIntent> {
  const { passengerId, rideId } = scope;
  if (![passengerId, rideId].every((id) => uuid.safeParse(id).success)) {
    return { status: 'UNREADABLE', reason: 'INVALID_SCOPE' };
  }
  const key = keyOf(passengerId, rideId);
  try {
    const stored = await takeTurn(key, () => secureStore.getItem(key));
    if (!stored) return { status: 'ABSENT' };
    const intent = readStored(stored);
    return intent?.passenger_id === passengerId && intent.ride_id === rideId
      ? { status: 'PENDING', intent }
      : { status: 'UNREADABLE', reason: 'INVALID_INTENT' };
  } catch {
    return { status: 'UNREADABLE', reason: 'STORAGE_UNAVAILABLE' };
  }
}

/** True when nothing is stored afterwards. Another intent stays. */
export async function clearPassengerPhoneTransferActionIntent(value: PhoneTransferActionIntent): Promise<boolean> {
  const intent = normalized(value);
  if (!intent) return false;
  const key = keyOf(intent.passenger_id, intent.ride_id);
  return withStored(key, async (stored) => !stored || (holds(stored, intent) && removeProved(key)));
}

/** What a settlement says of a kept report. An outdated one names a revision that the server will never accept again. */
export function judgeIntent(
  intent: Fields,
  settlement: PhoneTransferSettlement,
  passengerId: string,
): 'mismatch' | 'open' | 'proved' | 'outdated' {
  const { expected_revision: seen } = intent;
  const isOfThis =
    intent.passenger_id === passengerId &&
    intent.ride_id === settlement.ride_id &&
    intent.country_code === settlement.country_code &&
    intent.settlement_id === settlement.settlement_id;
  if (!isOfThis || typeof seen !== 'number' || settlement.revision < seen) return 'mismatch';
  if (settlement.revision === seen) return 'open';
  return settlement.state === 'AWAITING_TRANSFER' ? 'outdated' : 'proved';
}

/** Removes a stored value that breaks the rules, if enough of it can be read to know that it is outdated. */
export function discardOutdatedIntent(passengerId: string, settlement: PhoneTransferSettlement): Promise<boolean> {
  const key = keyOf(passengerId, settlement.ride_id);
  return withStored(
    key,
    async (stored) =>
      judgeIntent(fieldsOf(JSON.parse(stored ?? '')), settlement, passengerId) === 'outdated' && removeProved(key),
  );
}
