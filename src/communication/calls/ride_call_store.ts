/*
 * Holds the state of the current call outside any screen, where ride calls write it and other code
 * reads its phase. A call begins with `setIncoming` or `setOutgoing`, which replace all fields,
 * moves on with `setPhase`, and ends with `clear`.
 */
import { create } from 'zustand';

export type RideCallPhase = 'idle' | 'incoming' | 'outgoing' | 'connecting' | 'in_call';

type RideCall = {
  activeRideId: string | null;
  callId: string | null;
  phase: RideCallPhase;
  direction: 'incoming' | 'outgoing' | null;
  /** Invitations sent again for an outgoing call. */
  retryCount: number;
  startedAtMs: number | null;
};

type RideCallActions = {
  setIncoming(rideId: string, callId: string): void;
  setOutgoing(rideId: string, callId: string): void;
  setPhase(phase: RideCallPhase): void;
  incRetry(): void;
  clear(): void;
};

const noCall: RideCall = {
  activeRideId: null,
  callId: null,
  phase: 'idle',
  direction: null,
  retryCount: 0,
  startedAtMs: null,
};

/**
 * A blank id becomes null, so "  " counts as none. The direction serves as the first phase too,
 * since both its values are phases.
 */
const newCall = (direction: 'incoming' | 'outgoing', rideId: string, callId: string): RideCall => ({
  activeRideId: rideId.trim() || null,
  callId: callId.trim() || null,
  phase: direction,
  direction,
  retryCount: 0,
  startedAtMs: Date.now(),
});

/** The one call of the moment: it keeps a second from starting, and spoken guidance quiet. */
export const useRideCallStore = create<RideCall & RideCallActions>()((set) => ({
  ...noCall,
  setIncoming: (rideId, callId) => set(newCall('incoming', rideId, callId)),
  setOutgoing: (rideId, callId) => set(newCall('outgoing', rideId, callId)),
  setPhase: (phase) => set({ phase }),
  incRetry: () => set(({ retryCount }) => ({ retryCount: retryCount + 1 })),
  // `set` merges, so the fields are reset while the actions stay.
  clear: () => set(noCall),
}));
