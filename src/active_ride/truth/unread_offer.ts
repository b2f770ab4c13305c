import { watchUnreadOffer } from '../../navigation/active_ride_lookup';
import { whenever } from '../active_ride';
import { tellsOfCancellation } from '../cancellation/cancellation_outcome';
import type { RideState } from '../ride_state';

const mayGiveWay = (s: RideState) =>
  s.phase === 'searching' && s.recoveryState === 'NONE' && !tellsOfCancellation(s) && s.screenFocused;

/**
 * Whether a trusted driver's offer is open couldn't be read when the ride was opened. If it is, nobody searches, and its
 * screen takes the place of this one: but not from under a driver who has been found, a cancellation or an open chat.
 */
export const unreadOfferReaction = whenever(
  (s) => [s.unreadOffer, mayGiveWay(s)],
  (ride, isCurrent) => {
    const s = ride.get();
    if (!s.unreadOffer || !mayGiveWay(s)) return;
    return watchUnreadOffer(s.unreadOffer, (offer) => {
      if (!isCurrent()) return;
      ride.set({ unreadOffer: null });
      if (offer) ride.navigation.replace('TrustedDriverFlowScreen', offer);
    });
  },
);
