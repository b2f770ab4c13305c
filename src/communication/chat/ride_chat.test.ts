/*
 * Drives an open chat through fake sockets, fake timers and requests that each test settles by
 * hand, so that races can be played out in a chosen order. The first group checks loading,
 * polling, reconnecting and sending. The tests after it check the counting of unread messages and
 * the small text rules. The unread store is shared by all of them, so the ride is cleared after
 * each test.
 */
import { setAccessToken } from '../../core_api/core_client';
import { rideMessagesAPI } from '../../core_api/endpoints/ride_messages_api';
import { phone } from '../../test_kit/phone';
import { type FakeSocket, fakeSockets } from '../../test_kit/sockets';
import type { RideChatMessage } from './chat_message';
import { extractOtherPartyNameFromTitle, shortRideId } from './chat_rules';
import { createRideChat, onQuickReplySend, onSend, type RideChat, runRideChat } from './ride_chat';
import { useRideChatUnreadStore } from './ride_chat_unread_store';

/**
 * A request held open until the test answers or fails it.
 */
type Asked = { answer(reply: unknown): void; fail(error: Error): void };

/**
 * The number sets both id and time: `message(4)` is "m4", four seconds after the epoch, so a
 * higher number is a later message.
 */
const message = (second: number, more: Partial<RideChatMessage> = {}): RideChatMessage => ({
  id: `m${second}`,
  client_message_id: '',
  ride_id: 'ride',
  sender_role: 'driver',
  sender_user_id: '7',
  body: 'Hello',
  created_at: new Date(second * 1000).toISOString(),
  ...more,
});

const unread = useRideChatUnreadStore.getState;
afterEach(() => unread().clearRide('ride'));

describe('an open chat', () => {
  let chat: RideChat;
  let leave: () => void;
  let sockets: FakeSocket[];
  let loads: Asked[];
  let sends: Asked[];

  // Even 0 milliseconds is useful: it lets settled promises run their follow-up steps.
  const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
  const shown = () => chat.get().messages.map(({ id }) => id);
  const frame = (sent: object, more = {}) => ({ type: 'ride.chat_message', ride_id: 'ride', message: sent, ...more });
  // Each request is kept in the order it was made, so `loads[1]` is the second load.
  const heldIn = (asked: Asked[]) => () => new Promise((answer, fail) => asked.push({ answer, fail }));

  beforeEach(async () => {
    jest.useFakeTimers();
    setAccessToken('token');
    [sockets, loads, sends] = [fakeSockets(), [], []];
    // The mocks must stand before `runRideChat`, which makes the first load as it starts.
    jest.spyOn(rideMessagesAPI, 'list').mockImplementation(heldIn(loads));
    jest.spyOn(rideMessagesAPI, 'send').mockImplementation(heldIn(sends));
    chat = createRideChat('ride');
    leave = runRideChat(chat);
    await pass();
  });

  afterEach(() => {
    leave();
    jest.restoreAllMocks();
    jest.useRealTimers();
  });

  test('a load keeps what came on the socket meanwhile, and a slower, older one counts for nothing', async () => {
    // Heard before the socket has opened: "m1" doesn't appear in the lists expected below.
    sockets[0]?.hear(frame(message(1)));
    sockets[0]?.open();
    await pass();
    // Of these six just the first adds a row. The others are a repeat, another ride, another type,
    // a message without an id, and text that isn't JSON.
    for (const heard of [
      frame(message(4)),
      frame(message(4)),
      frame(message(5), { ride_id: 'another' }),
      frame(message(6), { type: 'ride.status' }),
      frame(message(7, { id: '' })),
      'not json',
    ]) {
      sockets[0]?.hear(heard);
    }
    // The second load, made when the socket opened, answers out of order: its messages are sorted,
    // and "m4" from the socket stays.
    loads[1]?.answer({ messages: [message(3), message(2)] });
    await pass();
    expect(shown()).toEqual(['m2', 'm3', 'm4']);
    // The first load answers last, and its empty list must not wipe the newer one.
    loads[0]?.answer({ messages: [] });
    await pass();
    expect(shown()).toEqual(['m2', 'm3', 'm4']);
    expect(unread()).toMatchObject({ openRideId: 'ride', lastReadAtByRideId: { ride: message(4).created_at } });
  });

  test('polls only while the socket is closed and the app in front, and holds one socket', async () => {
    // Counts the loads begun within four seconds after a change.
    const loadsDuring = async (change: () => void) => {
      loads.length = 0;
      change();
      await pass(4000);
      return loads.length;
    };
    // Two in four seconds is the plain polling with a closed socket. Opening it gives one load and
    // ends the polling; the background gives none.
    expect(await loadsDuring(() => {})).toBe(2);
    expect(await loadsDuring(() => sockets[0]?.open())).toBe(1);
    expect(await loadsDuring(() => phone.background())).toBe(0);
    expect(await loadsDuring(() => phone.foreground())).toBe(3);
    expect(await loadsDuring(() => sockets[1]?.open())).toBe(1);
    expect(sockets.map(({ isClosed }) => isClosed)).toEqual([true, false]);
    // Losing the replaced socket changes nothing, while losing the current one brings the polling
    // back.
    expect(await loadsDuring(() => sockets[0]?.lose())).toBe(0);
    expect(await loadsDuring(() => sockets[1]?.lose())).toBe(3);
    expect(await loadsDuring(leave)).toBe(0);
    expect([sockets.length, unread().openRideId]).toEqual([2, null]);
  });

  test('reads the list until it has come once since the socket opened, one read at a time', async () => {
    loads[0]?.fail(new Error('Request failed with status code 503'));
    sockets[0]?.open();
    await pass();
    loads[1]?.fail(new Error('Request failed with status code 503'));
    await pass(2000);
    expect([loads.length, chat.get().error]).toEqual([3, 'cantLoadMessages']);
    await pass(4000);
    // The third load is still unanswered, so four more seconds start no other.
    expect(loads).toHaveLength(3);
    loads[2]?.answer({ messages: [message(1)] });
    await pass(4000);
    // Once a load has succeeded with the socket open, no further one follows, and the error is
    // gone.
    expect([loads.length, shown(), chat.get().error]).toEqual([3, ['m1'], null]);
  });

  test('a send that times out gives its text back until it turns up, and locks the composer until a load gets through', async () => {
    sockets[0]?.open();
    chat.set({ composerText: ' At the gate ' });
    void onSend(chat);
    expect(chat.get().composerText).toBe('');
    // Typed while the first text is still on its way: on failure that text is put in front of it,
    // trimmed.
    chat.set({ composerText: 'in red' });
    sends[0]?.fail(new Error('timeout of 8000ms exceeded'));
    await pass();
    expect(chat.get()).toMatchObject({ composerText: 'At the gate in red', offline: true, error: 'youAreOffline' });
    // Offline, so this sends nothing and the count stays at one.
    await onSend(chat);
    expect(sends).toHaveLength(1);

    loads.length = 0;
    await pass(2000);
    loads[0]?.answer({ messages: [] });
    await pass();
    expect(chat.get()).toMatchObject({ offline: false, error: null });

    void onQuickReplySend(chat, 'Got it');
    // A refusal with 409 is no connection failure: the error shows, but the composer stays open,
    // and the quick reply isn't put into it.
    sends[1]?.fail(new Error('Request failed with status code 409'));
    await pass();
    expect(chat.get()).toMatchObject({ composerText: 'At the gate in red', offline: false, error: 'cantSendMessage' });

    // The payload of the first send is echoed in a message, which shows that it arrived after all.
    // Its text is then taken out of the composer and "in red" remains.
    const [, sent] = jest.mocked(rideMessagesAPI.send).mock.calls[0] ?? [];
    sockets[0]?.hear(frame(message(1, { sender_role: 'passenger', ...sent })));
    await pass();
    expect(chat.get().composerText).toBe('in red');
  });

  test('a quick reply goes out again only once it has been answered', async () => {
    for (const text of ['Got it', 'Got it', 'On my way']) void onQuickReplySend(chat, text);
    // The second "Got it" is held back while the first is unanswered; "On my way" is another text
    // and goes out.
    expect(sends).toHaveLength(2);
    sends[0]?.fail(new Error('Request failed with status code 409'));
    await pass();
    void onQuickReplySend(chat, 'Got it');
    expect(sends).toHaveLength(3);
  });
});

