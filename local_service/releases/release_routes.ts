/*
 * Serves the newest Android release of an app and a guess at the caller's region, both read from
 * state that test operations change. Registration takes one `Web` from the world, and the routes
 * and the operations share it, so what `release` or `region` writes is what the next GET answers.
 * No release exists until the operation publishes one.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../refusal';
import { townIn } from '../town/countries';
import type { World } from '../world';

type Web = { releases: Record<string, object>; hintCountry: string };

const create = (): Web => ({ releases: {}, hintCountry: 'TJ' });

/** What the company's web site serves to the apps: release metadata and the region of the caller's address. */
export function registerReleases(app: FastifyInstance, world: World): void {
  const web = world.part(create);

  app.get<{ Params: { role: string } }>('/updates/android/:role/latest.json', async (request) => {
    const release = web.releases[request.params.role];
    if (!release) throw new Refusal(404, 'no_release');
    // The origin is built from the request itself, so it names the host by which the caller
    // reached the service; a `coreOrigin` among the release's fields would win, being spread
    // later.
    return { coreOrigin: `${request.protocol}://${request.host}/api`, ...release };
  });

  app.get('/api/context', async () => regionHint(web.hintCountry));

  world.operations.add(
    'release',
    'Publishes a newer release of an app; the fields given replace the usual ones',
    { app: 'passenger', packageId: 'app.vesk.passenger', versionCode: 2, versionName: '1.1.0' },
    (fields: { app?: string }) => {
      const role = fields.app ?? 'passenger';
      // Replaces the role's whole record: fields given to an earlier release don't carry over,
      // they fall back to the defaults.
      web.releases[role] = releaseRecord(world, { app: role, ...fields });
      return web.releases[role];
    },
  );
  world.operations.add(
    'region',
    'The country that the marketplace guesses from the network address',
    { country: 'RU' },
    ({ country }) => {
      web.hintCountry = country;
      return regionHint(country);
    },
  );
}

/**
 * `fields` is spread last, so publishing with `versionCode: 3` alone gives 3 beside `versionName`
 * 1.1.0.
 */
function releaseRecord(world: World, fields: object) {
  return {
    schemaVersion: 2,
    verificationStatus: 'PASS',
    versionCode: 2,
    versionName: '1.1.0',
    packageId: 'app.vesk.passenger',
    // What a build without a signer of its own expects.
    signerFingerprintSha256: '0'.repeat(64),
    artifactSha256: world.random.hex(64),
    sourceCommit: world.random.hex(40),
    artifactSizeBytes: 48_000_000,
    debuggable: false,
    embeddedProductionBundle: true,
    mergedManifestInspection: 'PASS',
    ...fields,
  };
}

/**
 * Any country but RU and TJ has a null area and so counts as unsupported, even when `townIn` knows
 * a city there.
 */
function regionHint(country: string) {
  const area = country === 'RU' ? 'moscow' : country === 'TJ' ? 'dushanbe' : null;
  return {
    version: 1,
    country,
    city: townIn(country)?.cityName ?? null,
    region: null,
    area,
    source: 'IP',
    supported: area !== null,
  };
}
