import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import appConfig, { marketplaceProfile } from '../../app.config';
import type { LocalService } from '../../local_service/server';
import { runBundle } from './engine';
import { expoModules, type PhoneSettings } from './expo_modules';
import { reactModules } from './react_modules';
import { screenOf } from './screen';

/** Reads what `expo export -p android --no-bytecode` has made. */
function readBundle(folder: string): string {
  const scripts = join(folder, '_expo/static/js/android');
  const [name = ''] = readdirSync(scripts).filter((file) => file.endsWith('.js'));
  return readFileSync(join(scripts, name), 'utf8');
}

/** Starts the app's Android bundle as on a new phone. One bundle is both editions, as its package says. */
export function openPhone(service: LocalService, edition: 'passenger' | 'marketplace', settings: PhoneSettings) {
  const coreApiBaseUrl = `${service.url}/api`;
  const profile = edition === 'marketplace' && { kelvoProductionProfile: { ...marketplaceProfile, coreApiBaseUrl } };
  const extra = { ...appConfig.extra, coreApiBaseUrl, marketplaceOrigin: service.marketplaceUrl, ...profile };
  const engine = runBundle(readBundle('dist/android'), reactModules, (phone) =>
    expoModules(phone, JSON.stringify({ ...appConfig, extra }), settings),
  );
  return { ...engine, ...screenOf(engine) };
}

export function openEmptyApp(folder: string) {
  const engine = runBundle(
    readBundle(folder),
    () => ({}),
    () => ({}),
  );
  return { ...engine, ...screenOf(engine) };
}
