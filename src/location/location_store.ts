/*
 * Keeps the phone's position for the app and runs the session that fills it. A start checks
 * permission and services, then tries the last known position, a single reading and a lasting
 * watch, in that order; the fixes from all of them enter the store through `record`. Calls to the
 * phone wait their turn in one shared queue. One session lives at a time, and since a stop can
 * come during any wait, the steps look at `ended` again before they go on.
 */
import { create } from 'zustand';
import { kelvoDevTestLocationPreset } from '../core_api/build_guards';
import { serverNow } from '../core_api/server_clock';
import { clock } from '../platform/clock';
import { locationService } from '../platform/location';
import type { LocationAccuracy, PhoneCoordinates, PhonePosition, PositionWatch } from '../platform/location.types';
import { isFreshFix } from './fix_age';
import { FOREGROUND_LOCATION_DISTANCE_INTERVAL_M, FOREGROUND_LOCATION_REQUEST_INTERVAL_MS } from './location_filter';
import { answeredInTime, withLocationExclusive } from './location_queue';
import {
  newWatcherHealth,
  shouldRestartPassengerLocationWatcher,
  shouldRunPassengerLocationFallback,
  type WatcherHealth,
} from './watcher_health';

export type LocationFix = PhoneCoordinates;

export type LocationStatus = 'idle' | 'starting' | 'watching' | 'permission_denied' | 'services_off' | 'error';

export type LocationSource = 'lastKnown' | 'current' | 'watcher';

type LocationRecord = {
  status: LocationStatus;
  /** The stable fix and the time of the raw fix that last confirmed it. */
  location: LocationFix | null;
  updatedAtMs: number | null;
  rawLocation: LocationFix | null;
  rawUpdatedAtMs: number | null;
  source: LocationSource | null;
  isFallback: boolean;
  /**
   * Belongs to the newest raw fix; null when the phone didn't say.
   */
  mocked: boolean | null;
  devLocationPreset: string | null;
};

type EnsureFixOptions = {
  /**
   * Counted from the end of the start, not from the call.
   */
  timeoutMs?: number;
  /** When the wait may end, if not at the stable fix. */
  isEnough?: (state: LocationPipelineState) => boolean;
};

export type LocationPipelineState = LocationRecord & {
  /** Whether raw fixes are published as they come; the provider turns it off and publishes filtered ones. */
  publishRawLocation: boolean;
  start: () => Promise<void>;
  ensureFix: (options?: EnsureFixOptions) => Promise<LocationFix | null>;
  stop: () => void;
  /** Places the phone in a city by hand, which no build of this app offers: both answer false. */
  activateDevLocationPreset: (presetId: string) => Promise<boolean>;
  deactivateDevLocationPreset: () => Promise<boolean>;
};

/**
 * `publishRawLocation` isn't part of it, so a stop clears the record and leaves the provider's
 * choice in force.
 */
const EMPTY_RECORD: LocationRecord = {
  status: 'idle',
  location: null,
  updatedAtMs: null,
  rawLocation: null,
  rawUpdatedAtMs: null,
  source: null,
  isFallback: false,
  mocked: null,
  devLocationPreset: null,
};

const WATCH_OPTIONS = {
  accuracy: 'high',
  timeIntervalMs: FOREGROUND_LOCATION_REQUEST_INTERVAL_MS,
  distanceIntervalM: FOREGROUND_LOCATION_DISTANCE_INTERVAL_M,
} as const;
/**
 * Limits are noticed at a tick only: a silence of more than 6 s, counted from a tick, is acted on
 * at 8 s.
 */
const HEALTH_TICK_MS = 2_000;
const FIRST_FIX_POLL_MS = 4_000;
const LAST_KNOWN_MAX_AGE_MS = 120_000;
const ENSURE_FIX_TIMEOUT_MS = 12_000;

export const useLocationPipelineStore = create<LocationPipelineState>()(() => ({
  ...EMPTY_RECORD,
  publishRawLocation: true,
  start,
  ensureFix,
  stop,
  activateDevLocationPreset: async () => false,
  deactivateDevLocationPreset: async () => false,
}));

const { getState, setState, subscribe } = useLocationPipelineStore;

