import { listenersOf } from '../../../local_service/communication/ride_chat';
import { answerInRideCheck } from '../../../local_service/communication/ride_check';
import { addMessage, type Thread, threadsOf } from '../../../local_service/communication/threads';
import { useRideChatUnreadStore } from '../../communication/chat/ride_chat_unread_store';
import { loadLanguageTexts, translate } from '../../localisation/translate';
import { files } from '../../platform/files';
import { pause, until } from '../../test_kit/home_screen';
import { phone } from '../../test_kit/phone';
import { type OpenRide, rideScreenBench } from '../../test_kit/ride_screen';
import { slowThread } from '../../test_kit/slow_thread';
import { openRideChat, openRideChatFromToast } from '../room/ride_chat';
import {
  confirmCloseEmergencyThread,
  hideRideCheck,
  loadEmergencyThread,
  sendEmergencyReply,
  sendRideCheckDecision,
  takeEmergencyPhoto,
} from './ride_check';
import { isOpenRideCheckOf, shownRideCheckChannel } from './ride_check_rules';
import { confirmPassengerSos, sharePassengerRide } from './sos';

const bench = rideScreenBench();
const unverified = { account: '+12695550101' };
const threads = () => threadsOf(bench.world(), bench.passengerId());
const loseNextAnswer = () => bench.world().switches.add({ match: 'POST /api/communication/*', dropReply: true });
const refuseNext = () => bench.world().switches.add({ match: 'POST /api/communication/*', refuse: { status: 503 } });

/** The title of the dialog that comes next, which is closed with the button. */
async function answerDialog(button = 'OK'): Promise<string | undefined> {
  await until(() => phone.dialogs.current());
  const title = phone.dialogs.current()?.title;
  phone.dialogs.press(button);
  return title;
}

async function tick({ ride }: OpenRide): Promise<void> {
  await until(() => !ride.work.emergencyThreadLoadInFlight);
  await loadEmergencyThread(ride, () => true);
}

async function openCheck(channel: string): Promise<OpenRide> {
  const screen = await bench.open('in_progress');
  bench.run('ride_check', { channel });
  await tick(screen);
  return screen;
}

test('an unverified passenger is refused the chat but not the SOS, which goes out once and tells its outcome', async () => {
  const { ride, toasts, opened } = await bench.open('in_progress', unverified);
  openRideChat(ride);
  expect([toasts.map(({ kind }) => kind), opened]).toEqual([['auth'], []]);

  refuseNext();
  confirmPassengerSos(ride);
  expect([await answerDialog('Send SOS'), await answerDialog()]).toEqual(['Send SOS?', 'SOS failed']);

  confirmPassengerSos(ride);
  confirmPassengerSos(ride);
  phone.dialogs.press('Send SOS');
  confirmPassengerSos(ride);
  expect(phone.dialogs.current()).toBeNull();
  await until(() => phone.dialogs.current());
  expect(phone.dialogs.current()?.message).toMatch(`immediately.\nCase: ${threads()[0]?.id}`);
  const reports = threads()[0]?.messages.filter(({ sender_role }) => sender_role === 'passenger');
  expect(reports?.map(({ body }) => body.split('\n').slice(1, -1))).toEqual([
    [
      `Ride ID: ${bench.rideId()}`,
      'Ride status: in_progress',
      `Driver: ${bench.served().driver?.fullName.split(' ')[0]}`,
      'Current destination: East Street 40',
    ],
  ]);
});

test('SOS, sharing and the ride check belong to the trip alone', async () => {
  const screen = await bench.open('driver_arrived');
  bench.run('ride_check', { channel: 'operational_stuck' });
  await tick(screen);
  confirmPassengerSos(screen.ride);
  await sharePassengerRide(screen.ride);
  expect([phone.dialogs.current(), phone.handedOver.shared, screen.ride.get().emergencyThread]).toEqual([
    null,
    [],
    null,
  ]);

  bench.run('ride_next');
  await screen.reaches((s) => s.emergencyThread);
  await sharePassengerRide(screen.ride);
  expect(phone.handedOver.shared[0]?.message).toMatch(/^\w+ ride \S+\. Driver: \w+\. Destination: East Street 40\.$/);
  bench.run('ride_next');
  await screen.reaches((s) => s.phase === 'completed');
  expect(screen.ride.get().emergencyThread).toBeNull();
});

