/** While the passenger looks for the pickup and leaves the map alone, the camera stays with them. */
export function shouldFollowPassengerHome(map: {
  homeState: string;
  stage: string;
  followSelf: boolean;
  gestureInProgress: boolean;
  mapReady: boolean;
  commandsEnabled: boolean;
}): boolean {
  return (
    map.homeState === 'ADJUST_LOCATION' &&
    map.stage === 'pickup' &&
    map.followSelf &&
    !map.gestureInProgress &&
    map.mapReady &&
    map.commandsEnabled
  );
}

type MapFeature = { properties?: { isUserInteraction?: unknown } | null };
type MapEvent = MapFeature & { features?: readonly MapFeature[] | null };

export function passengerHomeMapFeature(event: MapEvent): MapFeature {
  return event.features?.[0] ?? event;
}

/** The camera's own moves report their region too; only the passenger's count as gestures. */
export function isPassengerHomeMapGesture(event: MapEvent): boolean {
  return passengerHomeMapFeature(event).properties?.isUserInteraction === true;
}

export function shouldAdoptLiveLocationAsEditablePickup(home: {
  stage: string;
  pickupFollowsLiveLocation: boolean;
  hasConfirmedPickup: boolean;
  mapEditing: boolean;
}): boolean {
  return home.stage === 'pickup' && home.pickupFollowsLiveLocation && !home.hasConfirmedPickup && !home.mapEditing;
}

/** In every stage, as long as there is a fix that may be shown. */
export function shouldShowPassengerLiveMarker({ hasEligibleLocation }: { hasEligibleLocation: boolean }): boolean {
  return hasEligibleLocation;
}