/** Everything between one start and its stop. A step of an ended session writes nothing and leaves nothing running. */
type Session = {
  ended: boolean;
  starting: boolean;
  started: Promise<void>;
  /**
   * Set by a raw fix, even one the filter then drops, so it can be true while `location` is still
   * null.
   */
  fixSeen: boolean;
  watch: PositionWatch | null;
  timers: ReturnType<typeof setInterval>[];
  health: WatcherHealth;
};

let session: Session | null = null;

async function start(): Promise<void> {
  kelvoDevTestLocationPreset();
  // During a restart the watch is briefly null; `fallbackInFlight` shows that the session is alive
  // all the same. A session whose watch never opened passes this line and is replaced by a new
  // one.
  if (session && (session.starting || session.watch || session.health.fallbackInFlight)) return session.started;
  if (session) stop();
  const opened: Session = {
    ended: false,
    starting: true,
    started: Promise.resolve(),
    fixSeen: false,
    watch: null,
    timers: [],
    health: newWatcherHealth(),
  };
  session = opened;
  opened.started = openSession(opened).finally(() => {
    opened.starting = false;
  });
  return opened.started;
}

function stop(): void {
  // Ended before the record is cleared, so that a step still waiting for the phone can't fill it
  // again.
  if (session) end(session);
  setState(EMPTY_RECORD);
}

function end(ending: Session): void {
  ending.ended = true;
  removeWatch(ending);
  ending.timers.forEach(clearInterval);
  if (session === ending) session = null;
}

async function openSession(opened: Session): Promise<void> {
  setState({ status: 'starting', mocked: null });
  // A permission or services check that throws or runs out of time becomes the status 'error'.
  const refusal = await findRefusal(opened).catch(() => 'error' as const);
  if (opened.ended) return;
  if (refusal) {
    // Ends the session without clearing the record. With no session left, the next start asks the
    // phone again, which is how services switched on later are noticed.
    end(opened);
    setState({ status: refusal });
    return;
  }
  await seedFromLastKnown(opened).catch(() => undefined);
  if (opened.ended) return;
  await readPosition(opened, 'balanced', 'current').catch(() => undefined);
  if (opened.ended) return;
  // The health check is set up only once a watch has opened. If opening fails, the poll for the
  // first fix below still runs, and the next start opens a new session.
  await openWatch(opened)
    .then(() => every(opened, HEALTH_TICK_MS, () => checkHealth(opened)))
    .catch(() => undefined);
  if (opened.ended) return;
  pollUntilFirstFix(opened);
  if (!getState().location) setState({ status: 'watching' });
}

async function findRefusal(opened: Session): Promise<'permission_denied' | 'services_off' | null> {
  const known = await withLocationExclusive(() => answeredInTime(() => locationService.getForegroundPermission()));
  if (opened.ended) return null;
  const asks = known.status !== 'granted' && known.canAskAgain;
  // The person may take any time to answer.
  const permission = asks ? await withLocationExclusive(() => locationService.requestForegroundPermission()) : known;
  if (permission.status !== 'granted') return 'permission_denied';
  if (opened.ended) return null;
  const enabled = await withLocationExclusive(() => answeredInTime(() => locationService.areServicesEnabled()));
  return enabled ? null : 'services_off';
}

async function seedFromLastKnown(opened: Session): Promise<void> {
  const position = await withLocationExclusive(() => answeredInTime(() => locationService.getLastKnownPosition()));
  const nowMs = clock.now();
  // A position without a time is taken as of now and so counts as recent.
  const isRecent = isFreshFix(position?.timestamp ?? nowMs, LAST_KNOWN_MAX_AGE_MS, nowMs, serverNow());
  if (position && isRecent) record(opened, position, 'lastKnown');
}

async function readPosition(opened: Session, accuracy: LocationAccuracy, source: LocationSource): Promise<void> {
  record(
    opened,
    await withLocationExclusive(() => answeredInTime(() => locationService.getCurrentPosition({ accuracy }))),
    source,
  );
}

function record(owner: Session, position: PhonePosition, source: LocationSource): void {
  // The flag beside the coordinates wins; the one among them is used only when the first is
  // undefined.
  const { coords, timestamp = clock.now(), mocked = coords.mocked } = position;
  if (owner.ended || !Number.isFinite(coords.latitude) || !Number.isFinite(coords.longitude)) return;
  owner.fixSeen = true;
  // Written in one step, because the provider's listener reads the raw fix, its time and its mock
  // flag together.
  setState({
    rawLocation: coords,
    rawUpdatedAtMs: timestamp,
    ...(getState().publishRawLocation && { location: coords, updatedAtMs: timestamp }),
    status: 'watching',
    source,
    isFallback: false,
    mocked: mocked ?? null,
  });
}

