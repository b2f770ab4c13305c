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

export function shouldAdoptLiveLocationAsEditablePickup(home: {
  stage: string;
  pickupFollowsLiveLocation: boolean;
  hasConfirmedPickup: boolean;
  mapEditing: boolean;
}): boolean {
  return home.stage === 'pickup' && home.pickupFollowsLiveLocation && !home.hasConfirmedPickup && !home.mapEditing;
}
