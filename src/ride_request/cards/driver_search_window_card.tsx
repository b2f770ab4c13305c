import { useEffect, useRef, useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { isPassengerFareRideClass } from '../../core_api/fare/fare_forms';
import { serverNow } from '../../core_api/server_clock';
import { useLanguagePreference } from '../../localisation/language_preference';
import { trimmed } from '../../toolkit/lenient_values';
import { rideClassTexts } from '../sheets/price_table';
import {
  dispatchSearchLengthMs,
  passengerDispatchSearchCountdownText,
  passengerDispatchSearchPresentation,
  readDispatchSearchWindow,
} from './dispatch_search';
import { PassengerDriverSearchCard } from './driver_search_card';

const TICK_MS = 1000;
const DEADLINE_CALLS = 12;

/** What the card reads of the server's ride record; other fields may come along. */
export type SearchedRide = {
  id?: unknown;
  version?: unknown;
  ride_type?: unknown;
  dispatch_continuation?: unknown;
};

/** When a window was first seen, and the last look at the clock since. */
type Observation = { key: string | null; seenAtMs: number; nowMs: number };

function observe(key: string | null): Observation {
  const nowMs = serverNow();
  return { key, seenAtMs: nowMs, nowMs };
}

/** Counts down the server's search for a driver, and draws nothing unless one runs for exactly this ride. */
export function PassengerDriverSearchWindowCard({
  ride,
  onDeadlineElapsed,
  ...place
}: {
  ride: SearchedRide;
  /** Called at the deadline and every second after it for a while, until the ride record brings news. */
  onDeadlineElapsed?: (windowId: string) => void;
  bottomPx?: number;
  onCardLayout?: (event: LayoutChangeEvent) => void;
}) {
  const { t } = useLanguagePreference();
  const projection = ride.dispatch_continuation;
  const window = readDispatchSearchWindow(projection);
  const key = window && `${window.window_id}:${window.server_now}`;
  const [observation, setObservation] = useState(() => observe(key));
  if (observation.key !== key) setObservation(() => observe(key));

  useEffect(() => {
    if (!key) return;
    const ticker = setInterval(() => setObservation((seen) => ({ ...seen, nowMs: serverNow() })), TICK_MS);
    return () => clearInterval(ticker);
  }, [key]);

  const { seenAtMs, nowMs } = observation;
  const lastCallMs = useRef(Number.NEGATIVE_INFINITY);
  useEffect(() => {
    const awaited = onDeadlineElapsed && readDispatchSearchWindow(projection);
    if (!awaited) return;
    let callsLeft = DEADLINE_CALLS;
    const call = () => {
      callsLeft -= 1;
      lastCallMs.current = serverNow();
      if (callsLeft > 0) timer = setTimeout(call, TICK_MS);
      onDeadlineElapsed(awaited.window_id);
    };
    const elapsedMs = Math.max(0, serverNow() - seenAtMs);
    // A call brings a new projection. While the server is late, that must not set off the next call at once.
    const pauseMs = serverNow() - lastCallMs.current < TICK_MS ? TICK_MS : 0;
    let timer = setTimeout(call, Math.max(pauseMs, dispatchSearchLengthMs(awaited) - elapsedMs));
    return () => clearTimeout(timer);
  }, [projection, seenAtMs, onDeadlineElapsed]);

  const rideType = trimmed(ride.ride_type).toUpperCase();
  if (!isPassengerFareRideClass(rideType)) return null;
  const search = passengerDispatchSearchPresentation({
    projection,
    rideId: trimmed(ride.id),
    rideVersion: integerOf(ride.version),
    rideType,
    observedAtMs: seenAtMs,
    nowMs,
  });
  if (!search) return null;
  return (
    <PassengerDriverSearchCard
      rideTypeText={t(rideClassTexts[rideType])}
      remainingTimeText={passengerDispatchSearchCountdownText(search.remainingSeconds)}
      {...place}
    />
  );
}

function integerOf(value: unknown): number | null {
  const text = trimmed(value);
  return text !== '' && Number.isInteger(Number(text)) ? Number(text) : null;
}
