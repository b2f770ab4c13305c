import type { PhonePosition } from '../platform/location.types';
import { fieldsOf, numberOrNull } from '../toolkit/lenient_values';
import { haversineMeters } from '../toolkit/points';

/** Metres, metres per second, degrees, milliseconds since the epoch. */
export type PipelineFix = {
  lat: number;
  lon: number;
  accuracy: number;
  speed: number;
  heading: number;
  timestamp: number;
  /** The phone's own word on a raw fix; a stable fix doesn't carry it. */
  mocked?: boolean;
};

export type FilterState = {
  /** The newest fix that came in order, whatever became of it. */
  lastRaw: PipelineFix | null;
  /** The newest fix accurate and slow enough to measure motion from, outliers included. */
  prevRawFix: PipelineFix | null;
  lastStable: PipelineFix | null;
  stationaryBuffer: readonly PipelineFix[];
  isStationary: boolean;
  /** A small relocation made while standing; the next fix beside it confirms it. */
  candidateFix: PipelineFix | null;
};

export const EMPTY_FILTER: FilterState = {
  lastRaw: null,
  prevRawFix: null,
  lastStable: null,
  stationaryBuffer: [],
  isStationary: false,
  candidateFix: null,
};

/** How often the phone is asked for its position while the app is in front, and after how many metres. */
export const FOREGROUND_LOCATION_REQUEST_INTERVAL_MS = 500;
export const FOREGROUND_LOCATION_DISTANCE_INTERVAL_M = 0;

const ACCURACY_MAX = 50;
const MIN_DISTANCE = 4;
const MAX_JUMP = 100;
const SMOOTHING_ALPHA = 0.5;
const MAX_SPEED = 70;

const MOVING_SPEED = 0.2;
const NEARBY_M = 30;
const PRECISE_M = 10;
const CLOCK_CHANGE_MS = 120_000;
const LOST_STABLE_MS = 10_000;

const OUTLIER = { rawJumpM: 150, slowerThan: 10, stableJumpM: 200 };
const CANDIDATE_BAND = { innerM: 20, outerM: 120 };
const STANDING = { leaveM: 50, spreadM: 20, bufferMs: 5_000, bufferSize: 10 };
const SMOOTHING = { atSpeed: 0.92, fullSpeed: 15 };

type Motion = { fromRaw: number | null; rawSeconds: number; rawSpeed: number; speed: number };

type RawFix = PhonePosition | Partial<PipelineFix>;

/** A filter that keeps its state: every raw fix gives the position to publish, or null before the first good one. */
export function createLocationPipeline({ mode }: { mode: 'PROD' }) {
  let state = EMPTY_FILTER;
  return {
    push(raw: RawFix): PipelineFix | null {
      state = pushFix(state, raw);
      return state.lastStable;
    },
    getState: () => ({ mode, lastRaw: state.lastRaw, lastStable: state.lastStable }),
  };
}

/** Takes one raw fix into account. The position to publish is the new state's `lastStable`. */
export function pushFix(state: FilterState, raw: RawFix): FilterState {
  const lastRaw = normalizeRawFix(raw);
  if (!lastRaw) return state;
  const { mocked: _, ...fix } = lastRaw;
  if (state.lastRaw && fix.timestamp <= state.lastRaw.timestamp) {
    const clockWasSetBack = fix.timestamp < state.lastRaw.timestamp - CLOCK_CHANGE_MS;
    return clockWasSetBack ? pushFix(EMPTY_FILTER, raw) : state;
  }
  const seen = { ...state, lastRaw };
  if (!(fix.accuracy > 0 && fix.accuracy <= ACCURACY_MAX) || fix.speed > MAX_SPEED) return seen;

  const measured = { ...seen, prevRawFix: fix };
  const stable = state.lastStable;
  if (!stable) return { ...measured, lastStable: fix, stationaryBuffer: [fix] };
  return weigh(measured, stable, fix, measureMotion(state.prevRawFix, fix));
}

function weigh(state: FilterState, stable: PipelineFix, fix: PipelineFix, motion: Motion): FilterState {
  const distance = haversineMeters(stable, fix);
  const reach = getPlausibleTravelDistance(stable, fix, motion.speed);
  const rawJump = motion.fromRaw !== null && motion.fromRaw > OUTLIER.rawJumpM && motion.speed < OUTLIER.slowerThan;
  if ((rawJump && distance > MAX_JUMP) || (distance > OUTLIER.stableJumpM && distance > reach)) {
    return dropOrRelocate(state, stable, fix, motion);
  }

  const moving = motion.speed >= MOVING_SPEED;
  const candidate = moving ? null : state.candidateFix;
  const inBand = distance > CANDIDATE_BAND.innerM && distance < CANDIDATE_BAND.outerM;
  if (!state.isStationary && !moving && inBand) {
    const confirmed = candidate !== null && haversineMeters(candidate, fix) < NEARBY_M;
    return confirmed ? { ...state, candidateFix: null, lastStable: fix } : { ...state, candidateFix: fix };
  }

  const left = distance > STANDING.leaveM;
  const isStationary = state.isStationary && !moving && !left;
  const settled = { ...state, candidateFix: candidate, isStationary };
  const keepsBuffer = !left && (isStationary || !state.isStationary);
  if (isStationary && distance < NEARBY_M) {
    return { ...settled, lastStable: hold(stable, fix) };
  }

  const stationaryBuffer = [...(keepsBuffer ? state.stationaryBuffer : []), fix]
    .filter((entry) => entry.timestamp >= fix.timestamp - STANDING.bufferMs)
    .slice(-STANDING.bufferSize);
  const buffered = { ...settled, stationaryBuffer };
  if (!moving && stationaryBuffer.length >= 2 && spread(stationaryBuffer) < STANDING.spreadM) {
    return { ...buffered, isStationary: true, lastStable: hold(stable, fix) };
  }

  const followsExactly =
    fix.accuracy <= PRECISE_M && fix.speed >= MOVING_SPEED && motion.rawSeconds > 0 && motion.rawSpeed <= MAX_SPEED;
  if (distance < MIN_DISTANCE && !followsExactly) return { ...buffered, lastStable: hold(stable, fix) };
  if (distance > reach) return dropOrRelocate(buffered, stable, fix, motion);
  if (distance > MAX_JUMP) return { ...buffered, candidateFix: null, lastStable: fix };
  return { ...buffered, lastStable: followsExactly ? fix : smooth(stable, fix, motion.speed) };
}

