/*
 * Words what the home screen says about places, route, fare, passenger and the request button, in
 * the language of the state. Most functions try the most specific text first and end in a
 * translated default, trimming labels so that one made of blanks counts as missing. The selectors
 * decide whether a quote or summary still counts and what blocks the request; the functions here
 * turn those decisions into text. Some take only the language and a few fields, so they also serve
 * callers without a whole HomeState.
 */
import type { RideClass } from '../../core_api/ride_create_result';
import { formatClock24, formatDateAnd24Hours, readMoment, wallTime } from '../../localisation/dates';
import { formatCurrencyAmount } from '../../localisation/exact_money';
import { phoneFullText } from '../../localisation/failure_text';
import { fillText } from '../../localisation/fill_text';
import type { TextKey } from '../../localisation/text_keys';
import { translate } from '../../localisation/translate';
import { numberOrNull, textOf } from '../../toolkit/lenient_values';
import { isSamePoint } from '../../toolkit/points';
import { resolvePassengerDistanceUnit } from '../distance_units';
import type { TrustedDriverRouteEligibility } from '../records';
import { normalizeRideType, rideClassTexts } from '../sheets/price_table';
import type { HomeState } from './home_state';
import { requestHintCopy } from './request_hint_copy';
import { formatPointFallbackAddress, toUsableLatLon } from './rules/points';
import { formatDistanceMeters, formatDurationSeconds, routeSummaryFromRouteResult } from './rules/route_geometry';
import { quoteReady, requestBlocker, ridePrimaryAction, summaryOf } from './selectors';

type Reader = Pick<HomeState, 'language'>;

export function translateWithParams(s: Reader, key: TextKey, values: Record<string, string> = {}): string {
  return fillText(translate(s.language, key), values);
}

/**
 * The language is fixed when the translator is made, so a new state needs a new one.
 */
export const translator = (s: Reader) => (key: TextKey) => translate(s.language, key);

const text = translateWithParams;

export const distanceUnit = (s: HomeState) => resolvePassengerDistanceUnit({ mobileContext: s.context });

export const pickupText = (s: HomeState): string => s.pickupAddressLabel.trim() || text(s, 'home.currentGpsPickup');

/** What another screen called the destination, while it is still there; else empty. */
export function handedInName({ params: { prefillDestination }, destination }: HomeState): string {
  // Without usable coordinates the handed-in label isn't used, since nothing would show that it
  // belongs to the present destination.
  const place = toUsableLatLon(prefillDestination?.lat, prefillDestination?.lon);
  return place && isSamePoint(place, destination) ? textOf(prefillDestination?.label).trim() : '';
}

/** The name of the chosen place, else empty. A text that was only typed names no place. */
export const destinationName = (s: HomeState): string =>
  (s.adjustMode !== 'stop' && s.searchQueryFromChoice && s.destinationQuery.trim()) || handedInName(s);

/**
 * The address of the pin comes first, then the name of a chosen or handed-in place, then the
 * general text.
 */
export const destinationText = (s: HomeState): string =>
  s.dropoffAddressLabel.trim() || destinationName(s) || text(s, 'home.pinnedDropoff');

/** The address under which the destination is saved. */
export function destinationAddress(s: HomeState): string {
  const address = s.dropoffAddressLabel.trim();
  // The label may hold the placeholder itself, which names no address. It is recognised by
  // comparison with the translation in the present language, and a text made from the point is
  // used in its place.
  return address && address !== text(s, 'home.pinnedDropoff') ? address : formatPointFallbackAddress(s.destination);
}

export function destinationTitle(s: HomeState): string {
  if (s.activeKey === 'recent') return text(s, 'home.recentMarker');
  // An active key without a label falls back to the general title, as does having no active key.
  return (s.activeKey && s.quickPlaceLabels[s.activeKey]) || text(s, 'home.dropoff');
}

export const stopName = (s: HomeState): string => s.stopLabel.trim() || text(s, 'home.passengerStop');

/**
 * Without a stop the null is passed on, so callers can tell no stop from one without an address,
 * which gets its name or the general stop text.
 */
export const stopText = (s: HomeState): string | null => s.stop && (s.stopAddressLabel.trim() || stopName(s));

export const distanceText = (s: HomeState): string =>
  formatDistanceMeters(routeSummaryFromRouteResult(s.previewRoute).distanceMeters, distanceUnit(s));

export const etaText = (s: HomeState): string =>
  formatDurationSeconds(routeSummaryFromRouteResult(s.previewRoute).durationSeconds);

export const routeText = (s: HomeState): string => `${distanceText(s)} · ${etaText(s)}`;

/**
 * Reads the held snapshot without asking whether it fits the points on screen. The caller must
 * have checked quoteReady first, as economyFareText does.
 */
function fareText(s: HomeState, rideType: RideClass): string {
  const option = s.pricingSnapshot?.options.find(({ ride_type }) => normalizeRideType(ride_type) === rideType);
  const amount = formatCurrencyAmount(option?.passenger_total, s.pricingSnapshot?.currency, { language: s.language });
  return `${text(s, rideClassTexts[rideType])} · ${amount}`;
}

