import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Script } from 'node:vm';
import appConfig, { marketplaceProfile } from '../../app.config';
import type { LocalService } from '../../local_service/server';
import { runBundle } from './engine';
import { expoModules, type PhoneSettings } from './expo_modules';
import { reactModules } from './react_modules';
import { screenOf } from './screen';

const bundles = new Map<string, Script>();

/** Reads what `expo export -p android --no-bytecode` has made. A second start finds it compiled, as on the phone. */
function readBundle(folder: string): Script {
  const scripts = join(folder, '_expo/static/js/android');
  const [name = ''] = readdirSync(scripts).filter((file) => file.endsWith('.js'));
  const path = join(scripts, name);
  const bundle = bundles.get(path) ?? new Script(readFileSync(path, 'utf8'), { filename: path });
  bundles.set(path, bundle);
  return bundle;
}

type Addresses = Pick<LocalService, 'url' | 'marketplaceUrl'>;

/** Starts the app's Android bundle as on a new phone. One bundle is both editions, as its package says. */
export function openPhone(service: Addresses, edition: 'passenger' | 'marketplace', settings: PhoneSettings) {
  const coreApiBaseUrl = `${service.url}/api`;
  const kelvoProductionProfile = edition === 'marketplace' ? { ...marketplaceProfile, coreApiBaseUrl } : undefined;
  const marketplaceOrigin = service.marketplaceUrl;
  const extra = { ...appConfig.extra, coreApiBaseUrl, marketplaceOrigin, kelvoProductionProfile };
  const engine = runBundle(
    readBundle('dist/android'),
    (phone) => reactModules(phone, settings),
    (phone) => expoModules(phone, JSON.stringify({ ...appConfig, extra }), settings),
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
