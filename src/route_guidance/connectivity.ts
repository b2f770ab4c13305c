import { getApiBaseUrl } from '../core_api/core_client';
import { secureStore } from '../platform/secure_store';
import { deriveCoreOriginFromCoreApiBaseUrl } from './core_origin';
import { routingHttp } from './engines/routing_service';
import { emitOfflineMapsChanged } from './offline_maps_events';

/** "airplane" means that the core API can't be reached, whatever the phone says of its connection. */
export type ConnectivityMode = 'online' | 'airplane';

const PROBE_LIMIT_MS = 2500;

/** Asks the server anew each time, which takes up to the limit when nobody answers. Never rejects. */
export async function getEffectiveConnectivityMode(): Promise<ConnectivityMode> {
  return (await pingConnectivity()) ? 'online' : 'airplane';
}

export async function pingConnectivity(limitMs = PROBE_LIMIT_MS): Promise<boolean> {
  try {
    await routingHttp.get(`${deriveCoreOriginFromCoreApiBaseUrl(getApiBaseUrl())}/health`, { timeout: limitMs });
    return true;
  } catch {
    return false;
  }
}

const CHOICE_KEY = 'offline_connectivity_mode';

/** Passengers can't choose to be offline: whatever was asked for, the choice on record is "online". */
export const getUserConnectivityMode = async (): Promise<ConnectivityMode> => 'online';

/** For a setting that asks for offline maps. @public */
export async function setUserConnectivityMode(_mode: ConnectivityMode): Promise<void> {
  await secureStore.setItem(CHOICE_KEY, await getUserConnectivityMode()).catch(() => undefined);
  emitOfflineMapsChanged();
}
