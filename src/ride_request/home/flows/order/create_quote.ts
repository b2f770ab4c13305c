/*
 * Makes sure that a ride is ordered at a price which the passenger has seen and the server still
 * holds. ensureRideQuote finds or refreshes the priced session; syncPreRideSessionBeforeCreate
 * then sends the points to that session and compares the answer with the screen. The first tells
 * the passenger and returns null when it can't go on, while the second throws codes for the caller
 * to handle. Both may discard the quote, so callers must read the pricing again afterwards.
 */
import { api } from '../../../../core_api/core_client';
import type { RideClass } from '../../../../core_api/ride_create_result';
import type { TextKey } from '../../../../localisation/text_keys';
import { sessionPath } from '../../../quote/map_fare_client';
import { isAuthoritativePreRideSessionAbsence, passengerMapFareQuoteUnchanged } from '../../../quote/map_fare_quote';
import { readPreRideSession } from '../../../quote/pre_ride_records';
import { corePreRideSessionMatchesExpectedRoute, resolveCorePreRideRouteIdentity } from '../../../quote/route_identity';
import type { CorePreRideRouteIdentity } from '../../../records';
import { buildPricingByRideType, readFigure } from '../../../sheets/price_table';
import type { Home } from '../../home';
import type { HomeState } from '../../home_state';
import { createRideRequestError } from '../../rules/failures';
import { isUnchosenDestinationPoint, toUsableLatLon } from '../../rules/points';
import {
  isDestinationChosen,
  isQuoteLoading,
  quoteReady,
  routePoints,
  selectedPricedOption,
  shownPricing,
} from '../../selectors';
import { clearPreRideQuote, discardPreRideSession, holdQuote } from '../held_quote';
import { notify, requireConfirmedPickup } from '../notices';
import { requirePickupProof, rideStop } from '../quote';
import { openRoutePreview } from '../route_preview';

/** The class's price as the sheet shows it. */
function shownFare(s: HomeState, rideType: RideClass): string | null {
  // Amount and currency form one text, so the same figure in another currency counts as another
  // price.
  const price = buildPricingByRideType(shownPricing(s)?.options)[rideType];
  return price && `${readFigure(price.total)} ${price.currency}`;
}

/** The session whose price may be booked. Null after telling the passenger why not. */
export async function ensureRideQuote(home: Home, rideType: RideClass, forceRefresh: boolean): Promise<string | null> {
  const refuse = (key: TextKey) => {
    notify(home, key);
    return null;
  };
  // A function and not a value, because the session and its pricing can be replaced during the
  // wait below.
  const pricedSession = () => (selectedPricedOption(shownPricing(home.get()), rideType) ? home.get().sessionId : null);
  if (!requireConfirmedPickup(home)) return null;
  if (!isDestinationChosen(home.get())) return refuse('payments.dropoffRequired');
  if (isQuoteLoading(home.get())) return refuse('payments.updatingRouteAndPrice');
  // Has to be read before the session is discarded on the next line, or there would be no earlier
  // price to compare.
  const agreedFare = shownFare(home.get(), rideType);
  if (forceRefresh) discardPreRideSession(home);
  const restoreExact = home.get().quoteRefreshRequired;
  // A current price for this class is used as it stands, without asking the server.
  if (!restoreExact && pricedSession()) return pricedSession();

  notify(home, 'payments.refreshingRideQuote');
  const reason = restoreExact ? 'request_refresh_restored_quote' : 'request_refresh_quote';
  await openRoutePreview(home, forceRefresh ? 'request_refresh_quote_forced' : reason, { restoreExact });
  // Why there is no price has been said.
  if (!quoteReady(home.get())) return null;
  // Only a forced refresh may go straight on, and only at an equal price: "18.5 EUR" before and
  // after returns the session, "19 EUR" after refuses. An unforced refresh ends in a refusal even
  // at the same price, so the passenger presses again.
  const isAgreed = forceRefresh && agreedFare !== null && agreedFare === shownFare(home.get(), rideType);
  // The passenger looks at another price, and at one that they had left, before they press again.
  return (isAgreed && pricedSession()) || refuse('payments.quoteNeedsRefresh');
}

/** Proves that the server holds the points on screen at the price on screen, and rejects with a code if it doesn't. */
export async function syncPreRideSessionBeforeCreate(home: Home, sessionId: string): Promise<CorePreRideRouteIdentity> {
  const s = home.get();
  const points = routePoints(s);
  if (!points) throw createRideRequestError('pickup_confirmation_required');
  if (!isDestinationChosen(s)) throw createRideRequestError('dropoff_destination_required');
  // Notices that the fare was replaced during the request; an answer to the old one must not be
  // held.
  const isSameFare = () => home.get().fareGeneration === s.fareGeneration;
  // An undefined stop is left out of the JSON, while null is sent. Null is used when the held
  // session has a stop and the screen no longer does, so that the removal reaches the server.
  const body = {
    pickup: points.pickup,
    destination: points.destination,
    stop: rideStop(s) ?? (s.preRideSession?.stop ? null : undefined),
    location_proof: requirePickupProof(),
    precision_mode: s.precisionMode,
    zoom: s.mapZoom ?? undefined,
  };
  const { data } = await api.patch(sessionPath(sessionId), body).catch((failure) => {
    // Other failures, and those of a fare that has been replaced, are passed on untouched. The
    // session is discarded only when the server clearly says that it is gone.
    if (!isSameFare() || !isAuthoritativePreRideSessionAbsence(failure)) throw failure;
    discardPreRideSession(home);
    clearPreRideQuote(home);
    throw createRideRequestError('pre_ride_quote_review_required');
  });
  if (!isSameFare()) throw createRideRequestError('pre_ride_session_route_mismatch');

  const session = readPreRideSession(data);
  const pickup = toUsableLatLon(session.pickup?.lat, session.pickup?.lon);
  const destination = toUsableLatLon(session.destination?.lat, session.destination?.lon);
  // The server's own copy of the points is tested, since a session without a real drop-off can't
  // be booked whatever the screen shows.
  if (!pickup || !destination || isUnchosenDestinationPoint(pickup, destination)) {
    throw createRideRequestError('dropoff_destination_required');
  }
  const expected = { sessionId, ...points };
  if (!corePreRideSessionMatchesExpectedRoute(session, expected)) {
    throw createRideRequestError('pre_ride_session_route_mismatch');
  }
  const { pricing } = session;
  const identity = resolveCorePreRideRouteIdentity(session, pricing, expected);
  // Compared with the pricing from before the request. If it is missing or differs, the new
  // session is kept but the quote is cleared, so the passenger has to look at the price again.
  if (!pricing || !identity || !passengerMapFareQuoteUnchanged(s.pricingSnapshot, pricing, identity)) {
    home.set({ preRideSession: session });
    clearPreRideQuote(home);
    throw createRideRequestError('pre_ride_quote_review_required');
  }
  // Held before returning, because the caller takes the priced option from the state right after
  // this.
  holdQuote(home, { session, pricing, identity }, points);
  return identity;
}
