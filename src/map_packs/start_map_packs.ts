import { registerRegionalMapPreparation } from '../app_context/regional_preparation';
import { registerOfflineRoutingEngine } from '../route_guidance/engines/engine_slot';
import { scheduleAutomaticRegionalMapPreparation } from './regional_preparation';
import { createOfflineRoutingEngine } from './routing/offline_routing_engines';

/**
 * Hands the map packs to those who work with them but lie below them, and the routing engine to the routes. The app's
 * root calls it once, before anything is drawn, and the returned function when it ends.
 */
export function startMapPacks(): () => void {
  registerOfflineRoutingEngine(createOfflineRoutingEngine());
  registerRegionalMapPreparation(scheduleAutomaticRegionalMapPreparation);
  return () => registerOfflineRoutingEngine(null);
}
