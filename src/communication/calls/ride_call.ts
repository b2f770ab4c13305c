/*
 * Runs the voice and video calls of one ride as a state machine behind a screen store. Signals
 * from the channel enter through `hear`, taps through the returned methods; both move on through
 * `enter` or end through `closeCallResources`. The shared store is written along the way, so that
 * other callers see the line as taken. Teardown replaces `session`, and work resumed after a wait
 * asks `stillThisCall`, so a late reply can't touch the next call. `open` must come before a call
 * can start.
 */
import { ACTIVE_RIDE_CALLING_ENABLED, uuidv4 } from '../../core_api/core_client';
import { callAudio } from '../../platform/call_audio';
import { callMedia } from '../../platform/call_media';
import type { CallStream } from '../../platform/call_media.types';
import { createScreenStore } from '../../toolkit/screen/screen_store';
import { createTimers } from '../../toolkit/screen/timers';
import { createCallChannel } from './call_channel';
import { type CallSession, createCallSession } from './call_session';
import type { ReceivedCallSignal, RideCallSignal } from './call_signal';
import { useRideCallStore } from './ride_call_store';

/**
 * Runs twice, after the invitation and after its one repeat: an unanswered call ends 44 seconds
 * after the first invitation.
 */
const NO_ANSWER_MS = 22_000;
/** For ringing, and anew for connecting. */
const RING_MS = 25_000;
const ENDING_SHOWN_MS = 5000;

/** "failed" is a refused microphone. A call that ends is torn down in the same step and leaves "idle". */
export type RideCallLocalState = 'idle' | 'calling' | 'incoming' | 'connecting' | 'in_call' | 'failed';

/**
 * These are also text keys: the chat screen looks up `activeRide.` followed by the value.
 */
type CallEnding = 'callDeclined' | 'callEnded' | 'missedCall' | 'noAnswer' | 'callConnectionLost' | 'callFailed';

export type RideCallView = {
  /** The dialog shows in every state but "idle". */
  state: RideCallLocalState;
  notice: 'microphonePermissionRequired' | 'cameraPermissionRequired' | null;
  speakerOn: boolean;
  /**
   * Turns true before the camera has opened, and back to false if no preview comes of it.
   */
  videoOn: boolean;
  localPreview: CallStream | null;
  remoteStream: CallStream | null;
  /** Why the last call ended, for a few seconds, unless the passenger ended it. */
  ending: CallEnding | null;
};

const noCall: RideCallView = {
  state: 'idle',
  notice: null,
  speakerOn: true,
  videoOn: false,
  localPreview: null,
  remoteStream: null,
  ending: null,
};

const sharedCall = useRideCallStore.getState;

/** A phone that can't even be asked hasn't granted anything. */
const ensurePermission = (device: 'microphone' | 'camera') => () =>
  callMedia.requestPermission(device).catch(() => false);
const ensureMicPermission = ensurePermission('microphone');
const ensureCameraPermission = ensurePermission('camera');

export type RideCall = ReturnType<typeof createRideCall>;