test('a late driver is a matter for operations before the trip already', async () => {
  await bench.order('accepted');
  bench.run('ride_check', { channel: 'operational_driver_delay' });
  const screen = bench.reopen();
  await screen.reaches((s) => shownRideCheckChannel(s) === 'operational_driver_delay');
});

test.each([
  [{}, true],
  [{ thread_key: ' RIDE:7:passenger:SOS', priority: 'normal', thread_type: 'Emergency' }, true],
  [{ thread_key: 'ride:7:passenger:operational_gps_anomaly' }, false],
  [{ thread_key: 'ride:7:driver:sos' }, false],
  [{ thread_key: 'ride:passenger:sos' }, false],
  [{ related_ride_id: '8' }, false],
  [{ status: 'Resolved' }, false],
  [{ priority: 'normal' }, false],
])('a thread with %j is the ride check: %s', (change, is) => {
  const thread = { thread_key: 'ride:7:passenger:operational_stuck', related_ride_id: '7', priority: 'emergency' };
  expect(isOpenRideCheckOf('7', { ...thread, ...change })).toBe(is);
});

test('an operational check is shown without another notice over it, hides until its next message and goes with a decision', async () => {
  const screen = await openCheck('operational_driver_delay');
  const { ride, toasts } = screen;
  hideRideCheck(ride);
  await tick(screen);
  expect([shownRideCheckChannel(ride.get()), toasts.map(({ title }) => title)]).toEqual([null, []]);
  bench.run('ride_check');
  await tick(screen);
  expect(shownRideCheckChannel(ride.get())).toBe('operational_driver_delay');

  refuseNext();
  await sendRideCheckDecision(ride, 'cancel_ride');
  expect([await answerDialog(), ride.get().emergencyThread?.id]).toEqual(['Request not sent', threads()[0]?.id]);
  await Promise.all([sendRideCheckDecision(ride, 'find_new_driver'), sendRideCheckDecision(ride, 'cancel_ride')]);
  expect([ride.get().emergencyThread, toasts.at(-1)?.title]).toEqual([null, 'Driver-change request sent']);
  const requests = () => threads()[0]?.messages.filter(({ message_kind }) => message_kind === 'event');
  expect(requests()).toHaveLength(1);
  bench.run('ride_check');
  await tick(screen);
  await sendRideCheckDecision(ride, 'cancel_ride');
  expect(requests()).toHaveLength(2);
});

describe('what operations wrote before they closed a check', () => {
  const told = { title: 'Ride check closed', message: 'Leave the car.' };
  const readDialogs = () => {
    const shown: object[] = [];
    for (let dialog = phone.dialogs.current(); dialog; dialog = phone.dialogs.current()) {
      shown.push(dialog);
      phone.dialogs.press('OK');
    }
    return shown;
  };
  const says = (role: string, body: string) => () => void addMessage(bench.world(), threads()[0] as Thread, role, body);
  const order = says('admin', 'Leave the car.');
  const close = () => void Object.assign(threads()[0] ?? {}, { status: 'resolved' });
  const open = () => void bench.run('ride_check', { channel: 'sos' });
  const minutesPass = () => bench.world().clock.advance(120_000);
  const police = says('admin', 'The police wait there.');
  const both = { ...told, message: 'Leave the car.\n\nThe police wait there.' };
  const reads = (fault: object) => () =>
    void bench.world().switches.add({ match: 'GET /api/communication/my/inbox/*', ...fault });
  const loseRead = reads({ dropReply: true });
  const loseBothReads = reads({ dropReply: true, times: 2 });
  const openAndCloseAnother = () => {
    bench.run('ride_check', { channel: 'operational_stuck' });
    const another = threads().at(-1) as Thread;
    addMessage(bench.world(), another, 'admin', 'The car moves again.');
    another.status = 'resolved';
  };

  test.each<[string, (() => void)[][], object[]]>([
    ['is told, though the panel never showed the check', [[open, order, close]], [told]],
    ['is told, though the panel never showed it', [[open], [order, close]], [told]],
    ['is told, though the panel has shown it', [[open], [order], [close]], [told]],
    [
      'is told, though the closed check cannot be read',
      [[open], [order, close, reads({ refuse: { status: 503 }, times: 2 })]],
      [told],
    ],
    ['is told in one dialog', [[open], [order], [police, close]], [both]],
    [
      'is told in one dialog, though the first answer with it is lost',
      [[open], [order], [police, close, loseRead]],
      [both],
    ],
    [
      'is told after minutes in the background, though the first answer is lost',
      [[open, order, police, close, minutesPass, loseRead]],
      [both],
    ],
    [
      'is told, though the panel has missed a part of it for minutes',
      [[open], [order, loseBothReads], [minutesPass, police, close]],
      [both],
    ],
    [
      'is told for two checks that are closed at once',
      [[open], [order], [close, openAndCloseAnother]],
      [{ message: 'The car moves again.' }, told],
    ],
    ['is told, though the service adds a line', [[open], [order, says('system', 'Closed.'), close]], [told]],
    [
      'is told, though an answer to something else has crossed it',
      [[open], [order, says('passenger', '?'), close]],
      [told],
    ],
    ['is not told again when it was read long before', [[open], [order], [minutesPass, close]], []],
    ['is not told again after the passenger has answered it', [[open], [order], [says('passenger', 'OK'), close]], []],
    [
      'is told for each check',
      [
        [open, order, close],
        [open, says('admin', 'Stay there.'), close],
      ],
      [told, { message: 'Stay there.' }],
    ],
    ['is nothing where only the agent wrote', [[open], [close]], []],
  ])('%s', async (_, steps, dialogs) => {
    const screen = await bench.open('in_progress');
    for (const step of steps) {
      for (const happens of step) happens();
      await tick(screen);
    }
    await tick(screen);
    expect([screen.ride.get().emergencyThread, readDialogs()]).toMatchObject([null, dialogs]);
    screen.close();

    const started = bench.reopen();
    await started.reaches((s) => s.phase === 'in_progress');
    await tick(started);
    expect(readDialogs()).toEqual([]);
  });
});

