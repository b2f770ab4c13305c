import type { RideReaction } from '../active_ride';

export const fareScopeReactions: RideReaction[] = [];
export const fareReactions: RideReaction[] = [];
