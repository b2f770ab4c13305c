/*
 * Plays whole calls against a fake socket, fake timers and a scripted peer connection, then
 * compares what was sent, what was done to the connection and which devices are still open. `hear`
 * speaks for the driver's side, and `reach` brings the call to a named stage. Each test starts
 * idle, with the socket open and both devices allowed. After an ending, `expectAllReleased`
 * demands that the view, store, devices, sound and connection are all back at rest.
 */
import { setAccessToken } from '../../core_api/core_client';
import { callMedia } from '../../platform/call_media';
import type { Capture, PeerHandlers } from '../../platform/call_media.types';
import { phone } from '../../test_kit/phone';
import { type FakeSocket, fakeSockets } from '../../test_kit/sockets';
import { getIceServersFromEnv } from './ice_servers';
import { createRideCall, type RideCall } from './ride_call';
import { useRideCallStore } from './ride_call_store';

const offer = { type: 'offer', sdp: 'theirs' };
const answer = { type: 'answer', sdp: 'theirs' };
const candidate = (name: string) => ({ candidate: { candidate: name } });

let sockets: FakeSocket[];
let call: RideCall;
let leave: () => void;
let openDevices: Set<Capture>;
/** What was done to the peer connection, in order. */
let steps: string[];
/**
 * One object serves as each connection of a test. `isStable` turns false with an offer from either
 * side and true with an answer, and `handlers` lets a test report a failed connection.
 */
let peer: { isStable: boolean; handlers?: PeerHandlers };
let deviceDelayMs: number;

/**
 * Moves the fake clock and lets waiting promises run; without an argument it only settles what is
 * already due.
 */
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
/**
 * The newest socket, so `sent` no longer shows what went out on one that was replaced.
 */
const socket = () => sockets.at(-1) as FakeSocket;
const signals = () => socket().sent as { type: string; call_id: string; payload: object }[];
/**
 * Shortens signals for comparison: a decline with the reason timeout reads 'call.decline timeout',
 * while a webrtc signal gives only its type.
 */
const sent = () =>
  signals().map(({ type, payload }) =>
    type.startsWith('call.') ? `${type} ${Object.values(payload)}`.trim() : String(type),
  );

async function hear(type: string, payload: object = {}, more: object = {}): Promise<void> {
  // Uses the id of the running call; without one, 'their-call' lets an invitation start a new
  // call. `more` is spread last, so it can replace the id, ride or role.
  const call_id = useRideCallStore.getState().callId ?? 'their-call';
  socket().hear({ type, call_id, ride_id: 'ride', from_role: 'driver', payload, ...more });
  await pass();
}

/**
 * Stages build on each other: `talking` runs `accepted`, which runs `calling`. `answered` is the
 * incoming way to a connection, `accepted` the outgoing one.
 */
const reach = {
  incoming: () => hear('call.invite'),
  calling: () => call.startOutgoingCall(),
  async answered() {
    await reach.incoming();
    await call.acceptIncomingCall();
  },
  async accepted() {
    await reach.calling();
    await hear('call.accept');
  },
  async talking() {
    await reach.accepted();
    await hear('webrtc.answer', answer);
  },
};

function expectAllReleased(): void {
  expect([call.get().state, useRideCallStore.getState().phase]).toEqual(['idle', 'idle']);
  expect([openDevices.size, phone.callSound.output]).toEqual([0, null]);
  // Either both happened or neither: a call that ends before it is accepted never had a connection
  // to close.
  expect(steps.includes('connect')).toBe(steps.includes('close'));
}

beforeEach(async () => {
  jest.useFakeTimers();
  setAccessToken('token');
  for (const device of ['microphone', 'camera'] as const) phone.permissions.allow(device);
  [sockets, openDevices, steps, peer, deviceDelayMs] = [fakeSockets(), new Set(), [], { isStable: true }, 0];
  jest.spyOn(callMedia, 'capture').mockImplementation(async (source) => {
    // The device counts as open only after the delay, which leaves room to end the call in
    // between.
    if (deviceDelayMs) await new Promise((opened) => setTimeout(opened, deviceDelayMs));
    const device: Capture = { source, hasVideo: source === 'camera', stop: () => void openDevices.delete(device) };
    openDevices.add(device);
    return device;
  });
  jest.spyOn(callMedia, 'connect').mockImplementation((_servers, handlers) => {
    steps.push('connect');
    // Fills the shared `peer` instead of a new object, so the call and the test see the same
    // `isStable`.
    return Object.assign(peer, {
      handlers,
      add: ({ source }: Capture) => void steps.push(`add ${source}`),
      removeVideo: () => void steps.push('remove video'),
      async describe(type: 'offer' | 'answer') {
        steps.push(`own ${type}`);
        peer.isStable = type === 'answer';
        return { type, sdp: 'own' };
      },
      async setRemoteDescription({ type }: { type: string }) {
        steps.push(`their ${type}`);
        peer.isStable = type === 'answer';
      },
      addIceCandidate: async (added: { candidate: string }) => void steps.push(added.candidate),
      close: () => void steps.push('close'),
    });
  });
  call = createRideCall('ride');
  leave = call.open();
  // The channel creates its socket only after waiting for the token, so there is nothing to open
  // before this.
  await pass();
  socket().open();
});

