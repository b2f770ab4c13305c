/*
 * Pins the edge cases of the inbox rules: odd spellings and missing values, the order of threads
 * and messages, and the limits of time and size. The present moment is passed in as a number, so
 * no case depends on the clock. The tables at the end set values right on a limit beside values
 * just past it.
 */
import { translate } from '../../localisation/translate';
import {
  evidenceRefusalKey,
  isNotice,
  messagesByDay,
  newestThreadsFirst,
  preselectedRideId,
  statusLabel,
  unreadBadge,
} from './inbox_rules';

test('labels, badges and tabs of a thread', () => {
  const t = (key: string) => translate('en', key);
  // 'In-Review' has no text of its own in the catalogue, so its normalised word is shown with a
  // space. The blank status normalises to nothing and ends at 'Unknown'.
  expect(['OPEN', 'In-Review', null, ' '].map((status) => statusLabel(t, status))).toEqual([
    'Open',
    'in review',
    'Unknown',
    'Unknown',
  ]);
  const counts = [150, 99, '3', 0, -1, 'many', null];
  expect(counts.map((unread_count) => unreadBadge({ unread_count }))).toEqual([
    '99+',
    '99',
    '3',
    null,
    null,
    null,
    null,
  ]);
  const threads = [
    { thread_key: 'onboarding:1' },
    { subject: 'Onboarding Agent - Document update' },
    { subject: ' Onboarding Agent - Document update' },
    { subject: 'Finance Agent - Welcome Bonus' },
  ];
  expect(threads.map(isNotice)).toEqual([true, true, false, false]);
});

test('threads stand newest first, messages oldest first under their days', () => {
  const threads = [
    { id: 'a' },
    { id: 'b', created_at: '2026-05-02' },
    { id: 'c' },
    { id: 'd', updated_at: '2026-05-03' },
  ];
  // 'a' and 'c' have no time, count as equal and keep their order behind the dated ones.
  expect(newestThreadsFirst(threads).map(({ id }) => id)).toEqual(['d', 'b', 'a', 'c']);
  const messages = ['2026-05-06T00:01', '2026-05-05T09:00', '2026-05-05T23:59'].map((created_at) => ({ created_at }));
  expect(messagesByDay(messages, 'en').map(({ day }) => day)).toEqual(['May 5, 2026', null, 'May 6, 2026']);
});

// Six hours before noon is 06:00: a ride completed at 06:01 still counts, one at exactly 06:00
// doesn't. 'lately' is preferred to created_at and, being unreadable, counts as the oldest.
test.each([
  [{ status: 'in_progress' }, 'first'],
  [{ status: 'Completed', updated_at: '2026-05-05T06:01:00Z' }, 'first'],
  [{ status: 'completed', updated_at: '2026-05-05T06:00:00Z' }, null],
  [{ status: 'completed', updated_at: 'lately', created_at: '2026-05-05T11:00:00Z' }, null],
  [{ status: 'cancelled', updated_at: '2026-05-05T11:00:00Z' }, null],
])('at noon the first ride %j preselects %s', (first, id) => {
  // The second ride is running in every case, yet it is never chosen.
  const rides = [
    { id: 'first', ...first },
    { id: 'second', status: 'accepted' },
  ];
  expect(preselectedRideId(rides, Date.parse('2026-05-05T12:00:00Z'))).toBe(id);
});

test.each([
  ['IMAGE/PNG', 8_388_608, null],
  ['image/webp', null, null],
  ['image/jpeg', 8_388_609, 'pilot.evidence.tooLarge'],
  ['image/gif', 10, 'pilot.evidence.unsupported'],
  [null, 10, 'pilot.evidence.unsupported'],
])('a picture of type %s and %s bytes is refused with %s', (mimeType, fileSize, key) => {
  expect(evidenceRefusalKey({ uri: 'file:///a', fileName: null, mimeType, fileSize })).toBe(key);
});