/** Under the drop-off pin's address. It never shows the price of another place. */
export function economyFareText(s: HomeState): string | null {
  // Null means that no fare line belongs here: another screen state, another pin, or no fare asked
  // for yet.
  if (s.homeState !== 'ADJUST_LOCATION' || s.adjustMode !== 'destination' || s.mapFareStatus === 'idle') return null;
  // The words stay during the tries that the app makes by itself.
  const isUnavailable = s.mapFareStatus === 'unavailable' || (s.isFareUnanswered && s.mapFareStatus !== 'ready');
  // Must come before the updating text. After an unanswered attempt the status may change again
  // during a retry, and the line would otherwise flicker between the two texts.
  if (isUnavailable) return text(s, 'payments.quoteUnavailableShort');
  // A ready status alone isn't enough. While the map is being edited, or when the quote no longer
  // fits the points, the old amount is held back and the line says that it is being updated.
  if (s.mapFareStatus !== 'ready' || s.mapEditing || !quoteReady(s)) return text(s, 'payments.updatingRouteAndPrice');
  return fareText(s, 'ECONOMY');
}

export const passengerName = (s: HomeState): string =>
  summaryOf(s)?.full_name?.trim() || text(s, 'home.passengerFallback');

export function ratingText(s: HomeState): string {
  // A missing rating becomes 0, and 0 is shown as a dash rather than as a bad score: 4.86 gives '★
  // 4.9', null gives '★ —'.
  const rating = numberOrNull(summaryOf(s)?.rating_avg) ?? 0;
  return `★ ${rating > 0 ? rating.toFixed(1) : '—'}`;
}

/** By the phone's clock, like the picker, and beside it by the city's where that shows another hour. */
export function reservationTimeText(s: Reader & Pick<HomeState, 'context'>, scheduledAt: unknown): string {
  const moment = readMoment(scheduledAt);
  // A time that is missing or can't be read still gives a general text, so the label isn't empty.
  if (!moment) return text(s, 'home.reservationScheduled');
  const shown = formatDateAnd24Hours(moment, s.language);
  const inCity = cityClock(s.context, moment);
  // Relies on the formatted text ending in the clock time. If the phone shows 14:30 and the city
  // has 14:30 too, nothing is added; if it is 16:30 there, the city's name and time follow.
  return inCity && !shown.endsWith(inCity) ? `${shown} · ${s.context?.city_name} ${inCity}` : shown;
}

function cityClock(context: HomeState['context'], moment: Date): string | null {
  // The name is required as well as the zone, because a second time without its city couldn't be
  // understood.
  if (!context?.timezone || !context.city_name) return null;
  try {
    return formatClock24(wallTime(moment, context.timezone));
  } catch {
    // An engine may not know the zone.
    return null;
  }
}

/** Why the request button is off. For a request without an outcome it can be pressed, and sends the same one again. */
export function requestHint(s: HomeState): string {
  const copy = requestHintCopy[s.language];
  const blocker = requestBlocker(s);
  switch (blocker) {
    case null:
      // No blocker covers two cases: an ordinary request that can be sent, which needs no hint,
      // and a kept one that would be sent again.
      if (ridePrimaryAction(s) !== 'RETRY_PENDING') return '';
      // Compared by identity: the text for an unseen request appears only if unseenIntent is the
      // very object that is kept. An equal copy would get the other text.
      return s.unseenIntent === s.persistedIntent ? copy.unseen : copy.unproved;
    case 'route_error':
      return text(s, 'payments.priceUnavailableTryAgain');
    case 'price':
      return text(s, 'payments.updatingRouteAndPrice');
    case 'payment_loading':
      return text(s, 'payments.loadingMethods');
    case 'payment_error':
      return text(s, 'payments.methodUnavailable');
    case 'payment':
      return text(s, 'payments.chooseMethodRequired');
    case 'recovery':
      // Nothing was sent that could be checked. A collapsed sheet hides the card, which says more.
      return s.recoveryReason === 'PHONE_FULL' ? copy.phone_full : copy.recovery;
    case 'no_bonus':
      // The button's own label is filled into the sentence, so the hint and the button can't name
      // it differently.
      return fillText(copy.no_bonus, { button: text(s, 'home.continueWithoutBonus') });
    default:
      // The remaining blockers are themselves the keys of the copy, so renaming one means renaming
      // its text.
      return copy[blocker];
  }
}

/** Why nothing can be ordered: in the notice, and on the card that stays. */
export function requestFailedText(s: Reader & Pick<HomeState, 'recoveryReason'>): string {
  const failed = text(s, 'payments.requestRideFailed');
  // A full phone adds its explanation on a second line; other reasons get the general sentence
  // alone.
  return s.recoveryReason === 'PHONE_FULL' ? `${failed}\n${phoneFullText[s.language]}` : failed;
}

type Obstacle = { title: TextKey; note: TextKey };

/**
 * Holds text keys rather than texts, so the table doesn't depend on the language. A state that
 * isn't listed has no obstacle to explain.
 */
export const trustedDriverObstacles: Partial<Record<TrustedDriverRouteEligibility, Obstacle>> = {
  empty: { title: 'trusted_driver.empty_title', note: 'trusted_driver.empty_note' },
  context_required: { title: 'trusted_driver.context_required', note: 'trusted_driver.context_required_note' },
  load_failed: { title: 'trusted_driver.list_load_failed', note: 'trusted_driver.list_load_failed_note' },
};

export function trustedDriverHint(s: HomeState): string | null {
  const { trustedDriverEligibility: eligibility } = s;
  // Loading has a text but no entry in the table, so it is handled first. A state found in neither
  // place, such as 'eligible', ends as null and shows no hint.
  const key = eligibility === 'loading' ? 'trusted_driver.loading' : trustedDriverObstacles[eligibility]?.note;
  return key ? text(s, key) : null;
}
