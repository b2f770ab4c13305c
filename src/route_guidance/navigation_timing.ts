import { serverNow } from '../core_api/server_clock';

const LONGEST_SAMPLE_MS = 120_000;

type Samples = { count: number; sum: number; max: number; over500: number; over1500: number };

const noSamples = (): Samples => ({ count: 0, sum: 0, max: 0, over500: 0, over1500: 0 });
const newRecord = () => ({
  captureAge: noSamples(),
  arrivalCadence: noSamples(),
  reactCommit: noSamples(),
  visualCommit: noSamples(),
  routeDecode: noSamples(),
  routeRevisions: 0,
  routePointsMax: 0,
  markerCommits: 0,
});

/** How fresh the driver's frames are and how soon they show, summed up until the next flush. */
let record = newRecord();

/** These outlive a flush: the next frame is measured from the last. */
let lastFrame: { capturedAt: number; arrivedAt: number } | null = null;
let shownCapture: number | null = null;
let lastRevision: number | null = null;

/** Builds for development measure nothing: their times say nothing about the app that people use. */
const measures = () => !__DEV__;

function sample(samples: Samples, ms: number): void {
  if (!(ms >= 0 && ms <= LONGEST_SAMPLE_MS)) return;
  samples.count += 1;
  samples.sum += ms;
  samples.max = Math.max(samples.max, ms);
  if (ms > 500) samples.over500 += 1;
  if (ms > 1500) samples.over1500 += 1;
}

/** All times are milliseconds of the server's clock. */
export function notePassengerRemoteDriverFrame(capturedAt: number, now = serverNow()): void {
  if (!measures()) return;
  sample(record.captureAge, now - capturedAt);
  if (lastFrame) sample(record.arrivalCadence, now - lastFrame.arrivedAt);
  lastFrame = { capturedAt, arrivedAt: now };
}

/** The frame stands in the screen's state. */
export function notePassengerReactDriverCommit(capturedAt: number, now = serverNow()): void {
  if (measures() && lastFrame?.capturedAt === capturedAt) sample(record.reactCommit, now - lastFrame.arrivedAt);
}

/** The last frame shows on the marker. */
export function notePassengerVisualDriverCommit(now = serverNow()): void {
  if (!measures() || !lastFrame || shownCapture === lastFrame.capturedAt) return;
  shownCapture = lastFrame.capturedAt;
  sample(record.visualCommit, now - lastFrame.arrivedAt);
  record.markerCommits += 1;
}

export function notePassengerRouteDecode(decodeMs: number, pointCount: number): void {
  if (!measures()) return;
  sample(record.routeDecode, decodeMs);
  if (Number.isInteger(pointCount)) record.routePointsMax = Math.max(record.routePointsMax, pointCount);
}

export function notePassengerNavigationRouteRevision(revision: unknown): void {
  if (!measures() || typeof revision !== 'number' || !Number.isInteger(revision) || revision <= 0) return;
  if (lastRevision !== null && revision !== lastRevision) record.routeRevisions += 1;
  lastRevision = revision;
}

/** Writes the record to the log, unless nothing happened, and starts a new one. */
export function flushPassengerProductionTiming(): void {
  if (!measures()) return;
  const taken = record;
  record = newRecord();
  if (taken.captureAge.count === 0 && taken.routeRevisions === 0) return;
  console.info('ORVA_PASSENGER_NAV_TIMING', {
    sourceAge: compact(taken.captureAge),
    arrivalCadence: compact(taken.arrivalCadence),
    reactCommit: compact(taken.reactCommit),
    visualCommit: compact(taken.visualCommit),
    routeDecode: compact(taken.routeDecode),
    markerCommits: taken.markerCommits,
    routeRevisions: taken.routeRevisions,
    routePointsMax: taken.routePointsMax,
  });
}

function compact({ count, sum, max, over500, over1500 }: Samples) {
  return {
    n: count,
    meanMs: count > 0 ? Math.round(sum / count) : null,
    maxMs: count > 0 ? Math.round(max) : null,
    over500,
    over1500,
  };
}
