/*
 * Serves the map catalogues and the files they point to, and lets an operator spoil downloads or
 * renew the maps. Release, change and the pending fault belong to one registered world, while the
 * editions made from them are shared by the whole process. A catalogue and its files go through
 * the same edition lookup, so digests in the one fit the bytes of the other until the maps are
 * renewed.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { Refusal } from '../refusal';
import { TOWN_COUNTRIES, type TownCountry, townIn } from '../town/countries';
import type { World } from '../world';
import { type MapEdition, makeMapEdition } from './archives';
import { catalogueOf } from './catalogue';
import { DOWNLOAD_FAULTS, type DownloadFault, sendRange } from './ranges';

const PILOT_VERSION = 'tj_tondari_v1';

/** Maps are made when first asked for; they are the same in every process, so all worlds share them. */
const editions = new Map<string, MapEdition>();

/**
 * The key holds all that varies between editions, so worlds at different releases or changes don't
 * get each other's maps. Release 1 with change 0 has the stamp "2026.1.0".
 */
function editionOf(town: TownCountry, version: string, change: number): MapEdition {
  const stamp = `${version}.${change}`;
  const key = `${town.countryCode} ${stamp}`;
  const held = editions.get(key) ?? makeMapEdition(town, version, stamp);
  editions.set(key, held);
  return held;
}

export function registerMapArtifacts(app: FastifyInstance, world: World): void {
  let release = 1;
  let change = 0;
  let fault: { kind: DownloadFault; left: number } | null = null;
  const currentVersion = () => `2026.${release}`;

  const answerCatalogue = (request: FastifyRequest, town: TownCountry, version: string) => {
    // Addresses repeat the host by which the client came, so they can be reached from where it is.
    const files = `${request.protocol}://${request.host}/api/map-pack/files/${town.countryCode}/${version}/`;
    return catalogueOf(town, version, editionOf(town, version, change), (name) => files + name);
  };

  app.get('/api/map-pack/versions', async () => ({
    available: true,
    default_version: currentVersion(),
    packs: TOWN_COUNTRIES.map(({ countryCode }) => ({ country_code: countryCode, version: currentVersion() })),
  }));
  app.get<{ Params: { country: string } }>('/api/map-pack/countries/:country/catalog', async (request) =>
    answerCatalogue(request, townOf(request.params.country), currentVersion()),
  );
  app.get('/api/map-pack/pilots/TJ/tondari/catalog', async (request) =>
    answerCatalogue(request, townOf('TJ'), PILOT_VERSION),
  );
  app.get<{ Params: { country: string; version: string; name: string } }>(
    '/api/map-pack/files/:country/:version/:name',
    async (request, reply) => {
      const { country, version, name } = request.params;
      // Files of an earlier release stop being offered once the release rises; the pilot's version
      // doesn't depend on it.
      const isOffered = version === currentVersion() || (country === 'TJ' && version === PILOT_VERSION);
      const edition = isOffered ? editionOf(townOf(country), version, change) : null;
      const file =
        edition && [edition.whole, edition.graph, ...edition.chunks].find((archive) => archive.name === name);
      if (!file) throw new Refusal(404, 'map_file_not_found');
      // The kind is read before the count goes down, so the request that uses up the last fault
      // still suffers it. With times 2, left goes from 2 to 1 to 0 and two requests fail. A file
      // that isn't found uses up nothing.
      const kind = fault?.kind ?? null;
      if (fault && --fault.left <= 0) fault = null;
      return sendRange(request, reply, file.bytes, kind);
    },
  );

  const faults = Object.entries(DOWNLOAD_FAULTS).map(([kind, meaning]) => `"${kind}" ${meaning}`);
  world.operations.add(
    'map_download_fault',
    `What happens to the next blocks of map files: ${faults.join('; ')}`,
    { kind: 'break_off', times: 1 },
    ({ kind, times }: { kind: DownloadFault; times: number }) => {
      if (!(kind in DOWNLOAD_FAULTS)) throw new Refusal(400, 'unknown_fault');
      fault = { kind, left: times };
    },
  );
  world.operations.add(
    'renew_maps',
    'Offers new maps and graphs, under the next version or under the same addresses',
    { keepVersion: false },
    ({ keepVersion }: { keepVersion: boolean }) => {
      // A change keeps the addresses and alters the stamp, a release alters both.
      if (keepVersion) change++;
      else release++;
      return currentVersion();
    },
  );
}

function townOf(countryCode: string): TownCountry {
  const town = townIn(countryCode);
  if (!town) throw new Refusal(404, 'map_country_not_found');
  return town;
}
