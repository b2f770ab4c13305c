import { getAuthGeneration } from '../../core_api/core_client';
import type { CoreRideCreateResult, PassengerRideCreateRuntimeScope } from '../../core_api/ride_create_result';
import { UUID_PATTERN } from '../../core_api/uuid';
import { clock } from '../../platform/clock';
import { files } from '../../platform/files';
import { hasDirectory, writeProved } from '../../toolkit/proved_write';
import { createTurns } from '../../toolkit/turns';
import {
  intentFileName,
  isClosedReceipt,
  isRuntimeScope,
  isSameIntent,
  type PassengerRideCreateIntent,
  readIntent,
  type StoredRideCreateIntent,
  storableIntent,
  writeClosedReceipt,
  writeIntent,
} from './ride_create_intent';

export type PassengerRideCreateIntentLoadResult =
  | { status: 'ABSENT' }
  | { status: 'PENDING'; intent: PassengerRideCreateIntent }
  | { status: 'UNREADABLE'; reason: RideCreateIntentFault };

export type RideCreateIntentFault = 'STORAGE_UNAVAILABLE' | 'INVALID_INTENT' | 'MULTIPLE_INTENTS' | 'INVALID_ARGUMENT';

const directory = `${files.documentDirectory}passenger-ride-create-intent/`;
const pathOf = (name: string) => directory + name;
const receiptOf = (name: string) => `${directory}${name}.closed`;

/** After this long a request that the server has never seen won't arrive any more. */
const LOST_REQUEST_MS = 600_000;
const NOT_OBSERVED = 'RIDE_CREATE_REQUEST_NOT_OBSERVED';

/** Per passenger: a listing, what follows from it and the write that ends it are one step. */
const inTurn = createTurns();

const readFile = async (name: string) => readIntent(await files.readText(pathOf(name)));

/** An intent that can't be read has no receipt that fits, so it stays open. */
async function isClosed(name: string): Promise<boolean> {
  try {
    if (!(await files.info(receiptOf(name))).exists) return false;
    const intent = await readFile(name);
    return (
      !!intent && intentFileName(intent) === name && isClosedReceipt(await files.readText(receiptOf(name)), intent)
    );
  } catch {
    return false;
  }
}

async function openIntents(passengerId: string): Promise<string[]> {
  const { exists, isDirectory } = await files.info(directory);
  if (!exists) return [];
  if (!isDirectory) throw new Error('ride_create_intent_directory_invalid');
  const names = (await files.list(directory)).filter(
    (name) => name.startsWith(`${passengerId}--`) && name.endsWith('.json'),
  );
  const open: string[] = [];
  for (const name of names.sort()) if (!(await isClosed(name))) open.push(name);
  return open;
}

/**
 * True when this intent lies on the phone for good. Another open one of the passenger stands in its way. Asked before
 * every sending: the file's time tells when the last one was.
 */
export async function savePassengerRideCreateIntent(intent: PassengerRideCreateIntent): Promise<boolean> {
  const stored = storableIntent(intent);
  if (!stored) return false;
  return inTurn(stored.owner_passenger_id, async () => {
    if (!(await hasDirectory(directory))) return false;
    const open = await openIntents(stored.owner_passenger_id);
    const name = intentFileName(stored);
    const isAgain = open.length === 1 && open[0] === name && isSameIntent(await readFile(name), stored);
    if (open.length > 0 && !isAgain) return false;
    return writeProved(pathOf(name), writeIntent(stored), (found) => isSameIntent(readIntent(found), stored));
  }).catch(() => false);
}

async function loadOpen(scope: PassengerRideCreateRuntimeScope): Promise<PassengerRideCreateIntentLoadResult> {
  const [name, ...others] = await openIntents(scope.passengerId);
  if (name === undefined) return { status: 'ABSENT' };
  if (others.length > 0) return { status: 'UNREADABLE', reason: 'MULTIPLE_INTENTS' };
  const intent = await readFile(name);
  const isOwn =
    intent?.owner_passenger_id === scope.passengerId &&
    intent.country_code === scope.countryCode &&
    intentFileName(intent) === name;
  return isOwn
    ? { status: 'PENDING', intent: { ...intent, auth_generation: scope.authGeneration } }
    : { status: 'UNREADABLE', reason: 'INVALID_INTENT' };
}

export async function loadPassengerRideCreateIntent(
  scope: PassengerRideCreateRuntimeScope,
): Promise<PassengerRideCreateIntentLoadResult> {
  if (!isRuntimeScope(scope)) return { status: 'UNREADABLE', reason: 'INVALID_ARGUMENT' };
  return inTurn(scope.passengerId, () => loadOpen(scope)).catch(() => ({
    status: 'UNREADABLE',
    reason: 'STORAGE_UNAVAILABLE',
  }));
}

