/*
 * Runs the store of an inbox thread, and in one test its screen, against a local service whose
 * answers can be dropped, refused or held back. A test creates a thread on the bench, opens a
 * store on it and drives that with the functions of `inbox_thread`. It then compares the store's
 * state with what the service holds, since after a lost answer the two disagree. A switch has to
 * be set before the call that it is meant for, and one match uses it up unless `times` says
 * otherwise. Pilot threads rely on an intent id against duplicates, support threads on a look at
 * the thread after a failure.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { addMessage, threadsOf } from '../../../local_service/communication/threads';
import { isCoreAddress } from '../../core_api/addresses';
import { getApiBaseUrl, setAccessToken } from '../../core_api/core_client';
import { communicationAPI } from '../../core_api/endpoints/communication_api';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { photoLibrary } from '../../platform/photo_library';
import { drawRoute } from '../../test_kit/render';
import { rideScreenBench } from '../../test_kit/ride_screen';
import { slowThread } from '../../test_kit/slow_thread';
import { createInboxList, loadInbox } from '../inbox/inbox_list';
import { useInboxUnreadStore } from '../inbox/inbox_unread_store';
import {
  changeReply,
  chooseRide,
  createInboxThread,
  type InboxThread,
  loadThread,
  pickEvidenceImage,
  sendReply,
} from './inbox_thread';
import { PassengerInboxThreadScreen } from './inbox_thread_screen';

// The icons draw nothing here. Jest lifts this call above the imports, so the screen already gets
// the replacement when it loads.
jest.mock('@expo/vector-icons/MaterialIcons', () => () => null);

const bench = rideScreenBench();
/**
 * Asks the service anew at each call, so it shows what has arrived there and not what the app has
 * read.
 */
const served = () => threadsOf(bench.world(), bench.passengerId());
const ownMessages = () => served()[0]?.messages.filter(({ sender_role }) => sender_role === 'passenger');
/**
 * The service still carries the request out and stores the message; only the reply is dropped,
 * which the app can't tell from a request that never arrived.
 */
const loseNextAnswer = () => bench.world().switches.add({ match: 'POST /api/communication/*', dropReply: true });

/**
 * The load matters: `sendReply` takes an intent id only when the thread in the store is a pilot
 * thread, and the load also preselects the ride.
 */
async function openPilotThread() {
  await bench.order('accepted');
  bench.run('pilot');
  const open = createInboxThread(served()[0]?.id ?? '');
  await loadThread(open, 'initial');
  return open;
}

// The failed send leaves its intent id in the store, and the resend goes out under the same one,
// so the service keeps a single message.
test('a pilot reply whose answer was lost arrives once, and a changed one is another message', async () => {
  const open = await openPilotThread();
  changeReply(open, { replyText: 'The map froze' });
  await pickEvidenceImage(open);
  loseNextAnswer();
  await sendReply(open);
  expect(open.get()).toMatchObject({ sendFailed: true, error: { key: 'pilot.evidence.failed' }, busy: false });
  // A double press: the first call sets `busy` before it waits for anything, so the second returns
  // without a request.
  await Promise.all([sendReply(open), sendReply(open)]);
  expect(open.get()).toMatchObject({ sendFailed: false, replyText: '', pickedImage: null });
  expect(ownMessages()).toMatchObject([
    { body: 'The map froze', related_ride_id: bench.rideId(), attachment_url: expect.any(String) },
  ]);

  // New text drops the old intent. After the lost answer the choice of no ride drops it once more,
  // so "Again" is stored twice, with the ride and without: three messages in all.
  changeReply(open, { replyText: 'Again' });
  loseNextAnswer();
  await sendReply(open);
  chooseRide(open, null);
  await sendReply(open);
  expect(ownMessages()?.map(({ related_ride_id }) => related_ride_id)).toEqual([bench.rideId(), bench.rideId(), null]);
  // The reload after the send reads the pilot rides again, and would preselect one if
  // `isRideChosen` didn't hold it back.
  expect(open.get().relatedRideId).toBeNull();
});

/**
 * Unlike a lost answer, a refused request leaves nothing in the service.
 */
const refuse = (match: string) => bench.world().switches.add({ match, refuse: { status: 503 } });
const REPLIES = 'POST /api/communication/*';
const READS = 'GET /api/communication/my/inbox/*';