test('reply, photo and close of an SOS check each say when they fail, and keep what was there', async () => {
  const screen = await openCheck('sos');
  const { ride } = screen;
  const bodies = () =>
    ride
      .get()
      .emergencyMessages.slice(1)
      .map(({ body }) => body);
  ride.set({ emergencyReplyText: ' He drives too fast ' });
  refuseNext();
  await sendEmergencyReply(ride);
  expect(await answerDialog()).toBe('Reply failed');
  await sendEmergencyReply(ride);

  phone.camera.setNext('none');
  await takeEmergencyPhoto(ride);
  refuseNext();
  await takeEmergencyPhoto(ride);
  expect(await answerDialog()).toBe('Photo not sent');
  await takeEmergencyPhoto(ride);
  phone.permissions.refuse('camera');
  await takeEmergencyPhoto(ride);
  expect(await answerDialog()).toBe('Camera permission needed');

  refuseNext();
  confirmCloseEmergencyThread(ride);
  expect([await answerDialog('Close on my side'), await answerDialog()]).toEqual([
    'Close on your side?',
    'Close failed',
  ]);
  expect([bodies(), ride.get().emergencyReplyText]).toEqual([['He drives too fast', 'Emergency photo attached.'], '']);
  confirmCloseEmergencyThread(ride);
  await answerDialog('Close on my side');
  await screen.reaches((s) => s.toast?.title === 'Ride check closed');
  await tick(screen);
  expect(ride.get().emergencyThread).toBeNull();
});

test('a photo that was lost with the app behind the camera is told at the next start, once', async () => {
  const { ride, close } = await openCheck('sos');
  await takeEmergencyPhoto(ride);
  // Android ends the app while the camera shows: nothing tidies up.
  const remove = jest.spyOn(files, 'remove').mockResolvedValue();
  phone.camera.setNext('none');
  await takeEmergencyPhoto(ride);
  remove.mockRestore();
  close();

  const started = bench.reopen();
  expect(await answerDialog()).toBe('Photo not sent');
  started.close();
  await bench.reopen().reaches((s) => s.emergencyThread);
  await pause(50);
  expect(phone.dialogs.current()).toBeNull();
});

test('an SOS that didn’t arrive is not taken for the older one that is still open', async () => {
  const { ride } = await openCheck('sos');
  for (const thread of threads()) thread.createdAt = new Date(Date.parse(thread.createdAt) - 60_000).toISOString();
  ride.set({ emergencyThread: null });
  refuseNext();
  confirmPassengerSos(ride);
  expect([await answerDialog('Send SOS'), await answerDialog()]).toEqual(['Send SOS?', 'SOS failed']);
});

