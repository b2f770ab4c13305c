import { apiBaseToWsBase } from '../../core_api/addresses';
import { getApiBaseUrl } from '../../core_api/core_client';
import { keepSocketOpen } from '../../core_api/reconnecting_socket';
import { serverNow } from '../../core_api/server_clock';
import { toUsableLatLon } from '../../ride_request/home/rules/points';
import { fieldsOf, numberOrNull, readJson, trimmed } from '../../toolkit/lenient_values';
import { type ActiveRide, whenever } from '../active_ride';
import { isCancelledStatus } from '../record/ride_record';
import type { RideState } from '../ride_state';
import { acceptedDriverId, passengerId } from '../selectors';
import { completeRideLocally, readRideAgain } from '../truth/snapshot';
import { loadRideStops } from '../truth/stops';
import { getPassengerRideRoomConnectionIdentity } from '../truth/truth_rules';
import { adoptDriverFrame } from './driver_position';
import {
  canRetainDriverMarkerForPhase,
  captureTimeToBeat,
  motionOf,
  shouldAcceptPassengerRideLocationFrame,
} from './frame_rules';

const CANCEL_EVENTS = ['ride.cancelled', 'ride_cancelled'];
const ROUTE_EVENTS = ['ride.stop_added', 'ride.stop_removed', 'ride.destination_changed', 'ride.route.updated'];

/** What isn't JSON reads as an event of no type. */
function readRideRoomEvent(text: string) {
  const fields = fieldsOf(readJson(text));
  const payload = fieldsOf(fields.payload);
  const type = trimmed(fields.type);
  const status = trimmed(fields.status ?? payload.status).toLowerCase();
  return {
    type,
    status: status || (CANCEL_EVENTS.includes(type) ? 'cancelled' : ''),
    rideId: trimmed(fields.ride_id ?? fields.rideId ?? payload.ride_id),
    role: fields.role,
    actorId: trimmed(fields.actor_id ?? fields.actorId),
    point: toUsableLatLon(fields.lat, fields.lon),
    ts: numberOrNull(fields.ts) ?? 0,
    motion: motionOf(fields),
  };
}

type RideRoomEvent = ReturnType<typeof readRideRoomEvent>;

function handleLocation(ride: ActiveRide, { role, point, ts, actorId, rideId, motion }: RideRoomEvent): void {
  const s = ride.get();
  const isDriver = role === 'driver';
  if (!point || (isDriver && !canRetainDriverMarkerForPhase(s.phase))) return;
  const receivedAtSec = serverNow() / 1000;
  const isAccepted = shouldAcceptPassengerRideLocationFrame({
    connectionRideId: s.screenRideId,
    eventRideId: rideId,
    expectedActorId: isDriver ? acceptedDriverId(s) : passengerId(s),
    eventActorId: actorId,
    previousCaptureTs: captureTimeToBeat(isDriver ? s.lastDriverFrame : s.passengerRoomLocation, ts, receivedAtSec),
    incomingCaptureTs: ts,
  });
  if (!isAccepted) return;
  const frame = { ...point, ts, receivedAtSec };
  if (isDriver) {
    // By its arrival: the driver's clock may be off.
    ride.driverLocationLiveness.refresh(receivedAtSec);
    adoptDriverFrame(ride, actorId, { ...frame, ...motion });
  } else ride.set({ passengerRoomLocation: frame });
}

async function handleRideRoomMessage(ride: ActiveRide, text: string, isCurrent: () => boolean): Promise<void> {
  const event = readRideRoomEvent(text);
  const { type, status, role, rideId } = event;
  if (type === 'ride.participant.location' && (!event.point || role === 'driver' || role === 'passenger')) {
    return handleLocation(ride, event);
  }
  if (rideId && rideId !== ride.get().screenRideId) return;
  if (status === 'completed') completeRideLocally(ride, status);
  else if (isCancelledStatus(status)) await readRideAgain(ride, isCurrent);
  else if (type === 'ride.stop_completed') await Promise.all([loadRideStops(ride), readRideAgain(ride, isCurrent)]);
  else if (ROUTE_EVENTS.includes(type) && (await readRideAgain(ride, isCurrent))) await loadRideStops(ride);
}

const connectionIdentity = ({ screenRideId: rideId, phase }: RideState) =>
  getPassengerRideRoomConnectionIdentity({ rideId, phase });

function connectPassengerRideRoomSocket(ride: ActiveRide, isCurrent: () => boolean) {
  const rideId = connectionIdentity(ride.get());
  if (!rideId) return;
  return keepSocketOpen({
    url: `${apiBaseToWsBase(getApiBaseUrl())}/ws/ride/${encodeURIComponent(rideId)}`,
    onMessage: (text) => void handleRideRoomMessage(ride, text, isCurrent),
    onOpenChange: (rideRoomHealthy) => ride.set({ rideRoomHealthy }),
  });
}

export const rideRoomReaction = whenever((s) => [connectionIdentity(s)], connectPassengerRideRoomSocket);
