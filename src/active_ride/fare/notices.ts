/*
 * Pairs the title and body text keys that tell the passenger how a fare change stands, and puts
 * them on screen as toasts. A notice holds keys only, which become text from the ride's state at
 * the moment of showing. The shared pending title also serves as a mark, by which a notice of a
 * change still being checked is recognised and taken down.
 */
import type { PassengerTextKey } from '../../localisation/text_keys';
import { clock } from '../../platform/clock';
import type { ActiveRide } from '../active_ride';
import { formatText } from '../texts';
import { hideToast, showToast } from '../toast';

export type Notice = { title: PassengerTextKey; body: PassengerTextKey };

/**
 * A notice built here can be withdrawn by `retractPendingNotice`; one with another title stays.
 */
export const pendingNotice = (body: PassengerTextKey): Notice => ({
  title: 'activeRide.fareReconsent.pendingTitle',
  body,
});
export const failedNotice = (body: PassengerTextKey): Notice => ({
  title: 'activeRide.fareReconsent.failedTitle',
  body,
});

export const STORAGE_UNAVAILABLE = pendingNotice('activeRide.fareReconsent.storageUnavailable');
export const STORAGE_UNREADABLE = pendingNotice('activeRide.fareReconsent.storageUnreadable');
export const PREPARE_RECOVERY = pendingNotice('activeRide.fareReconsent.prepareRecovery');
export const AWAITING_DECISION = pendingNotice('activeRide.fareReconsent.awaitingDecisionRecovery');
export const RECONCILING = pendingNotice('activeRide.fareReconsent.paymentReconciling');
export const TRUTH_REFRESHING = pendingNotice('activeRide.fareReconsent.truthRefreshing');
export const PRICE_MOVED = failedNotice('activeRide.fareReconsent.rideChanged');
export const RECONCILED: Notice = {
  title: 'activeRide.fareReconsent.acceptedTitle',
  body: 'activeRide.fareReconsent.reconciled',
};
export const CONTRADICTION: Notice = {
  title: 'activeRide.fareReconsent.contradictionTitle',
  body: 'activeRide.fareReconsent.contradictionBody',
};
export const CANCELLATION_UNRESOLVED: Notice = {
  title: 'activeRide.cancelRecoveryTitle',
  body: 'activeRide.cancelRecoveryBody',
};

/** For a change that the server says took no effect. */
export const noEffectNotice = (status: string): Notice =>
  failedNotice(status === 'EXPIRED' ? 'activeRide.fareReconsent.expired' : 'activeRide.fareReconsent.failed');

/**
 * ACCEPT and DECLINE both give RECONCILING, since with either one on file the passenger has
 * nothing left to answer.
 */
export const restoredNotice = ({ decision }: { decision: string }): Notice =>
  decision === 'AWAITING_DECISION' ? AWAITING_DECISION : RECONCILING;

/** `step` only names the notice. */
export function showNotice(ride: ActiveRide, step: string, notice: Notice, values?: Record<string, string>): void {
  const s = ride.get();
  // `values` fill the body alone, so a placeholder in a title would get no value.
  const [title, body] = [formatText(s, notice.title), formatText(s, notice.body, values)];
  showToast(ride, { id: `${step}-${clock.now()}`, kind: 'system', title, body });
}

/** For a change that is proved: whichever step has said that it is being checked, it isn't any more. */
export function retractPendingNotice(ride: ActiveRide): void {
  const s = ride.get();
  // With no toast up, the left side is undefined and nothing is hidden. A toast with another
  // title, such as a failure, is left alone.
  if (s.toast?.title === formatText(s, 'activeRide.fareReconsent.pendingTitle')) hideToast(ride);
}