/** The calls of one showing of a ride's chat. Nothing happens before `open`. */
export function createRideCall(rideId: string) {
  const view = createScreenStore(noCall);
  const timers = createTimers<'deadline' | 'ending'>();
  const channel = createCallChannel(rideId, {
    onSignal: (signal) => void hear(signal).catch(() => {}),
    onLost: () => call && closeCallResources(false, 'callConnectionLost'),
  });
  let call: { id: string; role: 'caller' | 'callee' } | null = null;
  // Exists between calls too. Its identity marks the span from one teardown to the next.
  let session = newSession();
  let isOpen = false;

  function newSession(): CallSession {
    return createCallSession({
      onCandidate: (candidate) => send('webrtc.ice', { candidate }),
      onDescription: (description) => send(`webrtc.${description.type}`, description),
      onRemoteStream: (remoteStream) => view.set({ remoteStream }),
      onFailed: () => closeCallResources(true, 'callConnectionLost'),
    });
  }

  // Takes the id of the call held at this moment; with no call it sends nothing.
  function send(type: RideCallSignal['type'], payload: object = {}): void {
    if (call) channel.sendCallEvent({ type, call_id: call.id, payload });
  }

  /** Holds until the next teardown. */
  function stillThisCall(): () => boolean {
    const own = session;
    return () => session === own;
  }

  // "failed" leaves the shared phase as it was: after a refused outgoing call it is still "idle",
  // so the passenger can try again. The view is set first because the audio is started from it.
  function enter(state: Exclude<RideCallLocalState, 'idle'>, more?: Partial<RideCallView>): void {
    view.set({ state, ending: null, ...more });
    if (state === 'in_call') timers.cancel('deadline');
    if (state !== 'failed') sharedCall().setPhase(state === 'calling' ? 'outgoing' : state);
    callAudio.start(view.get());
  }

  // The state and the call id are read before they are reset: they decide between "call.cancel"
  // (say, from "connecting") and "call.hangup" (from "in_call"), and whom it names.
  function closeCallResources(notifyPeer: boolean, ending: CallEnding | null = null): void {
    const isBeforeTalk = ['calling', 'incoming', 'connecting'].includes(view.get().state);
    if (notifyPeer && call) {
      channel.sendIfOpen({ type: isBeforeTalk ? 'call.cancel' : 'call.hangup', call_id: call.id, payload: {} });
    }
    session.close();
    session = newSession();
    call = null;
    channel.emptyQueue();
    // Must come before the "ending" timer is started below, which it would otherwise cancel.
    timers.cancelAll();
    sharedCall().clear();
    view.set({ ...noCall, ending });
    if (ending) timers.start('ending', ENDING_SHOWN_MS, () => view.set({ ending: null }));
    callAudio.stop();
  }

  // On expiry a callee sends "call.decline" and closes without a second message; a caller lets the
  // teardown send its "call.cancel".
  function startRingTimer(ending: CallEnding): void {
    timers.start('deadline', RING_MS, () => {
      const isCaller = call?.role === 'caller';
      if (!isCaller) send('call.decline', { reason: 'timeout' });
      closeCallResources(isCaller, ending);
    });
  }

  async function startOutgoingCall(): Promise<void> {
    const isFree = () => isOpen && sharedCall().phase === 'idle';
    if (!isFree()) return;
    const mayListen = await ensureMicPermission();
    // The question for the microphone can stay open for long: meanwhile the chat may have closed
    // or another call may have taken the line.
    if (!isFree()) return;
    if (!mayListen) return enter('failed', { notice: 'microphonePermissionRequired' });

    call = { id: uuidv4(), role: 'caller' };
    sharedCall().setOutgoing(rideId, call.id);
    enter('calling', { notice: null, speakerOn: true });
    const isCurrent = stillThisCall();
    await channel.openCallWs();
    if (!isCurrent()) return;
    send('call.invite');
    // At 22 seconds the invitation is repeated, at 44 the call is cancelled as "noAnswer". An
    // acceptance in between starts its own deadline under the same name.
    timers.start('deadline', NO_ANSWER_MS, () => {
      sharedCall().incRetry();
      send('call.invite', { retry: 1 });
      timers.start('deadline', NO_ANSWER_MS, () => closeCallResources(true, 'noAnswer'));
    });
  }

  function hearInvitation(id: string): void {
    // The line must be free both in the shared store and in this view. A repeated invitation with
    // the id of the held call falls through both branches, so a retry neither rings anew nor gets
    // a "busy".
    const isFree = [sharedCall().phase, view.get().state].every((state) => state === 'idle' || state === 'incoming');
    if (!isFree && id !== call?.id) {
      channel.sendCallEvent({ type: 'call.decline', call_id: id, payload: { reason: 'busy' } });
    } else if (!call) {
      call = { id, role: 'callee' };
      sharedCall().setIncoming(rideId, id);
      enter('incoming', { notice: null, speakerOn: true });
      startRingTimer('missedCall');
    }
  }

  async function acceptIncomingCall(): Promise<void> {
    const isCurrent = stillThisCall();
    const isRinging = () => isCurrent() && view.get().state === 'incoming';
    if (!isRinging()) return;
    const mayListen = await ensureMicPermission();
    if (!isRinging()) return;
    // The ring deadline goes on running here, so the driver still gets a "timeout" decline if the
    // passenger does nothing more.
    if (!mayListen) return enter('failed', { notice: 'microphonePermissionRequired' });

    enter('connecting', { notice: null });
    startRingTimer('callFailed');
    await channel.openCallWs();
    // The state is "connecting" by now, so `isRinging` would be false; what counts is that no
    // teardown came in between.
    if (isCurrent()) send('call.accept');
  }

  function declineIncomingCall(): void {
    // Copied because the teardown below clears `call` before the channel has opened; for the same
    // reason the decline can't go through `send`.
    const id = call?.id;
    if (id)
      void channel.openCallWs().then(() => channel.sendCallEvent({ type: 'call.decline', call_id: id, payload: {} }));
    closeCallResources(false);
  }

  /** A failure ends the handling of this one signal; before "in_call" the deadline then ends the call. */
  async function hear(signal: ReceivedCallSignal): Promise<void> {
    // An invitation brings a new id, so it is handled before the check of ids. One from a
    // passenger is this side's own role and is ignored.
    if (signal.type === 'call.invite')
      return signal.from_role === 'passenger' ? undefined : hearInvitation(signal.call_id);
    if (signal.call_id !== call?.id) return;
    const { state } = view.get();
    // Before the passenger has answered, nothing that the other side sends may open the microphone.
    const isAccepted = state === 'connecting' || state === 'in_call';
    const isCurrent = stillThisCall();
    switch (signal.type) {
      case 'call.decline':
        return closeCallResources(false, 'callDeclined');
      case 'call.cancel':
      case 'call.hangup':
        return closeCallResources(false, state === 'incoming' ? 'missedCall' : 'callEnded');
      case 'call.accept':
        if (call.role !== 'caller') return;
        enter('connecting');
        startRingTimer('callFailed');
        // Returns without reaching "in_call": the caller gets there when the answer to this offer
        // has been taken.
        return session.renegotiate();
      case 'webrtc.ice':
        return session.addCandidate(signal.payload.candidate);
      case 'webrtc.offer':
        if (!isAccepted || !(await session.answerOffer(signal.payload, { yields: call.role === 'callee' }))) return;
        break;
      case 'webrtc.answer':
        if (!isAccepted) return;
        await session.takeAnswer(signal.payload);
    }
    // Reached after an answered offer or a taken answer. Both waited, and the call may have been
    // closed meanwhile.
    if (isCurrent()) enter('in_call');
  }

  async function openCamera(isCurrent: () => boolean): Promise<void> {
    const maySee = await ensureCameraPermission();
    if (!isCurrent()) return;
    if (!maySee) return view.set({ notice: 'cameraPermissionRequired' });
    // `videoOn` is set before the camera opens because the callback below reads it: switching off
    // during the wait turns it false. A notice about the microphone is left standing.
    view.set({ videoOn: true, ...(view.get().notice === 'cameraPermissionRequired' && { notice: null }) });
    const localPreview = await session.openCamera(() => view.get().videoOn).catch(() => null);
    if (isCurrent()) view.set({ localPreview, videoOn: localPreview !== null });
  }

  async function setVideoEnabled(isOn: boolean): Promise<void> {
    if (view.get().state === 'idle') return;
    const isCurrent = stillThisCall();
    // Compared by identity afterwards: a refused camera leaves null as null, and nothing is
    // renegotiated.
    const before = view.get().localPreview;
    if (isOn) await openCamera(isCurrent);
    else {
      session.closeCamera();
      view.set({ videoOn: false, localPreview: null });
    }
    // The call goes on with the media that it has.
    if (isCurrent() && view.get().localPreview !== before && session.hasPeer())
      await session.renegotiate().catch(() => {});
  }

  return {
    ...view,
    startOutgoingCall,
    acceptIncomingCall,
    declineIncomingCall,
    setVideoEnabled,
    hangUp: () => closeCallResources(true),
    toggleSpeaker(): void {
      if (view.get().state === 'idle') return;
      view.set({ speakerOn: !view.get().speakerOn });
      callAudio.start(view.get());
    },
    /** Listens for the driver's calls. Returns the function that ends it, and any call with it. */
    open(): () => void {
      // With calling disabled or an empty ride id no channel is opened, and `startOutgoingCall`
      // returns at its first check. On leaving, `isOpen` falls first to stop a start that still
      // waits for permission, and the channel closes last so that the goodbye can go out.
      isOpen = ACTIVE_RIDE_CALLING_ENABLED && rideId !== '';
      if (isOpen) void channel.openCallWs();
      return () => {
        isOpen = false;
        closeCallResources(true);
        channel.close();
      };
    },
  };
}
