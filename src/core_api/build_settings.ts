import { appIdentity } from '../platform/app_identity';

function text(key: string): string {
  const value = appIdentity.extra()[key];
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
}

/** The browser build may name its service by a path alone: the origin that serves the page serves it too. */
function absoluteAddress(address: string): string {
  return address.startsWith('/') ? `${appIdentity.pageOrigin() ?? ''}${address}` : address;
}

export function coreApiBaseUrl(): string {
  return absoluteAddress(text('coreApiBaseUrl'));
}

/** The core service's other name, which older map catalogues still hold; empty when it has none. */
export function secondCoreOrigin(): string {
  return text('secondCoreOrigin');
}

/** The marketplace's web site; the browser build finds it where its page comes from. */
export function marketplaceOrigin(): string {
  return text('marketplaceOrigin') || (appIdentity.pageOrigin() ?? '');
}

export type ProfileEntry = 'kelvoProductionProfile' | 'kelvoDevProfile' | 'releaseProfile';

/** A profile of the build as it stands in the configuration; only its core API address is made absolute. */
export function profileEntry(name: ProfileEntry): unknown {
  const entry = appIdentity.extra()[name];
  if (typeof entry !== 'object' || entry === null || !('coreApiBaseUrl' in entry)) return entry;
  const address = entry.coreApiBaseUrl;
  return typeof address === 'string' ? { ...entry, coreApiBaseUrl: absoluteAddress(address) } : entry;
}

export type EditionRole = 'passenger' | 'driver' | 'business';

/** The identifier and version code under which the company publishes the app of this role. */
export function publishedApp(role: EditionRole): { productionPackageId: string; versionCode: number } {
  return {
    productionPackageId: text(`${role}PackageId`),
    versionCode: Number(text(`${role}VersionCode`) || Number.NaN),
  };
}

/** The made-up addresses of accounts that have only a phone number end in it. */
export function phoneOnlyEmailDomain(): string {
  return text('phoneOnlyEmailDomain');
}

export function pushProjectId(): string {
  return text('pushProjectId');
}

export function iceSetting(key: 'stunUrls' | 'turnUrls' | 'turnUsername' | 'turnCredential'): string {
  return text(key);
}

/** "1" is on, "0" is off, anything else leaves the choice to the caller. */
export function switchSetting(key: 'rideChat' | 'rideCalling' | 'offlineMapGate' | 'activeRouteDebug'): boolean | null {
  const value = text(key);
  return value === '1' ? true : value === '0' ? false : null;
}

/**
 * The service on the developer's own machine, the only one that may be spoken to without TLS from a phone. 10.0.2.2 is
 * that machine's loopback as the Android emulator sees it.
 */
export function isLoopbackAddress(url: string): boolean {
  return /^https?:\/\/(localhost|127(\.\d{1,3}){3}|10\.0\.2\.2|\[::1\])(:\d+)?(\/|$)/i.test(url);
}

export function isTrustedCoreAddress(url: string): boolean {
  const page = appIdentity.pageOrigin();
  return /^https:\/\/[^/]/i.test(url) || isLoopbackAddress(url) || (page !== null && url.startsWith(`${page}/`));
}