/**
 * Not loaded yet, so that a test can also send before the first read. The opening is put two
 * minutes back, which lets a message dated one minute ago count as written since then.
 */
async function openSupportThread() {
  await bench.order('accepted');
  bench.run('support_answers');
  return { ...createInboxThread(served()[0]?.id ?? ''), openedAtMs: Date.now() - 120_000 };
}

// The store still holds the thread as it was before support ended it; the reply goes out all the
// same, and it is the service that sets the status back to open.
test('a reply to a conversation that support has ended opens it again', async () => {
  const open = await openSupportThread();
  await loadThread(open, 'initial');
  bench.run('support_answers', { resolve: true });
  changeReply(open, { replyText: 'It is still missing' });
  await sendReply(open);
  expect([open.get().sendFailed, served()[0]?.status, ownMessages()?.length]).toEqual([false, 'open', 1]);
});

/** The request arrives, and neither its answer nor the look after it comes back. */
async function sendUnheard(open: InboxThread): Promise<void> {
  // Both switches are needed: with the reads working, the look after the failure would find the
  // message and the send would pass as done.
  loseNextAnswer();
  refuse(READS);
  await sendReply(open);
}

test('a reply to support that arrived is not offered to be sent again when its answer was lost', async () => {
  const open = await openSupportThread();
  await loadThread(open, 'initial');
  // The same words twice: after the first round the reload puts that message among the held ones,
  // so the second look can't take it for the new reply.
  for (const replyText of ['It is blue', 'It is blue']) {
    changeReply(open, { replyText });
    loseNextAnswer();
    await sendReply(open);
    expect(open.get()).toMatchObject({ sendFailed: false, error: null, replyText: '' });
  }
  expect(ownMessages()).toHaveLength(2);

  // This time nothing arrives. Two messages with these words are in the thread, but both were held
  // at the press, so neither the look nor the later poll may count them.
  changeReply(open, { replyText: 'It is blue' });
  refuse(REPLIES);
  await sendReply(open);
  await loadThread(open, 'poll');
  expect(open.get()).toMatchObject({ sendFailed: true, replyText: 'It is blue', error: { key: 'inbox.sendFailed' } });
});

// Support replies carry no intent id, so the service can't tell a resend from a new reply. The
// second press therefore leaves a second message.
test('each press sends a reply to support, whatever became of the one before it', async () => {
  const open = await openSupportThread();
  await loadThread(open, 'initial');
  changeReply(open, { replyText: 'Yes' });
  await sendUnheard(open);
  expect(open.get()).toMatchObject({ sendFailed: true, replyText: 'Yes' });
  await sendReply(open);
  expect(open.get()).toMatchObject({ sendFailed: false, replyText: '' });
  expect(ownMessages()).toHaveLength(2);
});

test.each([
  ['poll', true, 'Yes', ''],
  ['refresh', true, 'Yes', ''],
  ['poll', true, 'Yes, it is', 'Yes, it is'],
  // Opened without a network.
  ['poll', false, 'Yes', ''],
] as const)(
  'a %s that shows a reply takes back that it failed (read before: %s, then in the field: %s)',
  async (mode, isRead, typed, left) => {
    const open = await openSupportThread();
    if (isRead) await loadThread(open, 'initial');
    changeReply(open, { replyText: 'Yes' });
    await sendUnheard(open);
    // The next press is a minute later, and never leaves.
    Object.assign(ownMessages()?.at(-1) ?? {}, { created_at: new Date(Date.now() - 60_000).toISOString() });
    // This look can read the thread again but finds only the message from 60 seconds ago, beyond
    // the 2 seconds allowed for the clock, so the press is told as failed. The later read has a
    // wider limit: what wasn't held at the press, or, in a thread never read, what came since it
    // was opened.
    refuse(REPLIES);
    await sendReply(open);
    expect(open.get()).toMatchObject({ sendFailed: true, error: { key: 'inbox.sendFailed' } });
    // Typing clears `sendFailed` but keeps `unheard`. The read can still take the error back,
    // while "Yes, it is" stays whole because it is no longer the text that was sent.
    if (typed !== 'Yes') changeReply(open, { replyText: typed });
    await loadThread(open, mode);
    expect(open.get()).toMatchObject({ sendFailed: false, error: null, replyText: left });
    expect(ownMessages()).toHaveLength(1);
  },
);

