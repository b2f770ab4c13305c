import { type Fields, fieldsOf, listOf } from '../../../toolkit/lenient_values';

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

/**
 * What a raw event of a map view is about: its first feature, or the event itself when it carries none.
 * @public
 */
export function passengerHomeMapFeature(event: unknown): Fields {
  const { features } = fieldsOf(event);
  return fieldsOf(listOf(features)[0] ?? event);
}

/**
 * A move by the passenger's own finger, never one by a camera command.
 * @public
 */
export const isPassengerHomeMapGesture = (event: unknown): boolean =>
  fieldsOf(passengerHomeMapFeature(event).properties).isUserInteraction === true;

/**
 * In every stage, and over a previewed route too.
 * @public
 */
export const shouldShowPassengerLiveMarker = ({ hasEligibleLocation }: { hasEligibleLocation: boolean }): boolean =>
  hasEligibleLocation;
