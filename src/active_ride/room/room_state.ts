import { clock } from '../../platform/clock';
import type { GeoPoint } from '../../toolkit/points';

/** Times are epoch seconds: `ts` of the capture, `receivedAtSec` of the arrival (frames of the socket only). */
export type PassengerDriverLocationFrame = GeoPoint & {
  ts: number;
  receivedAtSec?: number;
  speed_mps?: number;
  accuracy_m?: number;
};

export type PassengerRoomLocationFrame = GeoPoint & { ts: number; receivedAtSec: number };

export type RemoteDriverPresentation = { location: PassengerDriverLocationFrame | null; bearing: number };

export type RoomState = {
  rideRoomHealthy: boolean;
  /** The last frame that was adopted, whether or not it moved the car. */
  lastDriverFrame: PassengerDriverLocationFrame | null;
  latestDriverPosition: GeoPoint | null;
  remoteDriverPresentation: RemoteDriverPresentation;
  driverLocationActorId: string | null;
  locationLive: boolean;
  /** The passenger's own position as the ride room relayed it. */
  passengerRoomLocation: PassengerRoomLocationFrame | null;
  passengerRoomLocationFresh: boolean;
  /** The phone's own fix. */
  passengerStableLocation: GeoPoint | null;
  dropoffNavigationClosedRideId: string | null;
};

export const initialRoomState = (): RoomState => ({
  rideRoomHealthy: false,
  lastDriverFrame: null,
  latestDriverPosition: null,
  remoteDriverPresentation: { location: null, bearing: 0 },
  driverLocationActorId: null,
  locationLive: false,
  passengerRoomLocation: null,
  passengerRoomLocationFresh: false,
  passengerStableLocation: null,
  dropoffNavigationClosedRideId: null,
});

export type RoomWork = {
  isPublishingLocation: boolean;
  /** When the ride's page was opened, by the phone's clock. */
  openedAtMs: number;
};

export const initialRoomWork = (): RoomWork => ({ isPublishingLocation: false, openedAtMs: clock.now() });
