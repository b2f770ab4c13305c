import type { AppIdentity } from './app_identity.types';

type PhoneConfiguration = {
  applicationId: string;
  versionName: string;
  versionCode: number;
  pageOrigin: string | null;
  extra: Record<string, unknown>;
};

function readBuildConfiguration(): PhoneConfiguration {
  const { default: constants } = require('expo-constants') as typeof import('expo-constants');
  const config = constants.expoConfig;
  // The service's second address sets this in its page.
  const isMarketplace = (globalThis as { phoneEdition?: string }).phoneEdition === 'marketplace';
  return {
    // A build for the browser carries nothing of the Android settings.
    applicationId: config?.android?.package ?? String(config?.extra?.passengerPackageId ?? ''),
    versionName: config?.version ?? '',
    versionCode: config?.android?.versionCode ?? 1,
    pageOrigin: globalThis.location?.origin ?? null,
    extra: { ...config?.extra, ...(isMarketplace && config?.extra?.marketplaceEdition) },
  };
}

let fromBuild: PhoneConfiguration | null = null;

/** Unit tests, and whoever tries another identity, set `globalThis.phoneConfiguration` before the app loads. */
function configuration(): PhoneConfiguration {
  const given = (globalThis as { phoneConfiguration?: PhoneConfiguration }).phoneConfiguration;
  if (given) return given;
  fromBuild ??= readBuildConfiguration();
  return fromBuild;
}

export const appIdentity: AppIdentity = {
  applicationId: () => configuration().applicationId,
  versionName: () => configuration().versionName,
  versionCode: () => configuration().versionCode,
  extra: () => configuration().extra,
  pageOrigin: () => configuration().pageOrigin,
};
