/*
 * Keeps the phone's push token registered for the current sign-in and opens the thread or ride
 * that a tapped push names. What was registered, and the binding under way, are held at module
 * level, so they are shared by all callers and outlast the component. Every wait is followed by a
 * check that the same person is still signed in, since the answer would otherwise be used for
 * somebody else.
 */
import { useEffect } from 'react';
import {
  getAccessToken,
  getAuthGeneration,
  initializeAuth,
  subscribeSession,
  whileSamePerson,
} from '../../core_api/core_client';
import { authAPI } from '../../core_api/endpoints/auth_api';
import { communicationAPI } from '../../core_api/endpoints/communication_api';
import {
  getPassengerMobileDeviceBinding,
  getPassengerPushTokenAfterPermission,
} from '../../core_api/session/device_binding';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { appState } from '../../platform/app_state';
import { push } from '../../platform/push';
import type { PushPayload } from '../../platform/push.types';
import { type PassengerRidePush, parsePassengerRidePush } from './passenger_push';
import { openRunningRide } from './running_ride';
import { openThreadScreen } from './thread_screen';

/**
 * Matches no real registration, because `bindPassengerPush` returns on an empty token before it
 * compares.
 */
const nothingRegistered = { token: '', generation: -1 };
let registered = nothingRegistered;
let binding: { generation: number; completion: Promise<void> } | null = null;

/** Has the phone's push token sent again at the next binding. @public */
export function resetPassengerPushRuntimeState(): void {
  registered = nothingRegistered;
  binding = null;
}

/** Links this phone's push token to whoever is signed in. Without a sign-in it asks for nothing. */
async function bindPassengerPush(): Promise<void> {
  // Read before the first wait, so that the registration is noted under the sign-in it was started
  // for.
  const generation = getAuthGeneration();
  const isSamePerson = whileSamePerson();
  if (!getAccessToken()) return;

  const token = await getPassengerPushTokenAfterPermission();
  if (!token || !isSamePerson()) return;
  // This token is already registered for this sign-in, so a return to the foreground sends
  // nothing. A new token or a new generation gets past this line.
  if (token === registered.token && generation === registered.generation) return;

  const { installation_id, app_package } = await getPassengerMobileDeviceBinding();
  if (!isSamePerson()) return;
  await authAPI.registerMobilePushToken({ installation_id, app_package, expo_push_token: token });
  // Noted only after the request has succeeded; a failed one throws before this, and the next
  // refresh sends the token again.
  if (isSamePerson()) registered = { token, generation };
}

/** Callers of one sign-in share one binding. */
export function refreshPassengerPushBinding(): Promise<void> {
  const generation = getAuthGeneration();
  // A binding started under an earlier generation isn't shared, as it stops once the person has
  // changed.
  if (binding?.generation === generation) return binding.completion;
  const started = {
    generation,
    completion: bindPassengerPush().finally(() => {
      // By now a newer sign-in may have put its own binding here, which this older one must not
      // clear.
      if (binding === started) binding = null;
    }),
  };
  binding = started;
  return started.completion;
}

/**
 * Failures are swallowed because nobody waits for the result; the next trigger tries again.
 */
const refreshQuietly = () => void refreshPassengerPushBinding().catch(() => undefined);

/** Keeps the push token registered and hands over the pushes that are tapped. Returns the function that stops it. */
export function startPassengerPushRuntime(handle: (push: PassengerRidePush) => void): () => void {
  // The launch tap may arrive after the runtime was stopped, and ending the subscriptions doesn't
  // hold that promise back. This flag does.
  let stopped = false;
  const deliver = (tapped: PushPayload | null) => {
    const parsed = stopped ? null : parsePassengerRidePush(tapped);
    if (parsed) handle(parsed);
  };
  // Besides taps, three things lead to a refresh: a changed token, a return to the foreground and
  // a change of session. Most refreshes end early in `bindPassengerPush`.
  const ends = [
    push.onTapped(deliver),
    push.onTokenChange(refreshQuietly),
    appState.subscribe((state) => state === 'active' && refreshQuietly()),
    subscribeSession(refreshQuietly),
  ];
  refreshQuietly();
  // The tap that started the app is fetched separately and takes the same way as later ones.
  push.takeLaunchTap().then(deliver, () => undefined);
  return () => {
    stopped = true;
    for (const end of ends) end();
  };
}

async function openThread(threadId: string, isStopped: () => boolean): Promise<void> {
  // The refusal of a read without a session would take whoever is signing in back to an empty form.
  if (!(await initializeAuth())) return;
  const isSamePerson = whileSamePerson();
  const { threads } = await communicationAPI.getInbox();
  // While the inbox was loading the owner may have stopped, the person changed, or the navigation
  // not yet become ready; in each case the tap is dropped.
  if (isStopped() || !isSamePerson() || !passengerNavigationRef.isReady()) return;
  // Opens only a thread found in this person's own inbox, so a push meant for an earlier passenger
  // of the phone leads nowhere.
  if (threads.some((thread) => thread.id === threadId)) openThreadScreen(threadId);
}

export function PassengerPushRuntimeOwner({ enabled }: { enabled: boolean }) {
  useEffect(() => {
    if (!enabled) return;
    let stopped = false;
    const isStopped = () => stopped;
    const stop = startPassengerPushRuntime(({ threadId, rideId }) => {
      // `threadId` has to be tested first: a message push carries an empty `rideId`.
      const opening = threadId ? openThread(threadId, isStopped) : openRunningRide(rideId, isStopped);
      // A failed opening leaves the passenger on the screen where they are.
      opening.catch(() => undefined);
    });
    return () => {
      stopped = true;
      stop();
    };
  }, [enabled]);
  return null;
}