test('a second SOS whose answer was lost is found in the check that was open already', async () => {
  const screen = await bench.open('in_progress');
  const alarm = async () => {
    confirmPassengerSos(screen.ride);
    return [await answerDialog('Send SOS'), await answerDialog()];
  };
  await alarm();
  for (const thread of threads()) thread.createdAt = new Date(Date.parse(thread.createdAt) - 60_000).toISOString();
  await tick(screen);
  loseNextAnswer();
  expect(await alarm()).toEqual(['Send SOS?', 'SOS sent']);
  await tick(screen);
  refuseNext();
  expect(await alarm()).toEqual(['Send SOS?', 'SOS failed']);
});

test('what arrived late before it is taken for neither a request to operations nor a photo', async () => {
  const screen = await openCheck('operational_driver_delay');
  const { ride } = screen;
  const [thread] = threads();
  if (!thread) throw new Error('no ride check');
  // Written at the first request's arrival: what was under way when the passenger pressed.
  const arriveLate = (body: string, more = {}) => {
    refuseNext();
    const requests = bench.world().switches;
    requests.add({
      match: 'GET /api/communication/my/inbox/*',
      wait: async () => void addMessage(bench.world(), thread, 'passenger', body, more),
    });
  };
  arriveLate('Where is he?');
  await sendRideCheckDecision(ride, 'cancel_ride');
  expect([await answerDialog(), ride.get().emergencyThread?.id]).toEqual(['Request not sent', thread.id]);

  await tick(screen);
  const hour = 3_600_000;
  arriveLate('Emergency photo attached.', {
    attachment_url: '/uploads/before.jpg',
    created_at: new Date(Date.now() - hour).toISOString(),
  });
  await takeEmergencyPhoto(ride);
  expect(await answerDialog()).toBe('Photo not sent');
});

test('what operations have received is told as sent also when only the answer was lost', async () => {
  const screen = await bench.open('in_progress');
  const { ride } = screen;
  loseNextAnswer();
  confirmPassengerSos(ride);
  expect([await answerDialog('Send SOS'), await answerDialog()]).toEqual(['Send SOS?', 'SOS sent']);
  await tick(screen);

  ride.set({ emergencyReplyText: 'I am in the car' });
  loseNextAnswer();
  await sendEmergencyReply(ride);
  loseNextAnswer();
  await takeEmergencyPhoto(ride);
  expect([
    ride.get().emergencyReplyText,
    ride
      .get()
      .emergencyMessages.slice(-2)
      .map(({ body }) => body),
  ]).toEqual(['', ['I am in the car', 'Emergency photo attached.']]);
  loseNextAnswer();
  confirmCloseEmergencyThread(ride);
  await answerDialog('Close on my side');
  await screen.reaches((s) => s.toast?.title === 'Ride check closed');

  bench.run('ride_check', { channel: 'operational_driver_delay' });
  await tick(screen);
  loseNextAnswer();
  await sendRideCheckDecision(ride, 'cancel_ride');
  expect([screen.toasts.at(-1)?.title, phone.dialogs.current()]).toEqual(['Cancellation request sent', null]);
});

test('an answer in a ride check leaves with each press, and one that has closed the check is not told as failed', async () => {
  const screen = await openCheck('operational_stuck');
  const { ride } = screen;
  const [check] = threads();
  if (!check) throw new Error('no ride check');
  const answers = () => check.messages.filter(({ body }) => body === 'I am OK');
  /** It arrives and closes the check. Neither its answer nor the look after it comes back. */
  const answerUnheard = async () => {
    ride.set({ emergencyReplyText: 'I am OK' });
    loseNextAnswer();
    bench.world().switches.add({ match: 'GET /api/communication/my/inbox/*', refuse: { status: 503 } });
    await sendEmergencyReply(ride);
    expect([await answerDialog(), ride.get().emergencyReplyText]).toEqual(['Reply failed', 'I am OK']);
    check.status = 'resolved';
  };
  await answerUnheard();
  await tick(screen);
  // The car stands again.
  bench.run('ride_check', { channel: 'operational_stuck' });
  await tick(screen);
  await sendEmergencyReply(ride);
  expect([ride.get().emergencyReplyText, answers().length]).toEqual(['', 2]);

  await answerUnheard();
  // However long the passenger waits before the next press.
  Object.assign(answers().at(-1) ?? {}, { created_at: new Date(Date.now() - 60_000).toISOString() });
  await sendEmergencyReply(ride);
  expect([phone.dialogs.current(), ride.get().emergencyReplyText, answers().length]).toEqual([null, '', 3]);
});

