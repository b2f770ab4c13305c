import type { CommunicationThread, CommunicationThreadMessage } from '../../core_api/endpoints/communication_api';

export type RideCheckAction = 'cancel_ride' | 'find_new_driver';

export type SafetyState = {
  sosBusy: boolean;
  /** The ride's open ride check. */
  emergencyThread: CommunicationThread | null;
  /** Oldest first. */
  emergencyMessages: readonly CommunicationThreadMessage[];
  emergencyReplyText: string;
  emergencyReplySending: boolean;
  emergencyPhotoSending: boolean;
  rideCheckClosing: boolean;
  rideCheckActionSending: RideCheckAction | null;
  /** The panel's key when the passenger hid it. It is never cleared: it stops matching. */
  rideCheckDismissedKey: string | null;
  /** The ride whose chat screen is showing. */
  chatOpenRideId: string | null;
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
  chatOpenRideId: null,
});

export const initialSafetyWork = () => ({
  emergencyThreadLoadInFlight: false,
  /** What operations wrote in a closed check. */
  toldWordIds: new Set<unknown>(),
});
