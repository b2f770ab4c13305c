import { backOffMs } from '../toolkit/back_off';

/** Times are readings of the monotonic clock. */
export type WatcherHealth = {
  lastWatcherSignalAtMs: number | null;
  lastFallbackStartedAtMs: number | null;
  lastRestartAtMs: number | null;
  restartAttempt: number;
  fallbackInFlight: boolean;
};

const PASSENGER_LOCATION_WATCHER_SILENCE_MS = 6_000;
const PASSENGER_LOCATION_FALLBACK_POLL_COOLDOWN_MS = 6_000;
const PASSENGER_LOCATION_WATCHER_RESTART_BASE_MS = 20_000;
const PASSENGER_LOCATION_WATCHER_RESTART_MAX_MS = 120_000;

export const newWatcherHealth = (): WatcherHealth => ({
  lastWatcherSignalAtMs: null,
  lastFallbackStartedAtMs: null,
  lastRestartAtMs: null,
  restartAttempt: 0,
  fallbackInFlight: false,
});

export const passengerLocationWatcherRestartDelayMs = (attempt: number) =>
  backOffMs(attempt, PASSENGER_LOCATION_WATCHER_RESTART_BASE_MS, PASSENGER_LOCATION_WATCHER_RESTART_MAX_MS);

const isSilent = (health: WatcherHealth, nowMs: number) =>
  health.lastWatcherSignalAtMs === null || nowMs - health.lastWatcherSignalAtMs > PASSENGER_LOCATION_WATCHER_SILENCE_MS;

/** Whether to ask for the position once, because the watch has gone quiet. */
export function shouldRunPassengerLocationFallback(health: WatcherHealth, nowMs: number): boolean {
  if (health.fallbackInFlight || !isSilent(health, nowMs)) return false;
  return (
    health.lastFallbackStartedAtMs === null ||
    nowMs - health.lastFallbackStartedAtMs >= PASSENGER_LOCATION_FALLBACK_POLL_COOLDOWN_MS
  );
}

/** Whether to replace the silent watch; each attempt in a row waits twice as long as the one before. */
export function shouldRestartPassengerLocationWatcher(health: WatcherHealth, nowMs: number): boolean {
  if (!isSilent(health, nowMs)) return false;
  const since = health.lastRestartAtMs ?? health.lastWatcherSignalAtMs;
  if (since === null) return true;
  const attempt = health.lastRestartAtMs === null ? 0 : health.restartAttempt;
  return nowMs - since >= passengerLocationWatcherRestartDelayMs(attempt);
}
