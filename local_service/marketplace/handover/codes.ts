import { randomInt } from 'node:crypto';
import QRCode from 'qrcode';
import type { HandoffCodePurpose } from '../../../src/marketplace/protocol/codes/purpose_code';
import type { World } from '../../world';
import { conflict } from '../order_life/requests';

const VALID_MS = 5 * 60_000;
const MOST_WRONG_TRIES = 5;

export type Code = {
  id: string;
  purpose: HandoffCodePurpose;
  digits: string;
  deadline: number;
  wrongTries: number;
  isUsed: boolean;
  /** Its owner has had it on screen, so the other side can know it. */
  wasShown: boolean;
};

/** A played person's code has no deadline: they would ask for a new one in time. */
export const issueCode = (world: World, purpose: Code['purpose'], isPlayed = false): Code => ({
  id: world.random.uuid(),
  purpose,
  digits: String(randomInt(1_000_000)).padStart(6, '0'),
  deadline: isPlayed ? Number.POSITIVE_INFINITY : world.clock.now() + VALID_MS,
  wrongTries: 0,
  isUsed: false,
  wasShown: false,
});

function stateOf(world: World, code: Code): string {
  if (code.isUsed) return 'CONSUMED';
  if (code.wrongTries >= MOST_WRONG_TRIES) return 'LOCKED';
  return world.clock.now() < code.deadline ? 'AWAITING' : 'EXPIRED';
}

export const isOpen = (world: World, code: Code | null | undefined): boolean =>
  !!code && stateOf(world, code) === 'AWAITING';

export const challengeRecord = (world: World, code: Code | null | undefined) =>
  code ? { challenge_id: code.id, state: stateOf(world, code) } : null;

/** True once, for the right digits of the open challenge. */
export function enterCode(world: World, code: Code | null | undefined, challengeId: unknown, digits: unknown): boolean {
  if (!code || code.id !== challengeId || !isOpen(world, code)) return false;
  if (digits === code.digits) code.isUsed = true;
  else code.wrongTries += 1;
  return code.isUsed;
}

/** Black and white without a search for the best filter, which takes a busy machine seconds. */
const PLAIN_PNG = { deflateLevel: 9, colorType: 0, filterType: 0 };

export async function showCode(world: World, code: Code | null | undefined) {
  if (!code || !isOpen(world, code)) throw conflict('PURPOSE_CODE_NOT_AWAITING');
  code.wasShown = true;
  const picture = await QRCode.toBuffer(`ORVA2:${code.purpose}:${code.id}:${code.digits}`, {
    width: 480,
    margin: 2,
    rendererOpts: PLAIN_PNG,
  });
  return {
    server_time: world.clock.iso(),
    showing_party_secret: {
      code: code.digits,
      purpose: code.purpose,
      deadline: new Date(code.deadline).toISOString(),
      qr_content_base64: picture.toString('base64'),
    },
  };
}
