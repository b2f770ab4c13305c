/*
 * Describes a finished map edition to a client that is about to download it: where each archive
 * lies, its size and digest, and which parts belong together. The edition is only read here, and
 * the caller supplies the function that turns an archive name into an address. A country with its
 * map in one piece carries the download fields at the top of the answer, while the others carry
 * them on each chunk.
 */
import type { CountryCode, TownCountry } from '../town/countries';
import type { Archive, ChunkId, MapEdition } from './archives';

type Region = { title: string; description: string };

const REGIONS: Record<CountryCode, Record<'west' | 'east', Region>> = {
  US: {
    west: { title: 'West side', description: 'Streets and houses west of the center' },
    east: { title: 'East side', description: 'Streets and houses east of the center' },
  },
  TJ: {
    west: { title: 'Канори ғарбӣ', description: 'Кӯчаҳо ва хонаҳои ғарби марказ' },
    east: { title: 'Канори шарқӣ', description: 'Кӯчаҳо ва хонаҳои шарқи марказ' },
  },
  UZ: {
    west: { title: 'Gʻarbiy tomon', description: 'Markazdan gʻarbdagi koʻchalar va uylar' },
    east: { title: 'Sharqiy tomon', description: 'Markazdan sharqdagi koʻchalar va uylar' },
  },
  RU: {
    west: { title: 'Западная сторона', description: 'Улицы и дома к западу от центра' },
    east: { title: 'Восточная сторона', description: 'Улицы и дома к востоку от центра' },
  },
};

/** What a country offers for download. Uzbekistan has its map in one piece, the others in parts. */
export function catalogueOf(
  town: TownCountry,
  version: string,
  edition: MapEdition,
  addressOf: (name: string) => string,
) {
  const { countryCode } = town;
  // Size and digest come from the very archive that is served, so a client can check its download
  // against them.
  const artifact = ({ name, bytes, sha256 }: Archive) => ({
    available: true,
    download_url: addressOf(name),
    size_bytes: bytes.length,
    sha256,
  });
  const common = {
    available: true,
    country_code: countryCode,
    version,
    source_status: 'production_trusted',
    source_provenance: { source: 'OpenStreetMap', license: 'ODbL-1.0' },
    routing_graph: {
      ...artifact(edition.graph),
      id: `${countryCode.toLowerCase()}_streets`,
      version,
      required_for_bootstrap: true,
      chunk_ids: edition.chunks.map(({ id }) => id),
    },
  };
  // The artifact fields are spread into the top level here, and both lists stay empty. A reader
  // can therefore tell the two shapes apart by whether chunks has entries.
  if (countryCode === 'UZ') return { ...common, ...artifact(edition.whole), chunks: [], regional_packs: [] };
  // Gives undefined if the edition has no chunk of that id, and JSON then leaves coverage_bbox
  // out.
  const boxOf = (id: ChunkId) => edition.chunks.find((chunk) => chunk.id === id)?.box;
  return {
    ...common,
    bootstrap_chunk_ids: ['town'],
    chunks: edition.chunks.map((chunk, order) => ({
      ...artifact(chunk),
      id: chunk.id,
      order,
      version,
      required: chunk.id === 'town',
      included_in_bootstrap: chunk.id === 'town',
      pack_type: chunk.id === 'town' ? 'bootstrap' : 'region',
      coverage_bbox: chunk.box,
    })),
    regional_packs: (['west', 'east'] as const).map((id, order) => ({
      id,
      ...REGIONS[countryCode][id],
      chunk_ids: [id],
      order,
      available: true,
      included_in_bootstrap: false,
      coverage_bbox: boxOf(id),
    })),
    whole_country_pack: { id: `${countryCode.toLowerCase()}_whole`, chunk_ids: edition.chunks.map(({ id }) => id) },
  };
}
