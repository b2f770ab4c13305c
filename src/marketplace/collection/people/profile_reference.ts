// The text by which a person is named in an invitation. It grants nothing by itself.
import { UUID } from '../../discovery/map/market/map_answers';

const PREFIX = 'orva-profile:';
const USER_ID = new RegExp(`^${UUID}$`, 'i');

export const profileReference = (userId: string | null | undefined): string | null =>
  userId && USER_ID.test(userId) ? PREFIX + userId.toLowerCase() : null;

/** A pasted user id becomes a reference; all else stays as typed. */
export const normalizeProfileReference = (typed: string): string => profileReference(typed.trim()) ?? typed;

export function profileReferenceActor(typed: string): string | null {
  const text = typed.trim().toLowerCase();
  const userId = text.slice(PREFIX.length);
  return text.startsWith(PREFIX) && USER_ID.test(userId) ? userId : null;
}
