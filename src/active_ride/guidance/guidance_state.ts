import type { NavigationSpeechDispatcher } from './speech_dispatcher';
import { NavigationSpeechPlanner } from './speech_planner';

export type VoiceStatus = 'preparing' | 'ready' | 'unavailable';

export type GuidanceState = {
  /** The passenger's choice. It lasts while the banner shows and is stored nowhere. */
  voiceEnabled: boolean;
  voiceStatus: VoiceStatus;
  voiceRetries: number;
  rideCallIdle: boolean;
};

export const initialGuidanceState = (): GuidanceState => ({
  voiceEnabled: false,
  voiceStatus: 'preparing',
  voiceRetries: 0,
  rideCallIdle: true,
});

export type GuidanceWork = {
  speechPlanner: NavigationSpeechPlanner;
  /** Of the present speech owner. */
  speechDispatcher: NavigationSpeechDispatcher | null;
  voiceRetriesSeen: number;
  /** What the planner was given last. */
  lastSpeechFrame: { permitted: boolean; maneuverIndex: number | null; arrivalConfirmed: boolean } | null;
};

export const initialGuidanceWork = (): GuidanceWork => ({
  speechPlanner: new NavigationSpeechPlanner(),
  speechDispatcher: null,
  voiceRetriesSeen: 0,
  lastSpeechFrame: null,
});
