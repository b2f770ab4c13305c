// The text by which a person is named in an invitation. It grants nothing by itself.
import { idInAnyCase } from '../../runtime/core/path_forms';

const PREFIX = 'orva-profile:';

export const profileReference = (userId: string | null | undefined): string | null =>
  userId && idInAnyCase.test(userId) ? PREFIX + userId.toLowerCase() : null;

/** A pasted user id becomes a reference; all else stays as typed. */
export const normalizeProfileReference = (typed: string): string => profileReference(typed.trim()) ?? typed;

export function profileReferenceActor(typed: string): string | null {
  const text = typed.trim().toLowerCase();
  const userId = text.slice(PREFIX.length);
  return text.startsWith(PREFIX) && idInAnyCase.test(userId) ? userId : null;
}
