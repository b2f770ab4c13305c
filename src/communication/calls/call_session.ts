import { callMedia } from '../../platform/call_media';
import type {
  CallStream,
  Capture,
  IceCandidate,
  PeerConnection,
  SessionDescription,
} from '../../platform/call_media.types';
import { getIceServersFromEnv } from './ice_servers';

type Listeners = {
  onCandidate(candidate: IceCandidate): void;
  onDescription(description: SessionDescription): void;
  onRemoteStream(stream: CallStream): void;
  onFailed(): void;
};

export type CallSession = ReturnType<typeof createCallSession>;

/**
 * The sound and picture of one call: microphone, camera and the peer connection. Once it is closed every step that
 * still waits rejects, and a device that opens late is given back at once.
 */
export function createCallSession(listeners: Listeners) {
  let peer: PeerConnection | null = null;
  let connecting: Promise<PeerConnection> | null = null;
  let microphone: Capture | null = null;
  let camera: Capture | null = null;
  /** Candidates are refused until the other side's description is set; null from then on. */
  let earlyCandidates: IceCandidate[] | null = [];
  let isRenegotiating = false;
  let isClosed = false;

  async function whileOpen<T>(step: Promise<T>): Promise<T> {
    const result = await step;
    if (isClosed) throw new Error('call_ended');
    return result;
  }

  /** `take` keeps the device in the step in which it opened, so that `close` can't miss it. */
  const capture = (device: 'microphone' | 'camera', take: (opened: Capture) => void) =>
    whileOpen(callMedia.capture(device).then((opened) => (isClosed ? opened.stop() : take(opened))));

  async function connect(): Promise<PeerConnection> {
    const created = callMedia.connect(getIceServersFromEnv(), listeners);
    peer = created;
    if (camera) created.add(camera);
    await capture('microphone', (opened) => {
      microphone = opened;
      created.add(opened);
    });
    return created;
  }

  /** Resolves once the microphone is in it: an offer or answer made sooner would carry no sound. */
  function ensurePeerConnection(): Promise<PeerConnection> {
    connecting ??= connect();
    return whileOpen(connecting);
  }

  function addCandidate(candidate: IceCandidate): void {
    if (earlyCandidates) earlyCandidates.push(candidate);
    else peer?.addIceCandidate(candidate).catch(() => {});
  }

  async function setRemoteDescription(description: SessionDescription): Promise<void> {
    await whileOpen((await ensurePeerConnection()).setRemoteDescription(description));
    const early = earlyCandidates ?? [];
    earlyCandidates = null;
    for (const candidate of early) addCandidate(candidate);
  }

  return {
    addCandidate,
    takeAnswer: setRemoteDescription,
    hasPeer: () => peer !== null,

    async renegotiate(): Promise<void> {
      const connection = await ensurePeerConnection();
      if (!connection.isStable || isRenegotiating) return;
      isRenegotiating = true;
      try {
        listeners.onDescription(await whileOpen(connection.describe('offer')));
      } finally {
        isRenegotiating = false;
      }
    },

    /** When both sides offer at once, the one that doesn't yield keeps its own offer; the answer is false then. */
    async answerOffer(offer: SessionDescription, { yields }: { yields: boolean }): Promise<boolean> {
      const connection = await ensurePeerConnection();
      if (!yields && (isRenegotiating || !connection.isStable)) return false;
      await setRemoteDescription(offer);
      listeners.onDescription(await whileOpen(connection.describe('answer')));
      return true;
    },

    /** Gives the camera's picture, or null when `isWanted` says no by the time it has opened. */
    async openCamera(isWanted: () => boolean): Promise<CallStream | null> {
      await capture('camera', (opened) => {
        if (camera || !isWanted()) return opened.stop();
        camera = opened;
        peer?.add(opened);
      });
      return camera;
    },

    closeCamera(): void {
      peer?.removeVideo();
      camera?.stop();
      camera = null;
    },

    close(): void {
      isClosed = true;
      for (const release of [() => peer?.close(), () => microphone?.stop(), () => camera?.stop()]) {
        try {
          release();
        } catch {
          // What comes after it must be given back all the same.
        }
      }
      peer = null;
    },
  };
}