afterEach(() => {
  leave();
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('an offer or an answer opens nothing before the call is accepted', async () => {
  for (const stage of ['incoming', 'calling'] as const) {
    await reach[stage]();
    await hear('webrtc.offer', offer);
    await hear('webrtc.answer', answer);
    // Tried only while incoming: there the passenger's own answer must move the call on, whereas
    // for an outgoing call this signal is the real acceptance.
    if (stage === 'incoming') await hear('call.accept');
    expect([call.get().state, steps, openDevices.size]).toEqual([stage, [], 0]);
    call.hangUp();
  }
});

test('candidates that come before the description are added after it, in their order', async () => {
  // The microphone opens after 300 ms. Until then 'first', the offer and 'second' have arrived, so
  // both candidates wait for the description; 'third' comes later and goes straight in.
  deviceDelayMs = 300;
  await reach.answered();
  await hear('webrtc.ice', candidate('first'));
  await hear('webrtc.offer', offer);
  await hear('webrtc.ice', candidate('second'));
  await pass(300);
  await hear('webrtc.ice', candidate('third'));
  expect(steps).toEqual(['connect', 'add microphone', 'their offer', 'first', 'second', 'own answer', 'third']);
  expect(sent()).toEqual(['call.accept', 'webrtc.answer']);
  // A minute later the call still stands, so no ringing or connecting limit was left running.
  await pass(60_000);
  expect([useRideCallStore.getState().phase, phone.callSound.output]).toEqual(['in_call', 'loudspeaker']);
  call.toggleSpeaker();
  expect(phone.callSound.output).toBe('earpiece');
});

// Each row gives the stage, two words for the title, the ending action, the signal it must send
// and the ending shown. No signal is expected where the other side ended the call or the socket is
// gone.
test.each([
  ['calling', 'hangs up', () => call.hangUp(), 'call.cancel', null],
  ['talking', 'hangs up', () => call.hangUp(), 'call.hangup', null],
  ['talking', 'leaves the screen', () => leave(), 'call.hangup', null],
  ['incoming', 'presses back', () => call.hangUp(), 'call.cancel', null],
  ['incoming', 'declines', () => call.declineIncomingCall(), 'call.decline', null],
  ['incoming', 'lets it ring', () => pass(25_000), 'call.decline timeout', 'missedCall'],
  ['calling', 'is declined', () => hear('call.decline'), undefined, 'callDeclined'],
  ['talking', 'is hung up on', () => hear('call.hangup'), undefined, 'callEnded'],
  ['talking', 'loses the socket', () => socket().lose(), undefined, 'callConnectionLost'],
  ['talking', 'loses the connection', () => peer.handlers?.onFailed(), 'call.hangup', 'callConnectionLost'],
] as const)('%s, the passenger %s: everything is given back', async (stage, _, end, signal, ending) => {
  await reach[stage]();
  await call.setVideoEnabled(true);
  // Counted after the stage is reached, so that only signals of the ending itself are compared.
  const before = sent().length;
  await end();
  await pass();
  expect([sent().slice(before), call.get().ending]).toEqual([signal ? [signal] : [], ending]);
  expectAllReleased();
});

test('a microphone or camera that opens after the screen is gone is closed at once', async () => {
  deviceDelayMs = 300;
  await reach.accepted();
  void call.setVideoEnabled(true);
  await pass(100);
  leave();
  await pass(300);
  // Shows that both devices had really been asked for; without it, an empty set of open devices
  // would prove little.
  expect(callMedia.capture).toHaveBeenCalledTimes(2);
  // The call never got past connecting, so leaving sends 'call.cancel' and not 'call.hangup'.
  expect([sent(), socket().isClosed]).toEqual([['call.invite', 'call.cancel'], true]);
  expectAllReleased();
});

test('an unanswered call is tried once more and then given up', async () => {
  // Two starts at once must make one call: just one first invitation and one retry go out. The
  // call lasts through 43,999 ms and is cancelled at 44,000.
  await Promise.all([reach.calling(), reach.calling()]);
  await pass(43_999);
  expect([sent(), useRideCallStore.getState().retryCount]).toEqual([['call.invite', 'call.invite 1'], 1]);
  await pass(1);
  expect([sent().at(-1), call.get().ending]).toEqual(['call.cancel', 'noAnswer']);
});

// Both are accepted a second before ringing would end, at 24 of 25 seconds and 43 of 44.
// Connecting then gets its own 25 seconds: still going after 24,999 ms, over one later.
test.each([
  ['incoming', 24_000, () => call.acceptIncomingCall(), 'call.decline timeout'],
  ['calling', 43_000, () => hear('call.accept'), 'call.cancel'],
] as const)('%s, accepted after %d ms, has its full time to connect', async (stage, ms, accept, last) => {
  await reach[stage]();
  await pass(ms);
  await accept();
  await pass(24_999);
  expect(call.get().state).toBe('connecting');
  await pass(1);
  expect(sent().at(-1)).toBe(last);
  expectAllReleased();
});

test('foreign signals change nothing, and a second caller hears that the line is busy', async () => {
  await hear('call.invite', {}, { from_role: 'passenger' });
  await hear('call.invite', {}, { ride_id: 'another' });
  socket().hear('not json');
  expect(call.get().state).toBe('idle');

  await reach.incoming();
  await hear('call.invite', {}, { call_id: 'second' });
  // While the first call rings, a second caller gets no reply, and that caller's hangup must not
  // end the first call.
  await hear('call.hangup', {}, { call_id: 'second' });
  expect([call.get().state, sent()]).toEqual(['incoming', []]);

  await call.acceptIncomingCall();
  // A repeated invitation with the running call's id is no second caller, so the only decline is
  // the one for 'second'. The slice skips the passenger's own 'call.accept'.
  await hear('call.invite', { retry: 1 });
  await hear('call.invite', {}, { call_id: 'second' });
  expect(signals().slice(1)).toEqual([{ type: 'call.decline', call_id: 'second', payload: { reason: 'busy' } }]);
  expect(call.get().state).toBe('connecting');
});

test('a refused microphone sends nothing, and a refused camera leaves the call as it is', async () => {
  // A permission request that rejects must count as a refusal, just like the plain refusal tried
  // next.
  jest.spyOn(callMedia, 'requestPermission').mockRejectedValueOnce(new Error('no dialog'));
  await reach.calling();
  expect([call.get().notice, sent()]).toEqual(['microphonePermissionRequired', []]);
  call.hangUp();
  phone.permissions.refuse('microphone');
  await reach.calling();
  expect(call.get()).toMatchObject({ state: 'failed', notice: 'microphonePermissionRequired' });
  call.hangUp();
  await reach.answered();
  // An offer that arrives after the failure must not bring up a connection.
  await hear('webrtc.offer', offer);
  expect([call.get().state, sent(), steps]).toEqual(['failed', [], []]);
  call.hangUp();

  phone.permissions.allow('microphone');
  phone.permissions.refuse('camera');
  await reach.talking();
  await call.setVideoEnabled(true);
  expect(call.get()).toMatchObject({ state: 'in_call', videoOn: false, notice: 'cameraPermissionRequired' });
});

test('video that is on early joins the first offer, and the caller keeps its own offer against a crossing one', async () => {
  await reach.calling();
  await call.setVideoEnabled(true);
  await hear('call.accept');
  await hear('webrtc.answer', answer);
  // The camera was already open, so it joins before the microphone is awaited. splice also empties
  // the record for the second half.
  expect(steps.splice(0)).toEqual(['connect', 'add camera', 'add microphone', 'own offer', 'their answer']);
  await call.setVideoEnabled(false);
  await hear('webrtc.offer', offer);
  // Switching video off makes an own offer, which leaves the connection unstable, so the crossing
  // offer goes unanswered. The one open device is the microphone.
  expect([steps, openDevices.size]).toEqual([['remove video', 'own offer'], 1]);
});

test('an invitation waits for a slow socket, and the late close of one given up ends nothing', async () => {
  socket().lose();
  void reach.calling();
  // The second socket has used up its 1.5 seconds here. The next start waits as long again and
  // then replaces it with a third, whose opening sends the single invitation; the late close of
  // the second is no longer current.
  await pass(1500);
  call.hangUp();
  const givenUp = socket();
  void reach.calling();
  await pass(5000);
  givenUp.lose();
  socket().open();
  expect([sockets.length, givenUp.sent, sent(), call.get().state]).toEqual([3, [], ['call.invite'], 'calling']);
});

test('reads the ICE servers from their lists', () => {
  const settings = { stunUrls: 'stun:a, ,stun:b', turnUrls: 'turn:c', turnUsername: 'name', turnCredential: '' };
  // Strict equality also tells a missing field from an undefined one, so the unset credential has
  // to be left out altogether.
  expect(getIceServersFromEnv((key) => settings[key])).toStrictEqual([
    { urls: ['stun:a', 'stun:b'] },
    { urls: ['turn:c'], username: 'name' },
  ]);
  expect(getIceServersFromEnv()).toEqual([{ urls: [expect.stringMatching(/^stun:.*:19302$/)] }]);
});
