/*
 * Follows the phone's own position, sends it to the server while the ride allows it, and tracks
 * how long the passenger's position from the room stays fresh. The location store feeds both the
 * ride's state and the publishing loop, which reads the store directly on each tick. Server time
 * stamps what is sent and ages what came from the room, while a monotonic clock paces the sending.
 */
import { postPassengerLocation } from '../../core_api/endpoints/passenger_location_api';
import { serverNow } from '../../core_api/server_clock';
import { useLocationPipelineStore } from '../../location/location_store';
import { clock } from '../../platform/clock';
import { toUsableLatLon } from '../../ride_request/home/rules/points';
import { type GeoPoint, getDistanceMeters, isSamePoint } from '../../toolkit/points';
import { type ActiveRide, whenever } from '../active_ride';
import { resolvePassengerLocationFreshnessEpoch } from './frame_rules';
import { passengerPublishAllowed } from './presence';
import { selectPassengerPublishLocation, shouldPublishPassengerLocationNow } from './publish_rules';

const PUBLISH_TICK_MS = 800;
const STALE_AFTER_MS = 60_000;
const PACE = { minIntervalMs: 1000, minMoveM: 5, stationaryHeartbeatMs: 10_000 };
const ACTIVE_RIDE_ROOM_LOCATION_FRESH_S = 30;

function followStableFix(ride: ActiveRide) {
  function read(): void {
    const { location } = useLocationPipelineStore.getState();
    const point = toUsableLatLon(location?.latitude, location?.longitude);
    const known = ride.get().passengerStableLocation;
    // An unmoved fix keeps the former object, so readers that compare by identity see no change.
    ride.set({ passengerStableLocation: isSamePoint(point, known, 0) ? known : point });
  }
  // The subscription reports only later changes, so the present fix has to be read once first.
  read();
  return useLocationPipelineStore.subscribe(read);
}

function runPassengerLocationPublishLoop(ride: ActiveRide) {
  const rideId = ride.get().screenRideId;
  if (!rideId || !passengerPublishAllowed(ride.get())) return;
  // Local to one run of the loop: a restart has no last point, and its first usable fix counts as
  // infinitely far and long ago.
  let lastSent: { point: GeoPoint; at: number } | null = null;

  async function tick(): Promise<void> {
    // The flag lives on the ride rather than in the loop, so a restarted loop also waits for a
    // request still under way.
    if (ride.work.isPublishingLocation) return;
    const serverNowMs = serverNow();
    const { location, updatedAtMs, source } = useLocationPipelineStore.getState();
    const { point } = selectPassengerPublishLocation({
      stableLocation: location,
      stableUpdatedAtMs: updatedAtMs,
      stableSource: source,
      nowMs: clock.now(),
      serverNowMs,
      staleAfterMs: STALE_AFTER_MS,
    });
    if (!point) return;
    const movedM = lastSent ? getDistanceMeters(lastSent.point, point) : Number.POSITIVE_INFINITY;
    const at = clock.monotonic();
    const elapsedMs = lastSent ? at - lastSent.at : Number.POSITIVE_INFINITY;
    if (!shouldPublishPassengerLocationNow({ elapsedMs, movedM, ...PACE })) return;
    // Noted before the request, so the interval runs from the start of sending, not from the
    // reply.
    lastSent = { point, at };
    ride.work.isPublishingLocation = true;
    await postPassengerLocation({ ...point, rideId, ts: serverNowMs / 1000 });
    ride.work.isPublishingLocation = false;
  }

  const timer = setInterval(tick, PUBLISH_TICK_MS);
  void tick();
  return () => clearInterval(timer);
}

function ageRoomLocation(ride: ActiveRide) {
  const frame = ride.get().passengerRoomLocation;
  // A capture time more than 30 seconds off gives way to the time of receipt: captured at 900 and
  // received at 1010, the frame is fresh until 1040. Without a frame the limit is 0, which is long
  // past.
  const freshUntilSec = frame ? resolvePassengerLocationFreshnessEpoch(frame) + ACTIVE_RIDE_ROOM_LOCATION_FRESH_S : 0;
  const leftMs = freshUntilSec * 1000 - serverNow();
  ride.set({ passengerRoomLocationFresh: leftMs >= 0 });
  if (leftMs < 0) return;
  const timer = setTimeout(() => ride.set({ passengerRoomLocationFresh: false }), leftMs);
  return () => clearTimeout(timer);
}

export const ownPositionReactions = [
  whenever(() => [], followStableFix),
  whenever((s) => [s.passengerRoomLocation], ageRoomLocation),
  whenever((s) => [passengerPublishAllowed(s)], runPassengerLocationPublishLoop),
];