/** From the receipt on the intent is closed, also when the app ends before the files are gone. */
async function close(name: string, intent: StoredRideCreateIntent): Promise<boolean> {
  const receipt = writeClosedReceipt(intent, new Date(clock.now()).toISOString());
  // A full phone has no room for a receipt, but it deletes.
  await files.writeText(receiptOf(name), receipt).catch(() => files.remove(pathOf(name)));
  if ((await openIntents(intent.owner_passenger_id)).includes(name)) return false;
  try {
    await files.remove(pathOf(name));
    if (!(await files.info(pathOf(name))).exists) await files.remove(receiptOf(name));
  } catch {
    // What is left of a closed intent is never listed.
  }
  return true;
}

async function clear(
  intent: PassengerRideCreateIntent,
  scope: PassengerRideCreateRuntimeScope,
  isMeant: (found: StoredRideCreateIntent, given: StoredRideCreateIntent) => boolean,
): Promise<boolean> {
  const given = storableIntent(intent);
  const isOwn =
    given?.owner_passenger_id === scope.passengerId &&
    given.country_code === scope.countryCode &&
    intent.auth_generation === scope.authGeneration;
  if (!isOwn) return false;
  return inTurn(scope.passengerId, async () => {
    const open = await openIntents(scope.passengerId);
    if (open.length === 0) return true;
    const name = intentFileName(given);
    if (open.length > 1 || open[0] !== name) return false;
    const found = await readFile(name);
    return found !== null && isMeant(found, given) && close(name, found);
  }).catch(() => false);
}

/** Closes the intent whose outcome is proved. True when the passenger has no open one afterwards. */
export const clearPassengerRideCreateIntent = (
  intent: PassengerRideCreateIntent,
  scope: PassengerRideCreateRuntimeScope,
): Promise<boolean> => clear(intent, scope, isSameIntent);

/** For a ride that is already over: the key alone says which request it was. */
export const clearPassengerTerminalRideCreateIntent = (
  intent: PassengerRideCreateIntent,
  scope: PassengerRideCreateRuntimeScope,
): Promise<boolean> =>
  clear(
    intent,
    scope,
    (found, given) =>
      found.owner_passenger_id === scope.passengerId &&
      found.country_code === scope.countryCode &&
      found.ride_create_idempotency_key === given.ride_create_idempotency_key,
  );

async function isLongSent(name: string): Promise<boolean> {
  const { exists, modifiedAtMs } = await files.info(pathOf(name));
  return exists && clock.now() - modifiedAtMs > LOST_REQUEST_MS;
}

/** Whether a request that the server says it has never seen is lost for good. */
export const isRideCreateIntentLost = (intent: PassengerRideCreateIntent, reason: string): Promise<boolean> =>
  reason === NOT_OBSERVED ? isLongSent(intentFileName(intent)).catch(() => false) : Promise.resolve(false);

/** Whether the file can stand for no request that may still become a ride. */
async function isSettled(
  name: string,
  scope: PassengerRideCreateRuntimeScope,
  readResult: (key: string) => Promise<CoreRideCreateResult>,
): Promise<boolean> {
  const key = name.slice(`${scope.passengerId}--`.length, -'.json'.length);
  if (!UUID_PATTERN.test(key)) return true;
  try {
    const result = await readResult(key);
    // The answer to another sign-in says nothing about this passenger's request.
    if (getAuthGeneration() !== scope.authGeneration) return false;
    if (result.result !== 'UNKNOWN') return true;
    return result.reason === NOT_OBSERVED && (await isLongSent(name));
  } catch {
    return false;
  }
}

/**
 * For the passenger's press of the recovery button when a load gave "INVALID_INTENT" or "MULTIPLE_INTENTS": sets aside
 * the files whose requests the server has settled or never got, and loads again. It never sends a request.
 */
export async function retireSettledRideCreateIntents(
  scope: PassengerRideCreateRuntimeScope,
  readResult: (key: string) => Promise<CoreRideCreateResult>,
): Promise<PassengerRideCreateIntentLoadResult> {
  if (!isRuntimeScope(scope)) return { status: 'UNREADABLE', reason: 'INVALID_ARGUMENT' };
  const open = await inTurn(scope.passengerId, () => openIntents(scope.passengerId)).catch(() => []);
  for (const name of open) {
    if (!(await isSettled(name, scope, readResult))) continue;
    await inTurn(scope.passengerId, async () => {
      if ((await files.info(pathOf(name))).exists) await files.move(pathOf(name), `${pathOf(name)}.retired`);
    }).catch(() => undefined);
  }
  return loadPassengerRideCreateIntent(scope);
}
