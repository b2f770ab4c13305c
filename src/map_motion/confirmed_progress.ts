export const ACTIVE_NAVIGATION_MAX_SUPPORTED_SPEED_MPS = 70;
const SHORTEST_INTERVAL_S = 0.5;

/** How far along its route a car is shown: never back, and no farther than a car can have come since its last fix. */
export function resolveConfirmedVehicleRouteProgress(step: {
  previousProgressMeters: number;
  observedProgressMeters: number;
  elapsedSeconds: number;
  visualMaxStepMeters: number;
}): number {
  const previous = Math.max(0, step.previousProgressMeters);
  if (!(step.observedProgressMeters > previous)) return previous;
  const reachable = ACTIVE_NAVIGATION_MAX_SUPPORTED_SPEED_MPS * Math.max(SHORTEST_INTERVAL_S, step.elapsedSeconds);
  return Math.min(step.observedProgressMeters, previous + Math.max(step.visualMaxStepMeters, reachable));
}
