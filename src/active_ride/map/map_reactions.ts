import type { RideReaction } from '../active_ride';

export const mapReactions: RideReaction[] = [];