test('counts each new message of the driver once', () => {
  const countAfter = (heard: RideChatMessage) => {
    unread().onIncoming('ride', heard, { selfRole: 'passenger' });
    return unread().unreadByRideId.ride;
  };
  unread().markReadUpTo('ride', message(5).created_at);
  // An earlier time doesn't move the mark back: message 5 still counts as read below.
  unread().markReadUpTo('ride', message(2).created_at);
  // Each row gives a message and the total expected after it. The rows build on one another, so
  // their order matters.
  const heard = [
    [message(5), 0],
    [message(6), 1],
    [message(6), 1],
    [message(7, { sender_role: ' Passenger' }), 1],
    [message(8, { ride_id: 'another' }), 1],
    [message(9, { id: '' }), 2],
    [message(9, { id: '' }), 2],
    [message(9, { id: '', created_at: '' }), 2],
  ] as const;
  expect(heard.map(([one]) => countAfter(one))).toEqual(heard.map(([, count]) => count));

  // Adds 256 messages, from 2 to 258. Message 6 is then counted a second time, which makes 259.
  for (let second = 100; second < 356; second++) countAfter(message(second));
  expect(countAfter(message(6))).toBe(259);
  unread().setChatOpen('ride');
  // With the chat open a new message is read at once: the count is 0 and the mark moves to its
  // time.
  expect([countAfter(message(400)), unread().lastReadAtByRideId.ride]).toEqual([0, message(400).created_at]);
});

test('reads the name from a title and shortens a long ride id', () => {
  // The cut is at the first dot, so "A · B" stays whole; a title without a dot is taken as the
  // name itself.
  const titles = ['Messages · Daler ', 'MESSAGES', 'Чат · A · B', 'Daler', ''];
  expect(titles.map(extractOtherPartyNameFromTitle)).toEqual(['Daler', '', 'A · B', 'Daler', '']);
  // Ten characters stay as they are; eleven are cut to the first eight and an ellipsis.
  expect(['0123456789', '01234567890', ''].map(shortRideId)).toEqual(['0123456789', '01234567…', '—']);
});
