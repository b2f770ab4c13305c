/*
 * Decides how the inbox labels, sorts and sorts out threads, messages, rides and pictures, as
 * functions that leave their input unchanged. The four label functions share one lookup and differ
 * in prefix and fallback. Sorting and the choice of a ride share timeOf, so a missing date has the
 * same meaning in both. Missing fields lead to a fallback, a null or a refusal rather than an
 * exception.
 */
import type {
  CommunicationPilotRide,
  CommunicationThread,
  CommunicationThreadMessage,
} from '../../core_api/endpoints/communication_api';
import { formatDate as formatDay, readMoment } from '../../localisation/dates';
import { knownText } from '../../localisation/known_text';
import type { AppLanguage } from '../../localisation/languages';
import type { TextKey, TranslateText } from '../../localisation/text_keys';
import type { PickedPhoto } from '../../platform/photo_library.types';

type Word = string | null | undefined;

/**
 * 21,600,000 ms are six hours.
 */
const RECENT_RIDE_MS = 21_600_000;
const LARGEST_IMAGE_BYTES = 8_388_608;

const normalizeEnumValue = (value: string) =>
  value
    .trim()
    .toLowerCase()
    .replace(/[\s-]+/g, '_');

/**
 * 'In-Review' becomes 'in_review' and is looked up as inbox.status.in_review; with no text there
 * it shows as 'in review'. The fallback replaces null and '', while a value of blanks alone ends
 * at the text for unknown.
 */
function translatedEnumLabel(t: TranslateText, prefix: string, value: Word, fallback: string): string {
  const word = normalizeEnumValue(value || fallback);
  return knownText(t, `${prefix}.${word}`) ?? (word.replaceAll('_', ' ') || t('inbox.unknown'));
}

export const statusLabel = (t: TranslateText, value: Word) => translatedEnumLabel(t, 'inbox.status', value, 'unknown');
export const priorityLabel = (t: TranslateText, value: Word) =>
  translatedEnumLabel(t, 'inbox.priority', value, 'normal');
export const senderLabel = (t: TranslateText, value: Word) => translatedEnumLabel(t, 'inbox.sender', value, 'system');
export const threadTypeLabel = (t: TranslateText, value: Word) =>
  translatedEnumLabel(t, 'inbox.threadType', value, 'support');

/** What has no readable time counts as the oldest. */
const timeOf = (value: Word) => readMoment(value)?.getTime() ?? 0;

export const newestThreadsFirst = (threads: readonly CommunicationThread[]): CommunicationThread[] =>
  [...threads].sort((a, b) => timeOf(b.updated_at || b.created_at) - timeOf(a.updated_at || a.created_at));

export const isReadOnly = (thread: CommunicationThread | null): boolean =>
  Boolean(thread?.subject?.startsWith('Onboarding Agent -'));

/**
 * Wider than isReadOnly: a thread recognised by its key alone is a notice without being read-only.
 */
export const isNotice = (thread: CommunicationThread): boolean =>
  isReadOnly(thread) || Boolean(thread.thread_key?.startsWith('onboarding:'));

export const isPilotThread = (thread: CommunicationThread | null): boolean =>
  Boolean(thread?.thread_key?.startsWith('pilot:'));

/** Null when nothing is unread. */
export function unreadBadge({ unread_count }: CommunicationThread): string | null {
  // Null becomes 0 and a word becomes NaN, which fails both comparisons, so neither yields a
  // badge.
  const count = Number(unread_count);
  return count > 99 ? '99+' : count > 0 ? String(count) : null;
}

/** Oldest first. `day` stands on the first message of each of the phone's calendar days. */
export function messagesByDay(messages: readonly CommunicationThreadMessage[], language: AppLanguage) {
  let before: string | null = null;
  return [...messages]
    .sort((a, b) => timeOf(a.created_at) - timeOf(b.created_at))
    .map((message) => {
      const moment = readMoment(message.created_at);
      const own = moment && formatDay(moment, language);
      // Comparing with the message before finds the first of a day only because the list is
      // already sorted. Messages without a readable time have no day, and none is shown for them.
      const day = own === before ? null : own;
      before = own;
      return { message, day };
    });
}

/** The server's first ride, when it runs or has just ended. */
export function preselectedRideId([ride]: readonly CommunicationPilotRide[], nowMs: number): string | null {
  const status = ride?.status?.toLowerCase() ?? '';
  const isRunning = ['accepted', 'driver_arrived', 'in_progress', 'ongoing'].includes(status);
  // An unreadable time counts as 0, which makes the difference far larger than the limit, so such
  // a ride isn't recent.
  const isRecent = status === 'completed' && nowMs - timeOf(ride?.updated_at || ride?.created_at) < RECENT_RIDE_MS;
  return isRunning || isRecent ? (ride?.id ?? null) : null;
}

/** The key of the text that says why a picture can't be evidence; null when it can. */
export function evidenceRefusalKey({ mimeType, fileSize }: PickedPhoto): TextKey | null {
  if (!/^image\/(jpeg|png|webp)$/i.test(mimeType ?? '')) return 'pilot.evidence.unsupported';
  // A picture of unknown size passes. Exactly 8,388,608 bytes is still allowed, one byte more is
  // not.
  return (fileSize ?? 0) > LARGEST_IMAGE_BYTES ? 'pilot.evidence.tooLarge' : null;
}
