import type { ServerRecord } from '../../core_api/reply';

export type SafetyState = {
  sosBusy: boolean;
  emergencyThread: ServerRecord | null;
  emergencyMessages: readonly ServerRecord[];
  emergencyReplyText: string;
  emergencyReplySending: boolean;
  emergencyPhotoSending: boolean;
  rideCheckClosing: boolean;
  rideCheckActionSending: string | null;
  rideCheckDismissedKey: string | null;
};

export const initialSafetyState = (): SafetyState => ({
  sosBusy: false,
  emergencyThread: null,
  emergencyMessages: [],
  emergencyReplyText: '',
  emergencyReplySending: false,
  emergencyPhotoSending: false,
  rideCheckClosing: false,
  rideCheckActionSending: null,
  rideCheckDismissedKey: null,
});

export type SafetyWork = Record<never, never>;

export const initialSafetyWork = (): SafetyWork => ({});
