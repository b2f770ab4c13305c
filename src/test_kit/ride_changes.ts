import { sessions } from '../../local_service/accounts/sessions';
import type { World } from '../../local_service/world';
import type { RideState } from '../active_ride/ride_state';
import { api, getAccessToken, setAccessToken } from '../core_api/core_client';
import { translate } from '../localisation/translate';
import { files } from '../platform/files';
import type { OpenRide } from './ride_screen';

export const RECORD_FOLDERS = {
  preparing: `${files.documentDirectory}passenger-fare-reconsent-preparing/`,
  pending: `${files.documentDirectory}passenger-fare-reconsent/`,
  cancellation: `${files.documentDirectory}passenger-ride-cancellation-intent/`,
};

/** The names of all fare and cancellation records on the phone. */
export async function recordsOnPhone(): Promise<string[]> {
  const names = await Promise.all(Object.values(RECORD_FOLDERS).map((folder) => files.list(folder).catch(() => [])));
  return names.flat().filter((name) => name.endsWith('.json'));
}

export async function putFile(folder: string, name: string, content: unknown): Promise<void> {
  await files.makeDirectory(folder);
  await files.writeText(folder + name, typeof content === 'string' ? content : JSON.stringify(content));
}

export const english = (key: string): string => translate('en', key);

export const lastToast = (screen: OpenRide) => screen.toasts.at(-1)?.body;

/** The files are read, and neither a change nor a cancellation is under way. */
export const isAtRest = (s: RideState): boolean =>
  s.rideHydrated && s.fareRecoveryHydrated && s.recoveryState === 'NONE' && !s.classChangeBusy && !s.routeMutationBusy;

/** Coming back to the app starts the recoveries' next pass without their five seconds. */
export function askAgainNow({ ride }: OpenRide): void {
  ride.set({ appActive: false });
  ride.react();
  ride.set({ appActive: true });
  ride.react();
}

export function renewToken(world: World): void {
  const held = sessions(world);
  setAccessToken(held.credentials(held.ofToken(getAccessToken() ?? undefined)).access_token);
}

/**
 * Calls `interrupt` before the nth step from now. A step is a write, move or deletion of a record, the sending of a
 * change or the arrival of its reply; it doesn't happen when `interrupt` throws. The result says whether it came.
 */
export function interruptStep(nth: number, interrupt: () => void): () => boolean {
  let taken = 0;
  const step = (isOurs: boolean) => isOurs && ++taken === nth && interrupt();
  const isRecord = (path: string) => Object.values(RECORD_FOLDERS).some((folder) => path.startsWith(folder));
  const isChange = ({ method, url }: { method?: string; url?: string }) =>
    method !== 'get' && !!url?.startsWith('/rides/');

  const spies = (['writeText', 'move', 'remove'] as const).map((name) => {
    const real = files[name].bind(files);
    return jest.spyOn(files, name).mockImplementation(async (path: string, second = '') => {
      step(isRecord(path));
      return real(path, second);
    });
  });
  const sending = api.interceptors.request.use((config) => {
    step(isChange(config));
    return config;
  });
  const arriving = api.interceptors.response.use((reply) => {
    step(isChange(reply.config));
    return reply;
  });

  return () => {
    for (const spy of spies) spy.mockRestore();
    api.interceptors.request.eject(sending);
    api.interceptors.response.eject(arriving);
    return taken >= nth;
  };
}

/** The two things that can take a running step's screen away. A new token leaves the step itself running. */
export const INTERRUPTIONS = {
  'the app is killed': (screen: OpenRide) => {
    screen.close();
    throw new Error('killed');
  },
  'the token is renewed': (_screen: OpenRide, world: World) => renewToken(world),
};
