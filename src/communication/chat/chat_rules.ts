import { failureMessage } from '../../core_api/api_failure';
import { formatWeekdayTime, readMoment } from '../../localisation/dates';
import type { AppLanguage } from '../../localisation/languages';
import { compareChatTimes, type RideChatMessage } from './chat_message';

/** The driver's name in a title such as "Messages · Daler"; empty when it names nobody. */
export function extractOtherPartyNameFromTitle(title: string): string {
  const name = title.slice(title.indexOf('·') + 1).trim();
  return name.toLowerCase() === 'messages' ? '' : name;
}

/** When a chat began, in the words of its reader; empty for what is no time. */
export function formatChatTimestamp(value: string | undefined, language: AppLanguage = 'en'): string {
  const moment = readMoment(value);
  return moment ? formatWeekdayTime(moment, language) : '';
}

export const shortRideId = (rideId: string): string => (rideId.length > 10 ? `${rideId.slice(0, 8)}…` : rideId || '—');

export const isOfflineLike = (error: unknown): boolean => /network|timeout/i.test(failureMessage(error));

/** Oldest first; of two messages with one id the earlier in the list stays. */
export function mergeChatMessages(
  held: readonly RideChatMessage[],
  added: readonly RideChatMessage[],
): RideChatMessage[] {
  const ids = new Set(held.map(({ id }) => id));
  const fresh = added.filter(({ id }) => !ids.has(id) && ids.add(id));
  return [...held, ...fresh].sort((a, b) => compareChatTimes(a.created_at, b.created_at));
}
