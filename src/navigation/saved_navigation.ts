import { isKelvoBuyer } from '../core_api/edition_profile';
import { clock } from '../platform/clock';
import { files } from '../platform/files';
import { trimmed } from '../toolkit/lenient_values';
import { isPhoneAlmostFull } from '../toolkit/phone_room';
import { removeText, replaceText } from '../toolkit/replaced_text';
import {
  isPassengerActiveRideScreenLocallyOwned,
  isPersistablePassengerNavigationState,
  type PassengerNavigationState,
  readPassengerNavigationRecord,
  showsPassengerRide,
  writePassengerNavigationRecord,
} from './navigation_state';

const path = `${files.documentDirectory}passenger.navigationState.v1.json`;

/** What the file shall hold next: a text, null for no file, undefined when nothing waits to be written. */
let wanted: string | null | undefined;
let writing: Promise<void> | null = null;

/** The running ride that a kept stack leads to, perhaps from below a message; empty without one. */
function rideOf(text: string): string {
  const route = readPassengerNavigationRecord(text, clock.now())?.routes.find(showsPassengerRide);
  return isPassengerActiveRideScreenLocallyOwned(route) ? trimmed(route?.params?.rideId) : '';
}

async function write(text: string): Promise<void> {
  // In one step, so that an app which ends right after a change comes back to it.
  if (!(await isPhoneAlmostFull())) return files.writeText(path, text);
  try {
    await replaceText(path, text);
  } catch {
    const ride = rideOf(text);
    if (ride && ride === rideOf(await files.readText(path).catch(() => ''))) return;
    // The old stack may open a ride that is over. It must go, and in its room the new one may fit.
    await removeText(path);
    await files.writeText(path, text);
  }
}

async function writeWanted(): Promise<void> {
  while (wanted !== undefined) {
    const text = wanted;
    wanted = undefined;
    await (text === null ? removeText(path) : write(text)).catch(() => undefined);
  }
  writing = null;
}

/** One write at a time; of the states that come during one, only the last is written. */
function keep(text: string | null): Promise<void> {
  wanted = text;
  writing ??= writeWanted();
  return writing;
}

/** Keeps the stack for the next start, or deletes the kept one when this may not be kept. Never fails. */
export async function persistPassengerNavigationState(
  state: PassengerNavigationState | null | undefined,
): Promise<void> {
  if (isKelvoBuyer()) return;
  await keep(
    state && isPersistablePassengerNavigationState(state) ? writePassengerNavigationRecord(state, clock.now()) : null,
  );
}

export async function clearPassengerNavigationState(): Promise<void> {
  if (!isKelvoBuyer()) await keep(null);
}

/** The kept stack, or null; a record that can't be opened any more is deleted. Never fails. */
export async function restorePassengerNavigationState(): Promise<PassengerNavigationState | null> {
  if (isKelvoBuyer()) return null;
  await writing;
  const text = await files.readText(path).catch(() => null);
  if (text === '') return null;
  const state = text === null ? null : readPassengerNavigationRecord(text, clock.now());
  if (!state) await clearPassengerNavigationState();
  return state;
}
