import {
  coreApiBaseUrl,
  type EditionRole,
  marketplaceOrigin,
  profileEntry,
  publishedApp,
  secondCoreOrigin,
} from '../core_api/build_settings';
import { appIdentity } from '../platform/app_identity';
import { createHttpClient } from '../platform/http';
import {
  type AcceptedCores,
  type InstalledRelease,
  installedRelease,
  type UpdateCandidate,
  validateUpdate,
} from './release';

const TIMEOUT_MS = 8000;
const LONGEST_DOCUMENT = 32_768;

/** Reads a document as text; rejects unless the answer is a success. */
export type ReadDocument = (url: string, signal: AbortSignal) => Promise<string>;

const web = createHttpClient({
  headers: { Accept: 'application/json', 'Cache-Control': 'no-cache' },
  withCredentials: false,
  responseType: 'text',
  transformResponse: (text) => text,
});
const readFromWeb: ReadDocument = async (url, signal) => String((await web.get(url, { signal })).data);

function acceptedCores(): AcceptedCores {
  const second = secondCoreOrigin();
  return { production: coreApiBaseUrl(), second: second ? `${second}/api` : null };
}

/** The build that runs, as the platform and the build's settings describe it. */
export function runningRelease(role: EditionRole): InstalledRelease | null {
  return installedRelease({
    role,
    platform: 'android',
    applicationId: appIdentity.applicationId(),
    buildVersion: appIdentity.versionCode(),
    productionPackageId: publishedApp(role).productionPackageId,
    releaseProfile: profileEntry('releaseProfile'),
    cores: acceptedCores(),
  });
}

/** Asks once in the life of the process for a newer release, and lets one offer at a time show it. */
export class StartupUpdateSession {
  candidate: UpdateCandidate | null = null;
  private checked: Promise<void> | null = null;
  private dismissed = false;
  private owner: object | null = null;
  private readonly listeners = new Set<() => void>();

  subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
    };
  };

  notify(): void {
    for (const listener of [...this.listeners]) listener();
  }

  /** A build that no release can follow is not remembered as checked. Never fails. */
  check(installed: InstalledRelease | null, read: ReadDocument = readFromWeb): Promise<void> {
    if (!installed) return Promise.resolve();
    this.checked ??= this.load(installed, read);
    return this.checked;
  }

  private async load(installed: InstalledRelease, read: ReadDocument): Promise<void> {
    const request = new AbortController();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const timeout = new Promise<never>((_, reject) => {
      timer = setTimeout(() => {
        reject(new Error('update_check_timeout'));
        request.abort();
      }, TIMEOUT_MS);
    });
    try {
      const origin = marketplaceOrigin();
      const reading = read(`${origin}/updates/android/${installed.role}/latest.json`, request.signal);
      const text = await Promise.race([reading, timeout]);
      if (text.length <= LONGEST_DOCUMENT) {
        this.candidate = validateUpdate(JSON.parse(text), installed, acceptedCores(), origin);
      }
    } catch {
      // Without an answer the app runs on as it is.
    } finally {
      clearTimeout(timer);
      this.notify();
    }
  }

  claim(owner: object): boolean {
    if (this.dismissed || !this.candidate || (this.owner && this.owner !== owner)) return false;
    this.owner = owner;
    return true;
  }

  release(owner: object): void {
    if (this.owner !== owner) return;
    this.owner = null;
    this.notify();
  }

  isVisible(owner: object, wished: boolean): boolean {
    return wished && !this.dismissed && this.owner === owner && this.candidate !== null;
  }

  /** For the rest of the process. */
  dismiss(): void {
    this.dismissed = true;
    this.owner = null;
    this.notify();
  }
}

export const startupUpdateSession = new StartupUpdateSession();
