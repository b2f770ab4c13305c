import type { AxiosInstance } from 'axios';

import { isLoopbackAddress, isTrustedCoreAddress } from './build_settings';
import { kelvoDevProfile, PRODUCTION_PROFILE_RECORD } from './edition_profile';

/**
 * Development, test and performance builds of this program answer these hooks in ways of their own. Here every answer
 * is the production one, and what only another build could serve refuses.
 */
export function fixtureAccountStorageKey(key: string): string {
  kelvoDevProfile();
  return key;
}

export function profileCoreApiUrl(coreApiUrl: string): string {
  kelvoDevProfile();
  if (coreApiUrl !== PRODUCTION_PROFILE_RECORD.coreApiBaseUrl || !isTrustedCoreAddress(coreApiUrl)) {
    throw new Error('PRODUCTION_CORE_ORIGIN_REQUIRED');
  }
  return coreApiUrl;
}

/** Only a build for the service on the developer's own machine takes map files without production trust. */
export function mapArtifactsRequireProductionTrust(): boolean {
  kelvoDevProfile();
  return !isLoopbackAddress(PRODUCTION_PROFILE_RECORD.coreApiBaseUrl);
}

export function kelvoDevTestLocationPreset(): null {
  return kelvoDevProfile();
}

/** Whether the phone can be placed by hand. @public */
export const isDevelopmentLocationRuntime = () => false;

export function installDisposableTransport(_client: AxiosInstance, developmentProfile: object | null): void {
  if (developmentProfile) throw new Error('PRODUCTION_DISPOSABLE_PATH_FORBIDDEN');
}

export const disposableOnly = () => false;
/** Resolves when the throwaway back end of a test build is up. @public */
export const disposableReady = async (): Promise<void> => {};
export const disposableMapReadHeaders = async (_url: string, _method: string): Promise<Record<string, string>> => ({});
/** What a sign-in to it would add to a request. @public */
export const disposableFixtureAccountHeaders = async (_request: object): Promise<Record<string, string>> => ({});
/** Tells it of a new installation. @public */
export const reportDisposableFixtureInstallation = async (_binding: object): Promise<boolean> => false;
/** Forgets the account that it gave out. @public */
export const invalidateDisposableIdentity = (): void => {};
/** Whether a context came from it. @public */
export const disposableContextCurrent = (_context: unknown) => false;

/** Null leaves the frame rate of the active ride to its users. */
export const PERF_ACTIVE_RIDE_TARGET_FPS: number | null = null;
/** Whether a view of the phone moves the car during a ride, for measuring. @public */
export const PERF_NATIVE_ACTIVE_NAVIGATION_MOTION_ENABLED: boolean = false;

export function assertPerfRuntimeContract(contract: { buildChannel: string; coreApiUrl?: string | null }): string {
  if (contract.buildChannel.trim() !== 'production') throw new Error('PERF_BUILD_CHANNEL_FORBIDDEN');
  return (contract.coreApiUrl ?? '').trim().replace(/\/+$/, '');
}
