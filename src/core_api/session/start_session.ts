import { getAccessToken } from '../core_client';
import { type CurrentUser, usersAPI } from '../endpoints/users_api';
import { getPassengerMobileDeviceBinding } from './device_binding';
import {
  type PassengerSessionFailureKind,
  passengerSessionFailureKind,
  restoreOrResumeMobileSession,
} from './mobile_session';

export type StartedSession =
  /** The user is null when only that read failed; the session stands. */
  | { kind: 'signed_in'; user: CurrentUser | null }
  /** This phone has no session, or the server ended it. */
  | { kind: 'signed_out' }
  /** "retryable": nobody knows yet, for the server could not be asked. "unavailable": the server refused to resume. */
  | { kind: 'failed'; failure: PassengerSessionFailureKind };

/** Brings back the session that the phone keeps. The root calls it once, before it chooses the first screen. */
export async function startSession(): Promise<StartedSession> {
  try {
    if (!(await restoreOrResumeMobileSession(await getPassengerMobileDeviceBinding()))) return { kind: 'signed_out' };
  } catch (error) {
    return { kind: 'failed', failure: passengerSessionFailureKind(error) };
  }
  const user = await usersAPI.getMe().catch(() => null);
  return getAccessToken() ? { kind: 'signed_in', user } : { kind: 'signed_out' };
}
