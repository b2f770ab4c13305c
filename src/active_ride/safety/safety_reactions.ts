import type { RideReaction } from '../active_ride';
import { rideChatReactions } from '../room/ride_chat';
import { lostPhotoReaction, rideCheckPoll } from './ride_check';

export const safetyReactions: RideReaction[] = [...rideChatReactions, rideCheckPoll, lostPhotoReaction];
