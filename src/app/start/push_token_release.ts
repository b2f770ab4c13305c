import { subscribeSession } from '../../core_api/core_client';
import { releasePushToken } from '../../core_api/session/device_binding';
import { readAgain } from '../../toolkit/once_online';

/**
 * Ends the pushes of somebody whose sign-out the server may not have heard of, as soon as there is a network. Returns the
 * function that stops it.
 */
export function startPushTokenRelease(): () => void {
  const releaseSoon = () =>
    readAgain(async () => {
      await releasePushToken();
      return true;
    });
  let endRelease = releaseSoon();
  const endSessions = subscribeSession(() => {
    endRelease();
    endRelease = releaseSoon();
  });
  return () => {
    endSessions();
    endRelease();
  };
}
