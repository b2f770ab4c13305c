import type { CommunicationThread } from '../../core_api/endpoints/communication_api';
import type { SafetyState } from './safety_state';

export type RideCheckChannel = 'sos' | `operational_${string}`;

/** A ride check's key reads "ride:<id>:passenger:<channel>". */
export function getPassengerRideCheckChannel(threadKey: string | null | undefined): RideCheckChannel | null {
  const key = (threadKey ?? '').trim().toLowerCase();
  const channel = /^ride:[^:]*:passenger:(sos|operational_[a-z0-9_]+)$/.exec(key)?.[1];
  return (channel as RideCheckChannel | undefined) ?? null;
}

export const isPassengerPromptEligibleRideCheckChannel = (channel: RideCheckChannel | null): boolean =>
  channel !== null && channel !== 'operational_gps_anomaly';

export const isResolved = (thread: CommunicationThread): boolean => thread.status?.toLowerCase() === 'resolved';

export const isRideCheckOf = (rideId: string, thread: CommunicationThread): boolean =>
  isPassengerPromptEligibleRideCheckChannel(getPassengerRideCheckChannel(thread.thread_key)) &&
  thread.related_ride_id === rideId &&
  [thread.priority, thread.thread_type].some((word) => word?.toLowerCase() === 'emergency');

export const isOpenRideCheckOf = (rideId: string, thread: CommunicationThread): boolean =>
  isRideCheckOf(rideId, thread) && !isResolved(thread);

/** Changes with every new message, which is what brings a hidden panel back. */
export const rideCheckPanelKey = ({ emergencyThread, emergencyMessages }: SafetyState): string =>
  `${emergencyThread?.id}:${emergencyMessages.at(-1)?.id ?? 'empty'}`;

/** Null while no panel shows. */
export function shownRideCheckChannel(s: SafetyState): RideCheckChannel | null {
  const channel = getPassengerRideCheckChannel(s.emergencyThread?.thread_key);
  const isHidden = rideCheckPanelKey(s) === s.rideCheckDismissedKey;
  return isPassengerPromptEligibleRideCheckChannel(channel) && !isHidden ? channel : null;
}
