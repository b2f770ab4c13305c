import { isMeasure } from '../../route_guidance/geometry/line_ahead';
import { isStartManeuver } from '../../route_guidance/geometry/upcoming_maneuver';
import { isNavigationArrivalManeuver } from '../../route_guidance/presentation/maneuver_presentation';
import { isWellFormedLanguageTag } from '../../route_guidance/presentation/narration_language';
import type { RouteManeuver } from '../../route_guidance/route_result';
import { numberOrNull, textOf } from '../../toolkit/lenient_values';
import { CLOCK_TOLERANCE_S } from '../room/frame_rules';

const OLDEST_EVIDENCE_MS = 10_000;
const UTTERANCE_LIFE_MS = 3000;
const START_WITHIN_M = 25;
const FASTEST_MPS = 70;
const LONGEST_CUE = 2048;
// biome-ignore lint/suspicious/noControlCharactersInRegex: these would reach the speech engine
const CONTROL_CHARACTER = /[\u0000-\u001F\u007F]/;

/** What the ride screen knows at one moment. */
export type NavigationSpeechFrame = {
  scope: string | null;
  language: string | null;
  /** The server's edition of the line. A new one counts its maneuvers from the start again. */
  lineRevision: number | null;
  maneuver: RouteManeuver | null;
  routeManeuvers: readonly RouteManeuver[];
  routeProgressMeters: number | null;
  arrivalConfirmed: boolean;
  maneuverIndex: number | null;
  distanceAheadMeters: number | null;
  speedMetersPerSecond: number;
  /** When the driver's position was taken, by the driver's clock. */
  evidenceAtMs: number | null;
  focused: boolean;
  callIdle: boolean;
  locationLive: boolean;
  routeUsable: boolean;
};

export type PlannedFrame = NavigationSpeechFrame & { enabled: boolean; foreground: boolean; nowMs: number };

export type NavigationUtterance = {
  id: string;
  scope: string;
  language: string;
  text: string;
  phase: 'start' | 'arrival' | 'alert' | 'before' | 'after';
  expiresAtMs: number;
};

export const isSpeechPermitted = (frame: Omit<PlannedFrame, 'nowMs'>): boolean =>
  frame.enabled && frame.foreground && frame.focused && frame.callIdle && frame.locationLive && frame.routeUsable;

const newMemory = () => ({
  lastIndex: -1,
  /** The nearest band reached for `lastIndex`. */
  phaseRank: 0,
  lastEvidenceAtMs: -1,
  lastAfterText: null as string | null,
  lastFramePermitted: false,
  lifecycleProgress: null as number | null,
  lifecycleArrived: null as boolean | null,
  lifecycleEvidenceAtMs: -1,
  lifecyclePermitted: false,
  startConsumed: false,
  arrivalConsumed: false,
});

/** Decides from each frame what is to be said now. Every cue comes once, and one that was missed is not caught up. */
export class NavigationSpeechPlanner {
  private subject: string | null = null;
  private lineRevision: number | null = null;
  private memory = newMemory();
  private lastPosition = { reportedAtMs: null as number | null, takenAtMs: null as number | null };

  reset(): void {
    this.subject = null;
    this.memory = newMemory();
  }

  /** The trip goes on: its start and its arrival stay said. */
  private forgetManeuvers(): void {
    const { lastIndex, phaseRank, lastAfterText } = newMemory();
    this.memory = { ...this.memory, lastIndex, phaseRank, lastAfterText };
  }

  /** The car has driven on from the drop-off, so its arrival is still to come. */
  forgetArrival(): void {
    this.memory.arrivalConsumed = false;
  }

  /** A driver's clock that runs ahead dates positions into the future. They count as taken when they were first seen. */
  private takenAtMs({ evidenceAtMs: reportedAtMs, nowMs }: PlannedFrame): number | null {
    if (reportedAtMs !== this.lastPosition.reportedAtMs) {
      const isAhead = reportedAtMs !== null && reportedAtMs > nowMs && reportedAtMs - nowMs <= CLOCK_TOLERANCE_S * 1000;
      this.lastPosition = { reportedAtMs, takenAtMs: isAhead ? nowMs : reportedAtMs };
    }
    return this.lastPosition.takenAtMs;
  }