test('a reply that never arrived stays in its field, also when the same words came last week', async () => {
  const open = await openSupportThread();
  const [thread] = served();
  // With nothing read there are no held ids to rule this message out. Only its time does, as it
  // lies before the opening of the thread.
  if (thread) addMessage(bench.world(), thread, 'passenger', 'Any news?', { created_at: '2026-01-05T10:00:00Z' });
  // Before the conversation has been read.
  changeReply(open, { replyText: 'Any news?' });
  refuse(REPLIES);
  await sendReply(open);
  await loadThread(open, 'poll');
  expect(open.get()).toMatchObject({ sendFailed: true, replyText: 'Any news?' });
});

// The initial load is read 1, the slow poll 2 and the reload after the reply 3. When 2 comes in
// last it is below the shown 3 and is dropped.
test('a read from before a reply does not take its message away again', async () => {
  const open = await openSupportThread();
  await loadThread(open, 'initial');
  const slow = slowThread();
  const poll = loadThread(open, 'poll');
  await slow.answered;
  changeReply(open, { replyText: 'It is blue' });
  await sendReply(open);
  slow.arrive();
  await poll;
  expect(open.get().messages.at(-1)).toMatchObject({ body: 'It is blue' });
});

test('the ride of a pilot reply is found by a later poll when its first read fails', async () => {
  // Set before the thread is opened, because the first load already asks for the rides. That
  // failure is swallowed and leaves `pilotRides` null, which is what makes a poll ask again.
  bench.world().switches.add({ match: 'GET /api/communication/my/inbox/*/pilot-rides', refuse: { status: 503 } });
  const open = await openPilotThread();
  expect(open.get()).toMatchObject({ pilotRides: null, relatedRideId: null });
  await loadThread(open, 'poll');
  expect(open.get().relatedRideId).toBe(bench.rideId());
});

test('a poll with nothing new leaves the messages as they are drawn', async () => {
  const open = await openPilotThread();
  await loadThread(open, 'poll');
  const { messages } = open.get();
  await loadThread(open, 'poll');
  expect(messages.length).toBeGreaterThan(0);
  // `toBe` compares the array itself: equal content must keep the old array, not just an equal
  // one.
  expect(open.get().messages).toBe(messages);
  const [thread] = served();
  if (thread) addMessage(bench.world(), thread, 'agent', 'One more');
  await loadThread(open, 'poll');
  expect(open.get().messages.at(-1)).toMatchObject({ body: 'One more' });
});

test('a failed poll keeps the thread; a sign-out empties it and the counts', async () => {
  const open = await openPilotThread();
  bench.run('support_answers');
  bench.world().switches.add({ match: 'GET /api/communication/my/inbox/*', refuse: { status: 503 } });
  await loadThread(open, 'poll');
  expect(open.get()).toMatchObject({ error: null, messages: [{ sender_role: 'admin' }] });

  await loadInbox(createInboxList(), 'initial');
  expect(useInboxUnreadStore.getState().totalUnread).toBe(1);
  // Holds both reads, the thread's and the inbox's, so that the sign-out falls between request and
  // answer.
  const held = bench.world().switches.hold({ match: 'GET /api/communication/*', times: 2 });
  const loads = [loadThread(open, 'poll'), loadInbox(createInboxList(), 'initial')];
  // Without this wait the token could be gone before the requests had left under the old session.
  await held.arrived;
  setAccessToken(null);
  held.release();
  await Promise.all(loads);
  expect([open.get().thread, open.get().messages, useInboxUnreadStore.getState().totalUnread]).toEqual([null, [], 0]);
});

