import { type InstalledRelease, installedRelease, validateUpdate } from './release';
import { StartupUpdateSession } from './update_session';

const core = 'https://core.example/api';
const olderCore = 'https://older.example/api';
const cores = { production: core, second: olderCore };
const signer = 'AB'.repeat(32);
const installed: InstalledRelease = {
  role: 'passenger',
  packageId: 'app.vesk.passenger',
  versionCode: 7,
  coreOrigin: core,
  signer,
};
const digest = 'C'.repeat(64);
const release = {
  schemaVersion: 2,
  verificationStatus: 'PASS',
  app: 'passenger',
  packageId: 'app.vesk.passenger',
  coreOrigin: core,
  signerFingerprintSha256: signer.toLowerCase(),
  versionCode: 8,
  versionName: '1.2.0',
  artifactSha256: digest,
  sourceCommit: 'd'.repeat(40),
  artifactSizeBytes: 500_000_000,
  debuggable: false,
  embeddedProductionBundle: true,
  mergedManifestInspection: 'PASS',
};
const offered = (changed: object, to: Partial<InstalledRelease> = {}) =>
  validateUpdate({ ...release, ...changed }, { ...installed, ...to }, cores, 'https://web.example');

test('a proved newer release is offered from the release origin', () => {
  const name = 'c'.repeat(64);
  expect(offered({})?.url).toBe(
    `https://web.example/releases/1.2.0-8/${name}/orva-passenger-1.2.0-8-${name.slice(0, 12)}.apk`,
  );
  expect(offered({ coreOrigin: olderCore }, { coreOrigin: olderCore })).not.toBeNull();
});

test.each([
  ['the same version', { versionCode: 7 }],
  ['another signer', { signerFingerprintSha256: 'ac'.repeat(32) }],
  ['another package', { packageId: 'app.vesk.driver' }],
  ['the older core service', { coreOrigin: olderCore }],
  ['a debuggable build', { debuggable: true }],
  ['a file too large', { artifactSizeBytes: 500_000_001 }],
  ['a version name that would leave its folder', { versionName: '1.2.0/../..' }],
])('%s is refused', (_, changed) => {
  expect(offered(changed)).toBeNull();
});

test('only the build that its profile describes asks for releases', () => {
  const build = {
    role: 'passenger' as const,
    platform: 'android',
    applicationId: 'app.vesk.passenger',
    buildVersion: '7',
    productionPackageId: 'app.vesk.passenger',
    releaseProfile: {
      packageId: 'app.vesk.passenger',
      coreApiBaseUrl: core,
      versionCode: 7,
      updateSignerFingerprintSha256: signer.toLowerCase(),
    },
    cores,
  };
  expect(installedRelease(build)).toEqual(installed);
  for (const other of [{ buildVersion: '8' }, { releaseProfile: undefined }, { applicationId: 'app.copy' }]) {
    expect(installedRelease({ ...build, ...other })).toBeNull();
  }
});

test('one check a process, one offer at a time, and none after "later"', async () => {
  const session = new StartupUpdateSession();
  const read = jest.fn(async () => 'x'.repeat(32_769));
  await session.check(null, read);
  expect(read).not.toHaveBeenCalled();
  await session.check(installed, read);
  await session.check(installed, read);
  expect(read).toHaveBeenCalledTimes(1);
  expect(session.candidate).toBeNull();

  const [home, login] = [{}, {}];
  session.candidate = { versionName: '1.2.0', versionCode: 8, url: '' };
  expect([session.claim(home), session.claim(login)]).toEqual([true, false]);
  session.release(home);
  expect(session.claim(login)).toBe(true);
  session.dismiss();
  expect([session.claim(home), session.isVisible(login, true)]).toEqual([false, false]);
});
