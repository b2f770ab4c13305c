import { toMapInsets } from '../../../map_motion/camera_projection';
import { clock } from '../../../platform/clock';
import { fromMapPoint, getDistanceMeters } from '../../../toolkit/points';
import { type ActiveRide, whenever } from '../../active_ride';
import type { RideState } from '../../ride_state';
import { selectFollowCamera } from '../../route/follow_camera';
import { isMapSeen } from '../../selectors';
import { commandCamera } from './modes';

const ACTIVE_RIDE_FOLLOW_MIN_MOVE_M = 8;
const ACTIVE_RIDE_FOLLOW_MIN_INTERVAL_MS = 950;

/** A map that nobody sees catches up when it shows again. */
const followView = (s: RideState) => (s.cameraReady && isMapSeen(s) ? selectFollowCamera(s) : null);

function followDriverCamera(ride: ActiveRide): void {
  const s = ride.get();
  const isBack = ride.work.followRests && isMapSeen(s);
  ride.work.followRests = !isMapSeen(s);
  const view = followView(s);
  if (!view) return;
  const lastFollow = isBack ? null : ride.work.lastFollow;
  const { zoom, heading, pitch } = view;
  const [center, atMs] = [fromMapPoint(view.center), clock.monotonic()];
  const isTooSoon = lastFollow && atMs - lastFollow.atMs < ACTIVE_RIDE_FOLLOW_MIN_INTERVAL_MS;
  if (isTooSoon && getDistanceMeters(lastFollow.center, center) < ACTIVE_RIDE_FOLLOW_MIN_MOVE_M) return;
  const padding = toMapInsets(view.padding);
  const place = [center.lon.toFixed(6), center.lat.toFixed(6), zoom.toFixed(2), heading.toFixed(0)];
  const key = [...place, pitch, ...Object.values(padding)].join(':');
  if (key === lastFollow?.key) return;
  // As long as the car's own glide, so that the two move as one.
  const durationMs = isBack ? 0 : s.driverOnRoute.presentationDurationMs;
  const stop = { ...view, padding, durationMs, easing: 'linear' as const };
  if (commandCamera(ride, (camera) => camera.setCamera(stop))) ride.work.lastFollow = { center, atMs, key };
}

/** The frames of a standing car count too: they bring what came too soon after the last move. */
export const followReaction = whenever((s) => [isMapSeen(s), followView(s), s.lastDriverFrame], followDriverCamera);
