import { z } from 'zod';
import { passengerFareInstantMs } from '../../core_api/fare/fare_forms';
import { RIDE_CLASSES } from '../../core_api/ride_create_result';

const instant = z.string().refine((text) => passengerFareInstantMs(text) !== null);
const rideClass = z.enum(RIDE_CLASSES);

const searchWindow = z.object({
  window_id: z.string(),
  server_now: instant,
  deadline_at: instant,
  window_seconds: z.number(),
  vehicle_class: rideClass,
});

/** How long the server looks for a driver of one class, by its own clock. */
export type DispatchSearch = z.infer<typeof searchWindow>;

const runningSearch = z.object({
  available: z.literal(false),
  rechoice_required: z.literal(false),
  reason: z.literal('SEARCH_IN_PROGRESS'),
  ride_id: z.string(),
  expected_version: z.number(),
  vehicle_class: rideClass,
  search_window: searchWindow,
});

/** The window of a ride's dispatch continuation, whatever else that says. */
export function readDispatchSearchWindow(projection: unknown): DispatchSearch | null {
  return z.object({ search_window: searchWindow }).safeParse(projection).data?.search_window ?? null;
}

/** The search that runs for exactly this ride, version and class, and the seconds it has left; else null. */
export function passengerDispatchSearchPresentation({
  projection,
  rideId,
  rideVersion,
  rideType,
  observedAtMs,
  nowMs,
}: {
  projection: unknown;
  rideId: string;
  rideVersion: number | null;
  rideType: string;
  /** When this phone first saw the window. */
  observedAtMs: number;
  nowMs: number;
}): { window: DispatchSearch; remainingSeconds: number } | null {
  const search = runningSearch.safeParse(projection).data;
  const isOfRide =
    search !== undefined &&
    search.ride_id === rideId &&
    search.expected_version === rideVersion &&
    search.vehicle_class === rideType &&
    search.search_window.vehicle_class === rideType;
  if (!isOfRide || !Number.isFinite(observedAtMs) || !Number.isFinite(nowMs)) return null;
  const window = search.search_window;
  const leftMs = dispatchSearchLengthMs(window) - Math.max(0, nowMs - observedAtMs);
  const remainingSeconds = Math.max(0, Math.ceil(leftMs / 1000));
  return remainingSeconds > window.window_seconds ? null : { window, remainingSeconds };
}

/** From the server's answer to the deadline; below 0 when that had passed already. */
export function dispatchSearchLengthMs({ server_now, deadline_at }: DispatchSearch): number {
  return (passengerFareInstantMs(deadline_at) ?? 0) - (passengerFareInstantMs(server_now) ?? 0);
}

export function passengerDispatchSearchCountdownText(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
