import { createTurns } from '../toolkit/turns';
import type { MapDownloadProgress, MapInstallListener, MapPackInstallStage } from './download/download_progress';

type Flight<Result> = {
  promise: Promise<Result>;
  listeners: Set<MapInstallListener>;
  stage?: MapPackInstallStage;
  progress?: MapDownloadProgress;
};

/**
 * Runs the installs of one country one after another. A request that equals one waiting or running joins it, and is
 * told at once how far it has come.
 */
export function createMapInstallOwner<Result>() {
  const takeTurn = createTurns();
  const flights = new Map<string, Flight<Result>>();

  return function own(
    countryKey: string,
    flightKey: string,
    listener: MapInstallListener,
    work: (relay: Required<MapInstallListener>) => Promise<Result>,
  ): Promise<Result> {
    const key = JSON.stringify([countryKey, flightKey]);
    const running = flights.get(key);
    if (running) {
      running.listeners.add(listener);
      if (running.stage) tell(() => listener.onStage?.(running.stage as MapPackInstallStage));
      if (running.progress) tell(() => listener.onProgress?.(running.progress as MapDownloadProgress));
      return running.promise;
    }

    const flight: Flight<Result> = {
      listeners: new Set([listener]),
      promise: takeTurn(countryKey, () =>
        work({
          onStage(stage) {
            flight.stage = stage;
            for (const each of flight.listeners) tell(() => each.onStage?.(stage));
          },
          onProgress(progress) {
            flight.progress = progress;
            for (const each of flight.listeners) tell(() => each.onProgress?.(progress));
          },
        }),
      ),
    };
    flights.set(key, flight);
    const release = () => {
      flight.listeners.clear();
      flights.delete(key);
    };
    flight.promise.then(release, release);
    return flight.promise;
  };
}

/** A screen that fails at a report must not stop the install. */
function tell(report: () => void): void {
  try {
    report();
  } catch {
    // The listener's own fault.
  }
}
