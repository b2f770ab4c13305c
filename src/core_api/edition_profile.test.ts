/**
 * Checks that the settings of a build decide which edition runs, or stop the program, and which
 * service addresses it accepts. `load` writes a case's settings into the global phone
 * configuration and only then requires the modules, because the edition module computes its
 * production record while it loads. `answer` turns a throw into its message, so one comparison
 * covers results and refusals alike. The last test also sets an environment variable and requires
 * the app configuration, to hold both sides to the same list of addresses.
 */
type Edition = typeof import('./edition_profile');
type Guards = typeof import('./build_guards');

const phone = globalThis as unknown as {
  phoneConfiguration: { applicationId: string; extra: Record<string, unknown> };
};
/**
 * Taken once, before `load` replaces the configuration, so each case starts from the original
 * settings and not from those of the case before.
 */
const { applicationId, extra } = phone.phoneConfiguration;

const builds = {
  passengerPackageId: 'app.vesk.passenger',
  passengerVersionCode: 7,
  driverPackageId: 'app.vesk.driver',
  driverVersionCode: 5,
};
/**
 * Holds exactly what `isAccepted` demands of the passenger role. The package and the version code
 * 7 repeat those in `builds`; changing one side alone gets the profile refused.
 */
const buyer = {
  packageId: 'app.vesk.passenger',
  profileId: 'kelvo-production',
  production: true,
  disposableRuntimeOnly: false,
  coreApiBaseUrl: extra.coreApiBaseUrl,
  versionCode: 7,
  countryCode: 'TJ',
  market: 'TONDARI',
  storageNamespace: 'orva_production_passenger',
  cacheNamespace: 'orva-production/passenger',
  applicationContext: 'CUSTOMER',
  enabledBusinessContexts: ['PASSENGER', 'BUYER'],
};
/**
 * This profile is accepted on the driver's app, yet the edition is not the buyer's, because the
 * context is WORK.
 */
const driver = {
  ...buyer,
  packageId: 'app.vesk.driver',
  versionCode: 5,
  storageNamespace: 'orva_production_driver',
  cacheNamespace: 'orva-production/driver',
  applicationContext: 'WORK',
  enabledBusinessContexts: ['TAXI', 'COURIER', 'ZEMRA'],
};
const rejected = 'KELVO_PRODUCTION_INSTALLED_IDENTITY_REJECTED';

/** Loads the program anew, as the build with these settings. */
function load(settings: object, installed = applicationId): { edition: Edition; guards: Guards } {
  // Has to come before the modules are required. Later spreads win, so a case's settings override
  // `builds`, which overrides the original extras.
  phone.phoneConfiguration = {
    ...phone.phoneConfiguration,
    applicationId: installed,
    extra: { ...extra, ...builds, ...settings },
  };
  let loaded: { edition: Edition; guards: Guards } | undefined;
  // A fresh module registry makes constants computed on loading follow the new settings. Both
  // modules are required in one callback and so share their dependencies. The callback runs
  // synchronously, so `loaded` is set when this returns.
  jest.isolateModules(() => {
    loaded = { edition: require('./edition_profile'), guards: require('./build_guards') };
  });
  return loaded as { edition: Edition; guards: Guards };
}

const answer = (run: () => unknown) => {
  try {
    return run();
  } catch (error) {
    return (error as Error).message;
  }
};

// An undefined third entry selects the default installed identifier. The empty development profile
// still counts as given, since an object is truthy.
test.each<[string, object, string | undefined, unknown]>([
  ['no profile', {}, undefined, false],
  ["the buyer's profile", { kelvoProductionProfile: buyer }, undefined, true],
  ["the driver's profile on the driver's app", { kelvoProductionProfile: driver }, 'app.vesk.driver', false],
  ['a profile under a development identifier', { kelvoProductionProfile: buyer }, 'app.vesk.dev', rejected],
  ['a version code as text', { kelvoProductionProfile: { ...buyer, versionCode: '7' } }, undefined, rejected],
  [
    'contexts in another order',
    { kelvoProductionProfile: { ...buyer, enabledBusinessContexts: ['BUYER', 'PASSENGER'] } },
    undefined,
    rejected,
  ],
  [
    'a development key, whatever its value',
    { kelvoProductionProfile: { ...buyer, fixtureAccounts: false } },
    undefined,
    rejected,
  ],
  ['a development profile', { kelvoDevProfile: {} }, undefined, 'PRODUCTION_DEV_PROFILE_FORBIDDEN'],
  ['both profiles', { kelvoProductionProfile: buyer, kelvoDevProfile: {} }, undefined, 'KELVO_PROFILE_COLLISION'],
])('%s decides the edition or stops the program', (_, settings, installed, expected) => {
  // Only `isKelvoBuyer` runs inside `answer`. An error thrown while the modules load is not caught
  // and fails the case.
  expect(answer(load(settings, installed).edition.isKelvoBuyer)).toBe(expected);
});

test('only the build’s own service is spoken to, and only the one on this machine without TLS', () => {
  // `asked` defaults to the configured address, so the case with two arguments shows that a single
  // trailing slash is already another address.
  const urlOf = (coreApiBaseUrl: string, asked = coreApiBaseUrl) =>
    answer(() => load({ coreApiBaseUrl }).guards.profileCoreApiUrl(asked));
  expect(urlOf('https://core.example/api')).toBe('https://core.example/api');
  expect(urlOf('http://10.0.2.2:8080/api')).toBe('http://10.0.2.2:8080/api');
  expect(urlOf('https://core.example/api', 'https://core.example/api/')).toBe('PRODUCTION_CORE_ORIGIN_REQUIRED');
  expect(urlOf('http://core.example/api')).toBe('PRODUCTION_CORE_ORIGIN_REQUIRED');
});

test('a package is built for exactly those services that the app speaks to', () => {
  const isBuilt = (address: string) => {
    process.env.VESK_CORE_API_URL = address;
    // On success `isolateModules` returns undefined; a throw comes back as message text. Any
    // string therefore means that the configuration refused the address.
    return typeof answer(() => jest.isolateModules(() => require('../../app.config'))) !== 'string';
  };
  const isSpokenTo = (address: string) =>
    answer(() => load({ coreApiBaseUrl: address }).guards.profileCoreApiUrl(address)) === address;
  const good = [
    'https://core.example/api',
    'http://10.0.2.2:8080/api',
    'http://127.0.0.1:8080/api',
    'http://localhost/',
  ];
  const bad = [
    'http://192.168.1.5:8080/api',
    'http://10.0.2.20/api',
    'http://localhost.example/api',
    'core.example/api',
  ];
  // `filter` keeps the order, so equality with `good` demands both that every good address passes
  // and that no bad one does.
  expect([...good, ...bad].filter(isBuilt)).toEqual(good);
  expect([...good, ...bad].filter(isSpokenTo)).toEqual(good);
  delete process.env.VESK_CORE_API_URL;
});
