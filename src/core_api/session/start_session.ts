import { whileSamePerson } from '../core_client';
import { usersAPI } from '../endpoints/users_api';
import { getPassengerMobileDeviceBinding } from './device_binding';
import {
  type PassengerSessionFailureKind,
  passengerSessionFailureKind,
  restoreOrResumeMobileSession,
} from './mobile_session';

export type StartedSession =
  | { kind: 'signed_in' }
  /** This phone has no session, or the server ended it. */
  | { kind: 'signed_out' }
  /** "retryable": nobody knows yet, for the server could not be asked. "unavailable": the server refused to resume. */
  | { kind: 'failed'; failure: PassengerSessionFailureKind };

let isStillSignedOut = () => false;

/** Whether the start found no session here and nobody has signed in since: the server would say the same again. */
export const wasSignedOutAtStart = (): boolean => isStillSignedOut();

/** Brings back the session that the phone keeps. The root calls it once, before it chooses the first screen. */
export async function startSession(): Promise<StartedSession> {
  try {
    if (!(await restoreOrResumeMobileSession(await getPassengerMobileDeviceBinding()))) {
      isStillSignedOut = whileSamePerson();
      return { kind: 'signed_out' };
    }
  } catch (error) {
    return { kind: 'failed', failure: passengerSessionFailureKind(error) };
  }
  // Nobody waits for it: the first screen finds it under way.
  usersAPI.getMe().catch(() => undefined);
  return { kind: 'signed_in' };
}