  update(reported: PlannedFrame): NavigationUtterance | null {
    const frame = { ...reported, evidenceAtMs: this.takenAtMs(reported) };
    const language = isWellFormedLanguageTag(frame.language) ? frame.language : null;
    const subject = JSON.stringify([frame.scope, language]);
    if (subject !== this.subject) this.reset();
    else if (frame.lineRevision !== this.lineRevision) this.forgetManeuvers();
    this.subject = subject;
    this.lineRevision = frame.lineRevision;
    const { memory } = this;
    const lifecycleCue = this.updateLifecycle(frame, language);

    const { maneuver, maneuverIndex: index, distanceAheadMeters } = frame;
    const evidence = freshEvidence(frame, language, memory.lastEvidenceAtMs);
    const hasIndex = isMeasure(index) && Number.isInteger(index);
    if (frame.arrivalConfirmed || !evidence || !maneuver || !hasIndex || !isMeasure(distanceAheadMeters)) {
      memory.lastAfterText = null;
      memory.lastFramePermitted = false;
      return lifecycleCue;
    }
    if (index < memory.lastIndex) return null;

    const permitted = isSpeechPermitted(frame);
    const hasJustPassed =
      index === memory.lastIndex + 1 &&
      memory.lastFramePermitted &&
      permitted &&
      frame.nowMs - memory.lastEvidenceAtMs <= OLDEST_EVIDENCE_MS;
    const afterText = hasJustPassed ? memory.lastAfterText : null;
    const cues = isSpeakable(maneuver) ? maneuver.verbalInstructions : null;
    memory.lastEvidenceAtMs = evidence.atMs;
    memory.lastAfterText = cues?.after ?? null;
    memory.lastFramePermitted = permitted;
    if (index > memory.lastIndex) [memory.lastIndex, memory.phaseRank] = [index, 0];

    const rank = bandRank(distanceAheadMeters, frame.speedMetersPerSecond);
    if (rank === 0) return lifecycleCue ?? utter(evidence, index - 1, 'after', afterText);
    if (rank <= memory.phaseRank) return null;
    memory.phaseRank = rank;
    const phase = rank === 2 ? 'before' : 'alert';
    return permitted ? utter(evidence, index, phase, cues?.[phase]) : null;
  }

  /** Start and arrival are said only when the change was seen between two frames that may both speak. */
  updateLifecycle(frame: PlannedFrame, language: string | null): NavigationUtterance | null {
    const { memory } = this;
    const evidence = freshEvidence(frame, language, memory.lifecycleEvidenceAtMs);
    const wasPermitted = memory.lifecyclePermitted;
    memory.lifecyclePermitted = evidence !== null && isSpeechPermitted(frame);
    if (!evidence) [memory.lifecycleProgress, memory.lifecycleArrived] = [null, null];
    if (!evidence || evidence.atMs === memory.lifecycleEvidenceAtMs) return null;

    const isContinuous =
      wasPermitted && memory.lifecyclePermitted && frame.nowMs - memory.lifecycleEvidenceAtMs <= OLDEST_EVIDENCE_MS;
    const progress = isMeasure(frame.routeProgressMeters) ? frame.routeProgressMeters : null;
    const arrived = frame.arrivalConfirmed;
    const hasLeft = progress !== null && progress > 0;
    const starts =
      !memory.startConsumed && memory.lifecycleProgress === 0 && hasLeft && progress <= START_WITHIN_M && !arrived;
    const arrives = !memory.arrivalConsumed && memory.lifecycleArrived === false && arrived;
    memory.startConsumed ||= hasLeft;
    memory.arrivalConsumed ||= arrived;
    memory.lifecycleProgress = progress;
    memory.lifecycleArrived = arrived;
    memory.lifecycleEvidenceAtMs = evidence.atMs;
    if (!isContinuous || (!starts && !arrives)) return null;

    const index = arrives ? frame.routeManeuvers.length - 1 : 0;
    const maneuver = frame.routeManeuvers[index];
    const fits = (arrives ? isNavigationArrivalManeuver : isStartManeuver)(maneuver?.maneuverType);
    return fits ? utter(evidence, index, arrives ? 'arrival' : 'start', maneuver?.verbalInstructions?.before) : null;
  }
}

type Evidence = { scope: string; language: string; atMs: number; nowMs: number };

/** Null for a position that is stale, lies in the future or before the last one, or belongs to nothing. */
function freshEvidence(frame: PlannedFrame, language: string | null, lastAtMs: number): Evidence | null {
  const { scope, evidenceAtMs: atMs, nowMs } = frame;
  if (!scope || !language || atMs === null) return null;
  const isFresh = atMs <= nowMs && nowMs - atMs <= OLDEST_EVIDENCE_MS && atMs >= lastAtMs;
  return isFresh ? { scope, language, atMs, nowMs } : null;
}

/** Turns, ramps, roundabouts and merges; not the start, the arrival, ferries or transit. */
function isSpeakable({ maneuverType }: RouteManeuver): boolean {
  const type = numberOrNull(maneuverType) ?? 0;
  return Number.isInteger(type) && ((type >= 7 && type <= 27) || type === 37 || type === 38);
}

/** 2 just before the maneuver, 1 when it is time to announce it, else 0. A faster car hears both earlier. */
function bandRank(distanceAheadMeters: number, reportedMps: number): number {
  const speed = reportedMps >= 0 && reportedMps <= FASTEST_MPS ? reportedMps : 0;
  if (distanceAheadMeters <= Math.min(150, Math.max(25, speed * 4))) return 2;
  return distanceAheadMeters <= Math.min(1000, Math.max(150, speed * 20)) ? 1 : 0;
}

function utter(
  { scope, language, atMs, nowMs }: Evidence,
  index: number,
  phase: NavigationUtterance['phase'],
  cue: unknown,
): NavigationUtterance | null {
  const text = textOf(cue).trim();
  if (text === '' || text.length > LONGEST_CUE || CONTROL_CHARACTER.test(text)) return null;
  const expiresAtMs = Math.min(nowMs + UTTERANCE_LIFE_MS, atMs + OLDEST_EVIDENCE_MS);
  return { id: JSON.stringify([scope, language, index, phase]), scope, language, text, phase, expiresAtMs };
}
