import { useEffect, useRef, useState } from 'react';
import { MapMarker } from '../platform/map';
import type { MapMarkerHandle, MapMarkerProps, MapPoint } from '../platform/map.types';
import { positionBetween } from '../route_guidance/route_line';
import { positionDistanceMeters } from '../toolkit/points';
import { startGlide } from './glide';
import { isSameMotionCoordinate } from './motion_timing';

const PASSENGER_SELF_MARKER_MOTION_DURATION_MS = 450;
const PASSENGER_SELF_MARKER_FRAME_INTERVAL_MS = 100;
const PASSENGER_SELF_MARKER_TELEPORT_SNAP_M = 2000;

function decidePassengerSelfMarkerMotion({ from, to, visible }: { from: MapPoint; to: MapPoint; visible: boolean }) {
  if (!visible) return 'snap_hidden';
  if (isSameMotionCoordinate(from, to)) return 'snap_same';
  return positionDistanceMeters(from, to) > PASSENGER_SELF_MARKER_TELEPORT_SNAP_M ? 'snap_teleport' : 'animate';
}

type Props = Omit<MapMarkerProps, 'ref'> & {
  /** A marker that nobody sees needs no glide. */
  visible?: boolean;
};

/** A person's marker: it glides to each new coordinate, and nothing is drawn anew for the frames of that. */
export function ConfirmedMotionMarker({ coordinate, visible = true, ...marker }: Props) {
  const handle = useRef<MapMarkerHandle>(null);
  const [first] = useState(coordinate);
  const presented = useRef(first);
  const [longitude, latitude] = coordinate;
  useEffect(() => {
    const from = presented.current;
    const to: MapPoint = [longitude, latitude];
    const present = (point: MapPoint) => {
      presented.current = point;
      handle.current?.moveTo(point);
    };
    const decision = decidePassengerSelfMarkerMotion({ from, to, visible });
    if (decision === 'snap_same') return;
    if (decision !== 'animate') return present(to);
    return startGlide(PASSENGER_SELF_MARKER_MOTION_DURATION_MS, PASSENGER_SELF_MARKER_FRAME_INTERVAL_MS, (share) =>
      present(positionBetween(from, to, 1 - (1 - share) ** 3)),
    );
  }, [longitude, latitude, visible]);
  return <MapMarker {...marker} ref={handle} coordinate={first} />;
}
