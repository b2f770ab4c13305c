import type { Costing, RoutePoint } from './offline_routing/street_graph';

/** Finds routes on the phone, in the routing graph of each country that was installed. */
export interface OfflineRouting {
  /** Whether any graph is open. */
  isReady(): Promise<boolean>;
  /** Whether the country's graph is on the phone and can be used. */
  isReadyForCountry(countryCode: string): Promise<boolean>;
  /** Valhalla's route answer as JSON text, with a leg for each pair of waypoints; rejects where no way leads. */
  computeRouteWithOptions(
    countryCode: string,
    waypoints: readonly RoutePoint[],
    costing: Costing,
    language: string,
    signal?: AbortSignal,
  ): Promise<string>;
  /** Proves the archive and uses it from then on, where it lies. A broken one is refused, and the earlier graph stays. */
  installGraphFromTar(archivePath: string, version: string): Promise<void>;
}
