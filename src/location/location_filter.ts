import type { PhonePosition } from '../platform/location.types';
import { haversineMeters } from '../toolkit/points';

/** Metres, metres per second, degrees, milliseconds since the epoch. */
export type PipelineFix = {
  lat: number;
  lon: number;
  accuracy: number;
  speed: number;
  heading: number;
  timestamp: number;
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

const ACCURACY_MAX_M = 50;
const SPEED_MAX = 70;
const MOVING_SPEED = 0.2;
const MOVE_MIN_M = 4;
const JUMP_M = 100;
const NEARBY_M = 30;
const PRECISE_M = 10;
const CLOCK_CHANGE_MS = 120_000;
const LOST_STABLE_MS = 10_000;

const OUTLIER = { rawJumpM: 150, slowerThan: 10, stableJumpM: 200 };
const CANDIDATE_BAND = { innerM: 20, outerM: 120 };
const STANDING = { leaveM: 50, spreadM: 20, bufferMs: 5_000, bufferSize: 10 };
const SMOOTHING = { atRest: 0.5, atSpeed: 0.92, fullSpeed: 15 };

type Motion = { fromRaw: number | null; rawSeconds: number; rawSpeed: number; speed: number };

/** A filter that keeps its state: every raw fix gives the position to publish, or null before the first good one. */
export function createLocationPipeline() {
  let state = EMPTY_FILTER;
  return {
    push(position: PhonePosition): PipelineFix | null {
      state = pushFix(state, position);
      return state.lastStable;
    },
  };
}

/** Takes one raw fix into account. The position to publish is the new state's `lastStable`. */
export function pushFix(state: FilterState, position: PhonePosition): FilterState {
  const fix = toPipelineFix(position);
  if (!fix) return state;
  if (state.lastRaw && fix.timestamp <= state.lastRaw.timestamp) {
    const clockWasSetBack = fix.timestamp < state.lastRaw.timestamp - CLOCK_CHANGE_MS;
    return clockWasSetBack ? pushFix(EMPTY_FILTER, position) : state;
  }
  const seen = { ...state, lastRaw: fix };
  if (!(fix.accuracy > 0 && fix.accuracy <= ACCURACY_MAX_M) || fix.speed > SPEED_MAX) return seen;

  const measured = { ...seen, prevRawFix: fix };
  const stable = state.lastStable;
  if (!stable) return { ...measured, lastStable: fix, stationaryBuffer: [fix] };
  return weigh(measured, stable, fix, measureMotion(state.prevRawFix, fix));
}

function weigh(state: FilterState, stable: PipelineFix, fix: PipelineFix, motion: Motion): FilterState {
  const distance = haversineMeters(stable, fix);
  const reach = plausibleReach(stable, fix, motion.speed);
  const rawJump = motion.fromRaw !== null && motion.fromRaw > OUTLIER.rawJumpM && motion.speed < OUTLIER.slowerThan;
  if ((rawJump && distance > JUMP_M) || (distance > OUTLIER.stableJumpM && distance > reach)) {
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
    fix.accuracy <= PRECISE_M && fix.speed >= MOVING_SPEED && motion.rawSeconds > 0 && motion.rawSpeed <= SPEED_MAX;
  if (distance < MOVE_MIN_M && !followsExactly) return { ...buffered, lastStable: hold(stable, fix) };
  if (distance > reach) return dropOrRelocate(buffered, stable, fix, motion);
  if (distance > JUMP_M) return { ...buffered, candidateFix: null, lastStable: fix };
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

function toPipelineFix({ coords, timestamp = Number.NaN }: PhonePosition): PipelineFix | null {
  const { latitude: lat, longitude: lon } = coords;
  if (![lat, lon, timestamp].every(Number.isFinite)) return null;
  const known = (value: number | null, missing: number) => (Number.isFinite(value) ? (value as number) : missing);
  return {
    lat,
    lon,
    accuracy: known(coords.accuracy, 999),
    speed: known(coords.speed, 0),
    heading: known(coords.heading, 0),
    timestamp,
  };
}

const secondsBetween = (from: PipelineFix, to: PipelineFix) => Math.max(0, (to.timestamp - from.timestamp) / 1000);

/** The speed is the larger of the reported one and the one between raw fixes, so jitter counts as motion too. */
function measureMotion(previous: PipelineFix | null, fix: PipelineFix): Motion {
  if (!previous) return { fromRaw: null, rawSeconds: 0, rawSpeed: 0, speed: fix.speed };
  const fromRaw = haversineMeters(previous, fix);
  const rawSeconds = secondsBetween(previous, fix);
  const rawSpeed = rawSeconds > 0 ? fromRaw / rawSeconds : 0;
  return { fromRaw, rawSeconds, rawSpeed, speed: Math.max(fix.speed, rawSpeed <= SPEED_MAX ? rawSpeed : 0) };
}

function plausibleReach(stable: PipelineFix, fix: PipelineFix, speed: number): number {
  const travelled = secondsBetween(stable, fix) * speed * 1.75;
  return Math.max(JUMP_M, travelled + 2 * Math.max(stable.accuracy, fix.accuracy) + 20);
}

/** Keeps the position and takes over the rest; a phone that has just stopped is put where it stopped. */
function hold(stable: PipelineFix, fix: PipelineFix): PipelineFix {
  const justStopped = stable.speed >= MOVING_SPEED && fix.speed >= 0 && fix.speed < MOVING_SPEED;
  const precise = stable.accuracy <= PRECISE_M && fix.accuracy <= PRECISE_M;
  const snapRadius = Math.max(MOVE_MIN_M, stable.accuracy + fix.accuracy);
  const snaps = justStopped && precise && haversineMeters(stable, fix) <= snapRadius;
  return snaps ? fix : { ...fix, lat: stable.lat, lon: stable.lon };
}

function smooth(stable: PipelineFix, fix: PipelineFix, speed: number): PipelineFix {
  const share = Math.min(1, Math.max(0, speed) / SMOOTHING.fullSpeed);
  const weight = SMOOTHING.atRest + (SMOOTHING.atSpeed - SMOOTHING.atRest) * share;
  return {
    ...fix,
    lat: weight * fix.lat + (1 - weight) * stable.lat,
    lon: weight * fix.lon + (1 - weight) * stable.lon,
  };
}

const spread = (fixes: readonly PipelineFix[]) =>
  Math.max(...fixes.map((a, index) => Math.max(0, ...fixes.slice(index + 1).map((b) => haversineMeters(a, b)))));
