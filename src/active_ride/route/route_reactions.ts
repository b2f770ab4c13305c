import type { RideReaction } from '../active_ride';

export const routeReactions: RideReaction[] = [];
