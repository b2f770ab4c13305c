/*
 * Defines the codes that one party shows and the other enters, from the shape of the server's
 * replies to the proof that is sent back. Entered text is checked on the phone first, and whatever
 * goes wrong there or later is sorted into three kinds that the wording is chosen by.
 */
import { z } from 'zod';
import { failureDetail, failureStatus } from '../../../core_api/api_failure';
import { instantOf } from '../../../localisation/dates';
import { fieldsOf } from '../../../toolkit/lenient_values';

export type HandoffCodePurpose =
  'PAIR_MEETING' | 'MONEY_RECEIPT' | 'GOODS_RECEIPT' | 'PICKUP_AUTHORIZATION' | 'FINAL_DELIVERY_RECEIPT';

/**
 * Loose, so fields beyond these two survive parsing.
 */
export const purposeChallengeSchema = z.looseObject({ challenge_id: z.string(), state: z.string() });
export type PurposeChallenge = z.infer<typeof purposeChallengeSchema>;

export const isAwaiting = (challenge: PurposeChallenge | null | undefined): boolean => challenge?.state === 'AWAITING';

/** Held in memory while it is shown; never stored or logged. */
export const shownSecretSchema = z.object({
  code: z.string(),
  qr_content_base64: z.string().nullish(),
  deadline: z.string().nullish(),
  purpose: z.string().nullish(),
});
export type ShownSecret = z.infer<typeof shownSecretSchema>;

export const showReplySchema = z.object({ showing_party_secret: shownSecretSchema });

export type PurposeCodeProof = { code: string; challenge_id: string };

/**
 * The longest text that `handoffCode` accepts has 72 characters, for FINAL_DELIVERY_RECEIPT, so
 * this leaves room to spare.
 */
export const LONGEST_CODE_TEXT = 160;

export const isSixDigits = (text: string): boolean => /^[0-9]{6}$/.test(text);

/** Takes six typed digits, or the text of a QR picture that was made for exactly this purpose and challenge. */
export function handoffCode(text: string, purpose: HandoffCodePurpose, challengeId: string): PurposeCodeProof {
  const lead = `ORVA2:${purpose}:${challengeId}:`;
  // The lead is cut off only if purpose and challenge both match. Otherwise the whole text goes on
  // to the digit check and fails there, so a QR code for goods can't confirm money.
  const code = /^[0-9a-f-]{36}$/.test(challengeId) && text.startsWith(lead) ? text.slice(lead.length) : text;
  if (!isSixDigits(code)) throw new Error('PURPOSE_CODE_INVALID');
  return { code, challenge_id: challengeId };
}

export type CodeEntryFailure = 'invalid' | 'notCompleted' | 'cashDeclaration';

export function codeEntryFailure(error: unknown): CodeEntryFailure {
  if (error instanceof Error && ['PURPOSE_CODE_INVALID', 'CODE_REJECTED'].includes(error.message)) return 'invalid';
  const detail = failureDetail(error);
  // The detail comes either as the bare code or as an object with a `code` field.
  const code = typeof detail === 'string' ? detail : fieldsOf(detail).code;
  const isCashStale = failureStatus(error) === 409 && code === 'ZEMRA_PURCHASING_CASH_DECLARATION_STALE';
  return isCashStale ? 'cashDeclaration' : 'notCompleted';
}

/** Zero for a deadline that has passed or can't be read. */
export const showingTimeMs = ({ deadline }: ShownSecret, now: number, longestMs: number): number =>
  Math.max(0, Math.min(longestMs, instantOf(deadline) - now)) || 0;
