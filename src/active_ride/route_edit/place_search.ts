/*
 * Turns the text typed into a route edit into a list of places, and a picked place into the edit's
 * point and labels. Typing stores the text and clears what belonged to the old one; the search
 * then runs on that state after a pause and writes its results or failure flags back. Choosing a
 * place writes text and display label alike, which is how the search knows not to run again for
 * it. The reverse lookup stands apart: it touches no ride state and gives an address or null.
 */
import { readUntilAnswered } from '../../core_api/read_until_answered';
import { type FoundPlace, reverseGeocodeNominatimTJ, searchDestinationNominatim } from '../../map_clients/geocoding';
import type { GeoPoint } from '../../toolkit/points';
import type { ActiveRide } from '../active_ride';
import { centerCameraOnEditPoint } from '../map/camera/modes';
import { pickupPoint } from '../places';
import { countryCode } from '../selectors';
import { NO_CHOSEN_PLACE, NO_PLACE_SEARCH } from './route_edit_state';

const SHORTEST_QUERY = 2;
const TYPING_PAUSE_MS = 350;
const RESULTS = 5;
const REVERSE_GEOCODE_TIMEOUT_MS = 3500;

export function typeRouteEditQuery(ride: ActiveRide, placeSearchQuery: string): void {
  // Setting the same text again would wipe the results and the labels of a chosen place.
  if (placeSearchQuery === ride.get().placeSearchQuery) return;
  ride.set({ ...NO_PLACE_SEARCH, ...NO_CHOSEN_PLACE, placeSearchQuery });
}

/** Runs whenever the edit, its text or the country changes; the returned function gives the search up. */
export function searchPassengerRouteEditPlaces(ride: ActiveRide, isCurrent: () => boolean) {
  const s = ride.get();
  const query = s.placeSearchQuery.trim();
  // After a choice the text equals the display label, so "School, Town" put there by a pick isn't
  // looked up again.
  if (!s.routeEditMode || query.length < SHORTEST_QUERY || query === s.chosenPlaceDisplayLabel) return;
  const sequence = ++ride.work.placeSearchSequence;
  const abort = new AbortController();
  // Loading starts before the typing pause, so the old results are gone while the timer still
  // runs.
  ride.set({ ...NO_PLACE_SEARCH, placeSearchLoading: true });

  let stopAsking = () => {};
  const ask = async () => {
    const answer = await searchDestinationNominatim(query, {
      countryCode: countryCode(s),
      limit: RESULTS,
      origin: s.passengerRoomLocation ?? pickupPoint(s) ?? s.routeEditPoint,
      signal: abort.signal,
    });
    // An outdated search reports itself as answered and leaves the state to its successor.
    if (!isCurrent()) return true;
    ride.set({
      placeSearchResults: answer.status === 'ok' ? answer.results : [],
      placeSearchLoading: false,
      placeSearchOffline: answer.status === 'offline',
      placeSearchUnavailable: answer.status === 'unavailable',
      placeSearchResultSequence: sequence,
    });
    // An offline or unavailable answer is shown but doesn't count as answered.
    return answer.status === 'ok';
  };
  const timer = setTimeout(() => {
    // Who has moved the map to the place since the first answer would get the results under the finger.
    const isMoved = () => !ride.get().placeSearchLoading && ride.get().routeEditPoint !== s.routeEditPoint;
    stopAsking = readUntilAnswered(async () => isMoved() || ask());
  }, TYPING_PAUSE_MS);

  return () => {
    // The search may be given up in the pause, between two attempts or during a request; each of
    // the three calls covers one of these.
    clearTimeout(timer);
    stopAsking();
    abort.abort();
  };
}

export function choosePassengerRouteEditPlace(ride: ActiveRide, place: FoundPlace): void {
  const point = { lat: place.lat, lon: place.lon };
  // Either text stands in for an empty other one, and the labels become null when both are empty.
  const [short, full] = [place.shortAddress.trim(), place.displayName.trim()];
  ride.set({
    ...NO_PLACE_SEARCH,
    routeEditPoint: point,
    placeSearchQuery: full || short,
    chosenPlaceShortLabel: short || full || null,
    chosenPlaceDisplayLabel: full || short || null,
  });
  centerCameraOnEditPoint(ride, point);
}

/** Null when the address isn't known in time: a change doesn't wait for it. */
export async function reverseGeocodeRouteEditPoint({ lat, lon }: GeoPoint): Promise<string | null> {
  const abort = new AbortController();
  const timer = setTimeout(() => abort.abort(), REVERSE_GEOCODE_TIMEOUT_MS);
  const found = await reverseGeocodeNominatimTJ(lat, lon, { signal: abort.signal });
  clearTimeout(timer);
  // An empty address also ends as null, since `||` passes over empty strings.
  return (found.status === 'ok' && (found.shortAddress || found.displayName)) || null;
}
