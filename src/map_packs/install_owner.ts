import type { MapDownloadProgress, MapInstallListener, MapPackInstallStage } from './download_progress';

type Flight<Result> = {
  promise: Promise<Result>;
  listeners: Set<MapInstallListener>;
  stage?: MapPackInstallStage;
  progress?: MapDownloadProgress;
};

type Country<Result> = { tail: Promise<unknown>; flights: Map<string, Flight<Result>> };

/**
 * Runs the installs of one country one after another. A request that equals one waiting or running joins it, and is
 * told at once how far it has come.
 */
export function createMapInstallOwner<Result>() {
  const countries = new Map<string, Country<Result>>();

  return function own(
    countryKey: string,
    flightKey: string,
    listener: MapInstallListener,
    work: (relay: Required<MapInstallListener>) => Promise<Result>,
  ): Promise<Result> {
    const country = countries.get(countryKey) ?? { tail: Promise.resolve(), flights: new Map() };
    countries.set(countryKey, country);

    const running = country.flights.get(flightKey);
    if (running) {
      running.listeners.add(listener);
      if (running.stage) tell(() => listener.onStage?.(running.stage as MapPackInstallStage));
      if (running.progress) tell(() => listener.onProgress?.(running.progress as MapDownloadProgress));
      return running.promise;
    }

    const flight: Flight<Result> = {
      listeners: new Set([listener]),
      promise: country.tail.then(() =>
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
    country.flights.set(flightKey, flight);
    const release = () => {
      flight.listeners.clear();
      country.flights.delete(flightKey);
      if (country.flights.size === 0) countries.delete(countryKey);
    };
    country.tail = flight.promise.then(release, release);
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
