/*
 * Fits a standard WebRTC connection to the `PeerConnection` that calls work with, for both
 * platforms. `drivePeer` takes over the peer's event properties and returns methods that act on
 * the same peer. The event handlers share two variables: whether the connection was closed, and
 * which remote stream came last.
 */
import type { CallStream, IceCandidate, PeerConnection, PeerHandlers, SessionDescription } from './call_media.types';

type Track = { kind: string };

type Stream = { getTracks(): Track[]; addEventListener(type: 'removetrack', listener: () => void): void };

/** As much of the WebRTC standard as a call needs. The phone's library and the browser name it alike. */
export type StandardPeer = {
  signalingState: string;
  connectionState: string;
  onicecandidate: ((event: { candidate: { toJSON(): IceCandidate } | null }) => void) | null;
  ontrack: ((event: { streams: Stream[] }) => void) | null;
  onconnectionstatechange: (() => void) | null;
  addTrack(track: Track, stream: Stream): void;
  removeTrack(sender: object): void;
  getSenders(): Array<{ track: Track | null }>;
  createOffer(): Promise<SessionDescription>;
  createAnswer(): Promise<SessionDescription>;
  setLocalDescription(description: SessionDescription): Promise<void>;
  setRemoteDescription(description: SessionDescription): Promise<void>;
  addIceCandidate(candidate: IceCandidate): Promise<void>;
  close(): void;
};

/**
 * Each device is captured alone. The camera's stream has no sound, so it can be added and stopped
 * without touching the microphone.
 */
export const CAPTURE_CONSTRAINTS = {
  microphone: { audio: true, video: false },
  camera: { audio: false, video: { facingMode: 'user' } },
};

const shownAs = (stream: Stream): CallStream => ({
  source: stream,
  hasVideo: stream.getTracks().some(({ kind }) => kind === 'video'),
});

/** Ties the handlers to a peer connection of either platform. */
export function drivePeer(peer: StandardPeer, handlers: PeerHandlers): PeerConnection {
  let isClosed = false;
  // The newest remote stream; a track removed from an earlier one is no longer reported.
  let remote: Stream | undefined;
  // A null candidate marks the end of the search and is not passed on.
  peer.onicecandidate = ({ candidate }) => {
    if (candidate && !isClosed) handlers.onCandidate(candidate.toJSON());
  };
  // The event comes for each track, so the handler can hear of one stream several times and has to
  // bear that.
  peer.ontrack = ({ streams: [stream] }) => {
    if (!stream) return;
    // The tracks are counted when it tells, so `hasVideo` turns false once the video track is
    // removed.
    const tell = () => !isClosed && remote === stream && handlers.onRemoteStream(shownAs(stream));
    remote = stream;
    stream.addEventListener('removetrack', tell);
    tell();
  };
  // Only 'failed' is final; a 'disconnected' connection may still recover.
  peer.onconnectionstatechange = () => {
    if (peer.connectionState === 'failed' && !isClosed) handlers.onFailed();
  };
  return {
    // A getter, because the state changes during a call. Copying this object with a spread would
    // freeze the value.
    get isStable() {
      return peer.signalingState === 'stable';
    },
    add({ source }) {
      const stream = source as Stream;
      for (const track of stream.getTracks()) peer.addTrack(track, stream);
    },
    removeVideo() {
      // A sender stays in the list with a null track after its removal, hence the `?.`.
      for (const sender of peer.getSenders()) if (sender.track?.kind === 'video') peer.removeTrack(sender);
    },
    // Setting the local description starts the search for candidates, so `onCandidate` may be
    // called before this promise resolves.
    async describe(type) {
      const { sdp } = await (type === 'offer' ? peer.createOffer() : peer.createAnswer());
      await peer.setLocalDescription({ type, sdp });
      return { type, sdp };
    },
    setRemoteDescription: (description) => peer.setRemoteDescription(description),
    addIceCandidate: (candidate) => peer.addIceCandidate(candidate),
    close() {
      // Set before closing, so that an event caused by the closing is not told either.
      isClosed = true;
      peer.close();
    },
  };
}