test('a token that the requests of a thread renew takes away neither the thread nor the reply or the photo', async () => {
  const open = await openPilotThread();
  const renewWith = (match: string) => bench.world().switches.add({ match, expireTokens: true });
  renewWith('GET /api/communication/my/inbox/*');
  await loadThread(open, 'poll');
  expect(open.get().thread).not.toBeNull();

  // The tokens expire and are renewed while the permission is being asked, after
  // `pickEvidenceImage` has noted whose session it is. A renewal must still count as the same
  // person, or the photo would be dropped.
  const picked = jest.spyOn(photoLibrary, 'requestPermission').mockImplementationOnce(async () => {
    bench.run('expire_tokens');
    await loadThread(open, 'poll');
    return true;
  });
  await pickEvidenceImage(open);
  picked.mockRestore();
  expect(open.get().pickedImage).not.toBeNull();

  changeReply(open, { replyText: 'The map froze', pickedImage: null });
  renewWith('POST /api/communication/*');
  await sendReply(open);
  // The list must have exactly two entries, so the request that is repeated after the renewal has
  // left one message.
  expect(open.get()).toMatchObject({ replyText: '', sendFailed: false, messages: [{}, { body: 'The map froze' }] });
});

test('what is typed while a reply is on its way stays, without the part that was sent', async () => {
  const open = await openPilotThread();
  // What was sent is cut off only where the field still begins with it: 13 characters go from "The
  // map froze near the bridge", then the leading space. "It works again" has no such beginning and
  // stays whole.
  for (const [typed, left] of [
    ['The map froze', ''],
    ['The map froze near the bridge', 'near the bridge'],
    ['It works again', 'It works again'],
  ] as const) {
    changeReply(open, { replyText: 'The map froze' });
    const held = bench.world().switches.hold({ match: 'POST /api/communication/*' });
    const sending = sendReply(open);
    // The reply has left with its own text by now, so the change below can only touch the next
    // one.
    await held.arrived;
    changeReply(open, { replyText: typed });
    held.release();
    await sending;
    expect(open.get().replyText).toBe(left);
  }
});

// A successful poll clears the error only under the key of a failed load. A pilot reply leaves no
// `unheard`, so its failure stands although the message is in the thread.
test('a thread that comes with a poll takes away the word that it could not be read, but not that a reply failed', async () => {
  const open = await openPilotThread();
  bench.world().switches.add({ match: 'GET /api/communication/my/inbox/*', refuse: { status: 503 } });
  await loadThread(open, 'refresh');
  expect(open.get().error).not.toBeNull();
  await loadThread(open, 'poll');
  expect(open.get().error).toBeNull();

  changeReply(open, { replyText: 'Hello' });
  loseNextAnswer();
  await sendReply(open);
  await loadThread(open, 'poll');
  expect(open.get().error).not.toBeNull();
});

test('a half-written reply does not follow into another thread, and a notice takes no reply', async () => {
  await bench.order('accepted');
  await communicationAPI.createSupportReport({ subject: 'A lost bag', body: 'It is blue.' });
  await communicationAPI.createSupportReport({ subject: 'A receipt', body: 'For Monday.' });
  bench.run('notice', { notice: 'documents' });
  const [bag = '', receipt = '', notice = ''] = served().map(({ id }) => id);
  // Changes the parameter of the mounted route, as when another thread is opened over this one.
  const show = (threadId: string) => act(async () => passengerNavigationRef.setParams({ threadId }));

  await drawRoute('PassengerInboxThreadScreen', PassengerInboxThreadScreen, { threadId: bag });
  fireEvent.changeText(await screen.findByLabelText('Write a message'), 'With a red strap');
  expect(screen.getByLabelText('Write a reply')).toBeVisible();
  await show(receipt);
  expect(screen.queryByText('It is blue.')).toBeNull();
  expect((await screen.findByLabelText('Write a message')).props.value).toBe('');
  await show(notice);
  // The reply field is missing during loading too, so its absence means something only once the
  // notice is drawn.
  await screen.findByText('New');
  expect(screen.queryByLabelText('Write a message')).toBeNull();
  screen.unmount();
});

test('only scheme, host and port of the core API may see the session', () => {
  const { origin, hostname, host } = new URL(getApiBaseUrl());
  // In turn another scheme, another port, the core's origin as mere user info before the host
  // `other.test`, the origin with more text joined on, and a path without a host. A comparison by
  // prefix would let the third and fourth through.
  const foreign = [
    `https://${host}/a`,
    `http://${hostname}:1/a`,
    `${origin}@other.test/a`,
    `${origin}.other.test`,
    '/a',
  ];
  expect([`${origin}/uploads/a`, ...foreign].filter(isCoreAddress)).toEqual([`${origin}/uploads/a`]);
});
