export type IceServer = { urls: string[]; username?: string; credential?: string };
export type SessionDescription = { type: 'offer' | 'answer'; sdp: string };
export type IceCandidate = { candidate: string; sdpMid?: string | null; sdpMLineIndex?: number | null };

/** What `CallVideo` shows. `source` is the platform's own stream. */
export type CallStream = { readonly source: unknown; readonly hasVideo: boolean };

/** An open microphone or camera. */
export type Capture = CallStream & { stop(): void };

export type PeerHandlers = {
  onCandidate(candidate: IceCandidate): void;
  /** Also when the other side's picture has gone from it. Its sound plays by itself. */
  onRemoteStream(stream: CallStream): void;
  /** No way to the other side was found, or it is lost for good. */
  onFailed(): void;
};

export interface PeerConnection {
  /** No offer waits for its answer. */
  readonly isStable: boolean;
  add(capture: Capture): void;
  removeVideo(): void;
  /** Makes an offer or an answer and sets it as the local description. */
  describe(type: SessionDescription['type']): Promise<SessionDescription>;
  setRemoteDescription(description: SessionDescription): Promise<void>;
  addIceCandidate(candidate: IceCandidate): Promise<void>;
  /** No handler is called afterwards. */
  close(): void;
}

export interface CallMedia {
  /** Asks while it may. False also when asking fails. */
  requestPermission(device: 'microphone' | 'camera'): Promise<boolean>;
  /** The camera is the front one. */
  capture(device: 'microphone' | 'camera'): Promise<Capture>;
  connect(iceServers: IceServer[], handlers: PeerHandlers): PeerConnection;
}
