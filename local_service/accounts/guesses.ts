import { Refusal } from '../refusal';
import type { World } from '../world';

const GUESSES = 5;
const WINDOW_MS = 10 * 60_000;

/** Wrong secrets in the last minutes, by phone number. */
const create = () => new Map<string, number[]>();

/** Runs a test of a secret; after five wrong ones the number has to wait, whatever comes next. */
export function guardedGuess(world: World, phone: string, isRight: () => boolean, code: string): void {
  const wrong = world.part(create);
  const now = world.clock.now();
  const recent = (wrong.get(phone) ?? []).filter((at) => now - at < WINDOW_MS);
  if (recent.length >= GUESSES) throw new Refusal(429, 'too_many_attempts');
  if (isRight()) {
    wrong.delete(phone);
    return;
  }
  wrong.set(phone, [...recent, now]);
  throw new Refusal(401, code);
}
