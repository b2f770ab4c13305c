import type { FoundPlace } from '../../map_clients/geocoding';
import type { GeoPoint } from '../../toolkit/points';

export type RouteEditState = {
  routeEditMode: 'stop' | 'dropoff' | null;
  routeEditPoint: GeoPoint | null;
  placeSearchQuery: string;
  placeSearchResults: readonly FoundPlace[];
  placeSearchLoading: boolean;
  placeSearchOffline: boolean;
  placeSearchUnavailable: boolean;
  placeSearchResultSequence: number | null;
  chosenPlaceShortLabel: string | null;
  chosenPlaceDisplayLabel: string | null;
};

export const initialRouteEditState = (): RouteEditState => ({
  routeEditMode: null,
  routeEditPoint: null,
  placeSearchQuery: '',
  placeSearchResults: [],
  placeSearchLoading: false,
  placeSearchOffline: false,
  placeSearchUnavailable: false,
  placeSearchResultSequence: null,
  chosenPlaceShortLabel: null,
  chosenPlaceDisplayLabel: null,
});

export type RouteEditWork = Record<never, never>;

export const initialRouteEditWork = (): RouteEditWork => ({});