/**
 * An implausible fix changes nothing, unless the fix before it lay at the same place and the stable position has had no
 * support for a while: then the phone was carried away unseen (a pause, a tunnel) and really is there.
 */
function dropOrRelocate(state: FilterState, stable: PipelineFix, fix: PipelineFix, motion: Motion): FilterState {
  const repeated = motion.fromRaw !== null && motion.fromRaw < NEARBY_M;
  if (!repeated || fix.timestamp - stable.timestamp < LOST_STABLE_MS) return state;
  return { ...state, lastStable: fix, candidateFix: null, stationaryBuffer: [], isStationary: false };
}

/** Reads a flat record or a position of the phone; null without a place or a time. */
function normalizeRawFix(raw: unknown): PipelineFix | null {
  const record = fieldsOf(raw);
  const isFlat = 'lat' in record || 'lon' in record;
  const fields = isFlat ? record : fieldsOf(record.coords);
  const lat = numberOrNull(isFlat ? fields.lat : fields.latitude);
  const lon = numberOrNull(isFlat ? fields.lon : fields.longitude);
  const timestamp = numberOrNull(record.timestamp);
  if (lat === null || lon === null || timestamp === null) return null;
  const mocked = record.mocked ?? fields.mocked;
  return {
    lat,
    lon,
    accuracy: numberOrNull(fields.accuracy) ?? 999,
    speed: numberOrNull(fields.speed) ?? 0,
    heading: numberOrNull(fields.heading) ?? 0,
    timestamp,
    ...(typeof mocked === 'boolean' && { mocked }),
  };
}

const getPositiveElapsedSeconds = (from: PipelineFix, to: PipelineFix) =>
  Math.max(0, (to.timestamp - from.timestamp) / 1000);

/** The speed is the larger of the reported one and the one between raw fixes, so jitter counts as motion too. */
function measureMotion(previous: PipelineFix | null, fix: PipelineFix): Motion {
  if (!previous) return { fromRaw: null, rawSeconds: 0, rawSpeed: 0, speed: fix.speed };
  const fromRaw = haversineMeters(previous, fix);
  const rawSeconds = getPositiveElapsedSeconds(previous, fix);
  const rawSpeed = rawSeconds > 0 ? fromRaw / rawSeconds : 0;
  return { fromRaw, rawSeconds, rawSpeed, speed: Math.max(fix.speed, rawSpeed <= MAX_SPEED ? rawSpeed : 0) };
}

function getPlausibleTravelDistance(stable: PipelineFix, fix: PipelineFix, speed: number): number {
  const travelled = getPositiveElapsedSeconds(stable, fix) * speed * 1.75;
  return Math.max(MAX_JUMP, travelled + 2 * Math.max(stable.accuracy, fix.accuracy) + 20);
}

/** Keeps the position and takes over the rest; a phone that has just stopped is put where it stopped. */
function hold(stable: PipelineFix, fix: PipelineFix): PipelineFix {
  const justStopped = stable.speed >= MOVING_SPEED && fix.speed >= 0 && fix.speed < MOVING_SPEED;
  const precise = stable.accuracy <= PRECISE_M && fix.accuracy <= PRECISE_M;
  const snapRadius = Math.max(MIN_DISTANCE, stable.accuracy + fix.accuracy);
  const snaps = justStopped && precise && haversineMeters(stable, fix) <= snapRadius;
  return snaps ? fix : { ...fix, lat: stable.lat, lon: stable.lon };
}

function getSpeedAdaptiveSmoothingAlpha(speed: number): number {
  const share = Math.min(1, Math.max(0, speed) / SMOOTHING.fullSpeed);
  return SMOOTHING_ALPHA + (SMOOTHING.atSpeed - SMOOTHING_ALPHA) * share;
}

function smooth(stable: PipelineFix, fix: PipelineFix, speed: number): PipelineFix {
  const weight = getSpeedAdaptiveSmoothingAlpha(speed);
  return {
    ...fix,
    lat: weight * fix.lat + (1 - weight) * stable.lat,
    lon: weight * fix.lon + (1 - weight) * stable.lon,
  };
}

const spread = (fixes: readonly PipelineFix[]) =>
  Math.max(...fixes.map((a, index) => Math.max(0, ...fixes.slice(index + 1).map((b) => haversineMeters(a, b)))));
