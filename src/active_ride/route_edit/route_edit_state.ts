import type { FoundPlace } from '../../map_clients/geocoding';
import type { GeoPoint } from '../../toolkit/points';
import type { PassengerRouteMutationSnapshot, RouteMutationTitle } from './route_mutation_snapshot';

export type RouteEditMode = 'stop' | 'dropoff';

type PlaceSearch = {
  placeSearchResults: readonly FoundPlace[];
  placeSearchLoading: boolean;
  placeSearchOffline: boolean;
  placeSearchUnavailable: boolean;
  /** The search that the results and flags belong to; null until the present text has an answer. */
  placeSearchResultSequence: number | null;
};

export type RouteEditState = PlaceSearch & {
  routeEditMode: RouteEditMode | null;
  routeEditPoint: GeoPoint | null;
  /** The passenger moves the map; the point follows when it rests. */
  routeEditPointMoves: boolean;
  /** Confirmed meanwhile. */
  routeEditConfirmsAtRest: boolean;
  placeSearchQuery: string;
  /** Of a place picked from the results, for as long as the point stays on it. */
  chosenPlaceShortLabel: string | null;
  chosenPlaceDisplayLabel: string | null;
};

export const NO_PLACE_SEARCH: PlaceSearch = {
  placeSearchResults: [],
  placeSearchLoading: false,
  placeSearchOffline: false,
  placeSearchUnavailable: false,
  placeSearchResultSequence: null,
};

export const NO_CHOSEN_PLACE = { chosenPlaceShortLabel: null, chosenPlaceDisplayLabel: null };

/** For a button that takes the map over from the finger: the point stays where it was last seen. */
export const NO_POINT_MOVE = { routeEditPointMoves: false, routeEditConfirmsAtRest: false };

export const initialRouteEditState = (): RouteEditState => ({
  ...NO_PLACE_SEARCH,
  ...NO_CHOSEN_PLACE,
  ...NO_POINT_MOVE,
  routeEditMode: null,
  routeEditPoint: null,
  placeSearchQuery: '',
});

export type RouteEditWork = {
  placeSearchSequence: number;
  /** The route as the passenger was last told of it. */
  lastRouteMutationSnapshot: PassengerRouteMutationSnapshot | null;
  /** A change that was announced before its fare was known. */
  pendingRouteMutationToast: { key: string; title: RouteMutationTitle } | null;
};

export const initialRouteEditWork = (): RouteEditWork => ({
  placeSearchSequence: 0,
  lastRouteMutationSnapshot: null,
  pendingRouteMutationToast: null,
});
