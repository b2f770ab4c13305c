import type { RideReaction } from '../active_ride';
import { driverOnRouteReaction } from './driver_on_route';
import { liveRouteReactions } from './live_route';
import { navigationLanesReaction } from './performance_lanes';
import { walkReactions } from './walk';
import { wholeRideRouteReactions } from './whole_ride_routes';

/** The routes first, then the car on the one that is shown. */
export const routeReactions: RideReaction[] = [
  ...wholeRideRouteReactions,
  ...liveRouteReactions,
  driverOnRouteReaction,
  ...walkReactions,
  navigationLanesReaction,
];