async function openWatch(owner: Session): Promise<void> {
  const onPosition = (position: PhonePosition) => {
    // Any call from the watch counts as a sign of life, even if `record` then refuses its
    // coordinates. The next restart waits the shortest time again.
    owner.health.lastWatcherSignalAtMs = clock.monotonic();
    owner.health.restartAttempt = 0;
    record(owner, position, 'watcher');
  };
  const watch = await withLocationExclusive(() =>
    answeredInTime(
      () => locationService.watchPosition(WATCH_OPTIONS, onPosition),
      (late) => late.remove(),
    ),
  );
  owner.watch = watch;
  // The session may have ended while the phone was opening the watch; `end` had nothing to remove
  // then.
  if (owner.ended) removeWatch(owner);
  // Opening counts as a signal. Otherwise a new watch would be judged by the silence of the old
  // one, or as silent from the outset.
  owner.health.lastWatcherSignalAtMs = clock.monotonic();
}

function removeWatch(owner: Session): void {
  const watch = owner.watch;
  owner.watch = null;
  try {
    watch?.remove();
  } catch {
    // The service has already dropped it.
  }
}

function every(owner: Session, periodMs: number, task: () => void): void {
  // `end` clears the timers once, so one added after it would run forever.
  if (!owner.ended) owner.timers.push(setInterval(task, periodMs));
}

async function checkHealth(owner: Session): Promise<void> {
  const { health } = owner;
  if (!shouldRunPassengerLocationFallback(health, clock.monotonic())) return;
  // A reading may outlast several ticks of 2 s; the flag keeps them from starting another.
  health.fallbackInFlight = true;
  health.lastFallbackStartedAtMs = clock.monotonic();
  try {
    await readPosition(owner, 'high', 'watcher').catch(() => undefined);
    // The reading doesn't count as a signal of the watch, so even a successful one leaves a silent
    // watch due for its restart.
    if (owner.ended || !shouldRestartPassengerLocationWatcher(health, clock.monotonic())) return;
    health.lastRestartAtMs = clock.monotonic();
    // Raised before the opening, so a failed opening lengthens the next wait too.
    health.restartAttempt += 1;
    removeWatch(owner);
    await openWatch(owner).catch(() => undefined);
  } finally {
    health.fallbackInFlight = false;
  }
}

function pollUntilFirstFix(owner: Session): void {
  let reading = false;
  every(owner, FIRST_FIX_POLL_MS, async () => {
    // A reading may take 10 s and more in the queue, while ticks come every 4 s; `reading` keeps
    // them from piling up.
    if (owner.fixSeen || reading) return;
    reading = true;
    await readPosition(owner, 'balanced', 'current').catch(() => undefined);
    reading = false;
  });
}

const hasFailed = (status: LocationStatus) =>
  status === 'permission_denied' || status === 'services_off' || status === 'error';

/** The stable fix as soon as there is one; null when the phone refuses, or when none came in time after the start. */
function ensureFix({
  timeoutMs = ENSURE_FIX_TIMEOUT_MS,
  isEnough = ({ location }) => location !== null,
}: EnsureFixOptions = {}): Promise<LocationFix | null> {
  // Called before the first check below: a new session sets the status to 'starting' at once, so a
  // refusal left over from an earlier one doesn't end this wait.
  const started = start().catch(() => undefined);
  return new Promise((resolve) => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let settled = false;
    const settle = () => {
      settled = true;
      clearTimeout(timer);
      unsubscribe();
      resolve(getState().location);
    };
    const settleWhenDecided = () => {
      if (!settled && (isEnough(getState()) || hasFailed(getState().status))) settle();
    };
    const unsubscribe = subscribe(settleWhenDecided);
    settleWhenDecided();
    // The limit starts only here, because the person may take any time over the permission
    // question. A fix that comes during the start ends the wait earlier, through the subscription.
    started.then(() => {
      settleWhenDecided();
      if (!settled) timer = setTimeout(settle, Math.max(0, timeoutMs));
    });
  });
}
