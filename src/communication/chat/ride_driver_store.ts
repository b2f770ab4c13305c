import { create } from 'zustand';

type RideDriver = {
  rideId: string;
  /** Empty while nobody drives. */
  name: string;
  /** What was written before went to another driver, or came from one. */
  acceptedAt: string;
};

/** Whom a ride's chat talks to. The ride's page beneath the chat says it, once it has read the ride. */
export const useRideDriverStore = create<{ driver: RideDriver | null }>(() => ({ driver: null }));