test.each([
  ['en', 'I am OK', 'accident', 'unsafe driver behavior'],
  ['ru', 'Всё в порядке', 'Авария', 'Водитель ведёт себя опасно'],
  ['tg', 'ман хубам', 'садама', 'рафтори хатарноки ронанда'],
  ['uz', 'yaxshiman', 'avariya', 'haydovchi o‘zini xavfli tutyapti'],
  ['es-419', 'estoy bien', 'accidente', 'conducta peligrosa del conductor'],
] as const)('the agent knows the answers that it asks for in %s', async (language, ok, ...dangers) => {
  await bench.order('in_progress');
  await loadLanguageTexts(language);
  const ask = translate(language, 'safety.rideCheckMessage.passengerSos');
  const replyTo = (reply: string) => {
    bench.run('ride_check', { channel: 'sos' });
    const [check] = threads();
    if (!check) throw new Error('no ride check');
    answerInRideCheck(bench.world(), check, reply);
    bench.world().clock.advance(2000);
    return [ask.includes(reply), check.status, check.messages.at(-1)?.body.includes('Escalating')];
  };
  expect(replyTo(ok)).toEqual([true, 'resolved', false]);
  for (const danger of dangers) expect(replyTo(danger)).toEqual([true, 'open', true]);
});

test.each([
  ['все в порядке, спасибо', 'resolved'],
  ['Не всё в порядке', 'open'],
  ['Yaxshimanmi?', 'open'],
])('the answer "%s" leaves a ride check %s, and an operator reads it', async (reply, status) => {
  await bench.order('in_progress');
  bench.run('ride_check', { channel: 'sos' });
  const [check] = threads();
  if (!check) throw new Error('no ride check');
  answerInRideCheck(bench.world(), check, reply);
  bench.world().clock.advance(2000);
  expect([check.status, check.messages.some(({ body }) => body.includes('Escalating'))]).toEqual([status, false]);
});

test('a read from before a press brings neither the answered question back nor takes a reply away', async () => {
  const screen = await openCheck('operational_driver_delay');
  const { ride } = screen;
  const during = async (press: () => Promise<void>) => {
    const slow = slowThread();
    const reading = tick(screen);
    await slow.answered;
    await press();
    slow.arrive();
    await reading;
  };
  ride.set({ emergencyReplyText: 'Where is he?' });
  await during(() => sendEmergencyReply(ride));
  expect(ride.get().emergencyMessages.at(-1)?.body).toBe('Where is he?');
  await during(() => sendRideCheckDecision(ride, 'find_new_driver'));
  expect(ride.get().emergencyThread).toBeNull();
});

test("the driver's message is counted and shown, and the screen's socket gives way to the chat's", async () => {
  const { ride, toasts, opened, reaches } = await bench.open('accepted');
  const socketsAre = (count: number) =>
    until(() => listenersOf(bench.world(), bench.rideId(), 'messages').length === count);
  const unread = useRideChatUnreadStore.getState;
  await socketsAre(1);
  bench.run('driver_writes', { text: 'Two minutes' });
  await reaches((s) => s.toast);
  expect([toasts, unread().unreadByRideId[bench.rideId()]]).toMatchObject([[{ kind: 'chat', body: 'Two minutes' }], 1]);

  openRideChat(ride);
  const params = { rideId: bench.rideId(), title: expect.stringMatching(/^Messages · \w+$/), autoStartCall: false };
  expect(opened).toEqual([['navigate', 'ActiveRideChatScreen', params]]);
  await loadLanguageTexts('ru');
  // In every language: the chat takes any other word for the driver's name.
  ride.set({ language: 'ru', rideRecord: { ...ride.get().rideRecord, driver_snapshot: null } });
  openRideChatFromToast(ride);
  expect(opened[1]).toMatchObject(['navigate', 'ActiveRideChatScreen', { title: 'Messages' }]);
  unread().setChatOpen(bench.rideId());
  await socketsAre(0);
  await reaches((s) => !s.toast);
  unread().setChatOpen(null);
  await socketsAre(1);
});
