import {
  PASSENGER_ROUTE_MUTATION_AUTHORIZATION_REQUIRED,
  type PassengerCapabilityKey,
} from '../../../core_api/capability_policy';
import type { TextKey } from '../../../localisation/text_keys';
import { clock } from '../../../platform/clock';
import { keyboard } from '../../../platform/keyboard';
import type { Home } from '../home';
import { isLongNotice } from '../rules/layout';
import { allows, summaryOf } from '../selectors';
import { translateWithParams } from '../texts';

const NOTICE_MS = 2000;
const LONG_NOTICE_MS = 6200;
const HINT_MS = 5200;
const THROTTLE_MS = 10_000;

type Values = Record<string, string>;

/** A line that shows for a moment. The refusal for missing verification opens its dialog instead. */
export function showNotice(home: Home, message: string): void {
  if (message === PASSENGER_ROUTE_MUTATION_AUTHORIZATION_REQUIRED) {
    home.timers.cancel('notice');
    home.set({ noticeText: null, verificationPromptVisible: true });
    return;
  }
  home.set({ noticeText: message });
  home.timers.start('notice', isLongNotice(message) ? LONG_NOTICE_MS : NOTICE_MS, () => home.set({ noticeText: null }));
}

export const notify = (home: Home, key: TextKey, values?: Values): void =>
  showNotice(home, translateWithParams(home.get(), key, values));

/** The same notice again only after a while, however often its cause returns. */
export function showThrottledNotice(home: Home, key: string, message: string, windowMs = THROTTLE_MS): void {
  const { noticeThrottle } = home.work;
  const nowMs = clock.monotonic();
  if (nowMs - (noticeThrottle.get(key) ?? Number.NEGATIVE_INFINITY) < windowMs) return;
  noticeThrottle.set(key, nowMs);
  showNotice(home, message);
}

/** The line above the sheet's button while the drop-off or a stop is chosen. */
export function showHint(home: Home, key: TextKey, values?: Values): void {
  // The list under the search field covers that line, and on the phone a tap on the list leaves the field its focus.
  if (home.get().searchFocused) keyboard.dismiss();
  home.set({ hintText: translateWithParams(home.get(), key, values) });
  home.timers.start('hint', HINT_MS, () => home.set({ hintText: null }));
}

/** False, and the passenger is asked to verify the account, when the server hasn't granted it. */
export function requireCapability(home: Home, capability: PassengerCapabilityKey): boolean {
  const s = home.get();
  const isAllowed = allows(s, capability);
  // Until the summary is there, nobody knows whether they are verified.
  if (!summaryOf(s)) notify(home, 'map.loadingHome');
  else if (!isAllowed) showNotice(home, PASSENGER_ROUTE_MUTATION_AUTHORIZATION_REQUIRED);
  return isAllowed;
}

export function requireConfirmedPickup(home: Home) {
  const { confirmedPickup } = home.get();
  if (!confirmedPickup) notify(home, 'home.confirmPickupBeforeStop');
  return confirmedPickup;
}

export function openVerification(home: Home): void {
  home.set({ verificationPromptVisible: false });
  home.navigation.navigate('PassengerVerificationScreen');
}
