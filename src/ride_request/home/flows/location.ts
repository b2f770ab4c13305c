import { serverNow } from '../../../core_api/server_clock';
import { useLocationPipelineStore } from '../../../location/location_store';
import { clock } from '../../../platform/clock';
import { showAlert } from '../../../platform/dialogs';
import { links } from '../../../platform/links';
import { locationService } from '../../../platform/location';
import { type GeoPoint, toLatLon } from '../../../toolkit/points';
import { buildPickupLocationProof, passengerHomeVisualLocation } from '../../places/pickup_proof';
import type { PickupLocationProof } from '../../records';
import type { Home } from '../home';
import { translator } from '../texts';
import { notify } from './notices';

const FIX_LIMIT_MS = 8000;

/** By the newest fix alone: the pickup follows the phone. A price or a request also takes the last good one. */
function readPickupProofNow(): PickupLocationProof | null {
  const outcome = buildPickupLocationProof(useLocationPipelineStore.getState(), 'android', clock.now(), serverNow());
  return outcome.ok ? outcome.proof : null;
}

const readVisualLocationNow = (): GeoPoint | null =>
  passengerHomeVisualLocation(useLocationPipelineStore.getState(), 'android', clock.now(), serverNow());

/** Where the map opens. A fix too rough to show the passenger at still brings the right streets. */
export function readOpeningPoint(): GeoPoint | null {
  const { rawLocation } = useLocationPipelineStore.getState();
  return readVisualLocationNow() ?? toLatLon(rawLocation?.latitude, rawLocation?.longitude);
}

/** Brings the screen up to date with the phone's fix, and gives the point that it proves. */
export function readLocation(home: Home): GeoPoint | null {
  const s = home.get();
  const kept = (held: GeoPoint | null, next: GeoPoint | null) =>
    next && (held?.lat === next.lat && held.lon === next.lon ? held : { lat: next.lat, lon: next.lon });
  const { status } = useLocationPipelineStore.getState();
  const provedLocation = kept(s.provedLocation, readPickupProofNow());
  home.set({
    provedLocation,
    visualLocation: kept(s.visualLocation, readVisualLocationNow()),
    locationRecoveryNeedsSettings:
      status === 'permission_denied' || status === 'services_off' || s.locationIsApproximate,
  });
  return provedLocation;
}

export function requireProvedLocation(home: Home): GeoPoint | null {
  const point = readLocation(home);
  if (!point) notify(home, 'home.locationProofUnavailable');
  return point;
}

export async function askForFix(home: Home): Promise<void> {
  home.set({ awaitingLocationSettingsReturn: false, locationRecoveryBusy: true });
  await useLocationPipelineStore
    .getState()
    .ensureFix({ timeoutMs: FIX_LIMIT_MS })
    .catch(() => null);
  const permission = await locationService.getForegroundPermission().catch(() => null);
  home.set({ locationRecoveryBusy: false, locationIsApproximate: permission?.isApproximate ?? false });
  if (home.work.isRunning) requireProvedLocation(home);
}

export async function recoverLocation(home: Home): Promise<void> {
  const { awaitingLocationSettingsReturn, locationRecoveryNeedsSettings } = home.get();
  if (awaitingLocationSettingsReturn || !locationRecoveryNeedsSettings) return askForFix(home);
  home.set({ awaitingLocationSettingsReturn: true });
  try {
    const isSwitchedOff = useLocationPipelineStore.getState().status === 'services_off';
    await (isSwitchedOff ? links.openLocationSettings() : links.openAppSettings());
  } catch {
    const t = translator(home.get());
    home.set({ awaitingLocationSettingsReturn: false });
    showAlert(t('map.offlineGate.openSettingsFailedTitle'), t('map.offlineGate.openSettingsFailedMessage'));
  }
}
