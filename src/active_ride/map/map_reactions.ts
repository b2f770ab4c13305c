import { type RideReaction, whenever } from '../active_ride';
import { isMapSeen } from '../selectors';
import { fitReactions } from './camera/fits';
import { followReaction } from './camera/follow';
import { overviewReactions } from './camera/overview';
import { driverTarget } from './map_selectors';
import { guidanceMetricsReaction } from './sheet_texts';

/** They come after the route's, which put the car on its line. */
export const mapReactions: RideReaction[] = [
  whenever(
    (s) => [driverTarget(s), isMapSeen(s)],
    (ride) => ride.work.driverGlide?.moveTo(driverTarget(ride.get()), isMapSeen(ride.get())),
  ),
  ...fitReactions,
  ...overviewReactions,
  followReaction,
  guidanceMetricsReaction,
];
