/*
 * Checks how odd counts are tidied and how the total follows.
 */
import { useInboxUnreadStore } from './inbox_unread_store';

test('counts what can be read as a count, and forgets a thread that was read', () => {
  const inbox = useInboxUnreadStore.getState;
  const counts = [3, '3', 2.7, 0.5, -1, 'many', null];
  inbox().setThreads([...counts.map((unread_count, id) => ({ id, unread_count })), { unread_count: 1 }]);
  // The thread without an id adds its 1 to the total only: 3 + 3 + 2 + 1.
  expect(inbox().unreadByThreadId).toEqual({ 0: 3, 1: 3, 2: 2 });
  expect(inbox().totalUnread).toBe(9);

  inbox().markThreadRead('3');
  expect(inbox().totalUnread).toBe(9);
  inbox().markThreadRead(' 1 ');
  // Summed anew from the stored counts, 3 + 2, without that extra 1.
  expect(inbox().totalUnread).toBe(5);
});
