import { disposableMapReadHeaders, mapArtifactsRequireProductionTrust } from '../../core_api/build_guards';
import { secondCoreOrigin } from '../../core_api/build_settings';
import { coreApiUrl } from '../../core_api/plain_core_api';
import { clock } from '../../platform/clock';
import { files } from '../../platform/files';
import { offlineMaps } from '../../platform/offline_maps';
import type { MapArtifact, MapPackManifest } from '../map_pack_manifest';
import { productionMapArtifactUrl } from './artifact_url';
import type { MapDownloadProgress } from './download_progress';
import { downloadMapArtifactDurably } from './durable_download';

/** A file of a catalogue that may be fetched, with the address to fetch it from. */
type TrustedArtifact = { url: string; size: number; sha256: string };

/** Throws unless the catalogue's source is trusted and the file is named, measured and digested by it. */
export function validateProductionMapPackArtifactContract(
  manifest: MapPackManifest,
  artifact: MapArtifact,
): TrustedArtifact {
  if (manifest.source_status?.toLowerCase() !== 'production_trusted') {
    throw new Error('map_artifact_source_not_production_trusted');
  }
  if (!hasContent(manifest.source_provenance)) throw new Error('map_artifact_provenance_missing');
  const url = productionMapArtifactUrl(artifact.download_url ?? '', {
    coreApiBaseUrl: coreApiUrl,
    secondCoreOrigin: secondCoreOrigin(),
    requiresHttps: mapArtifactsRequireProductionTrust(),
  });
  const { size_bytes: size = 0, sha256 = '' } = artifact;
  if (!Number.isSafeInteger(size) || size <= 0) throw new Error('map_artifact_size_invalid');
  if (!/^[0-9a-f]{64}$/i.test(sha256)) throw new Error('map_artifact_sha256_invalid');
  return { url, size, sha256: sha256.toLowerCase() };
}

function hasContent(provenance: unknown): boolean {
  if (typeof provenance === 'string') return provenance.trim() !== '';
  const isRecord = typeof provenance === 'object' && provenance !== null && !Array.isArray(provenance);
  return isRecord && Object.keys(provenance).length > 0;
}

/** Asks for the file's digest each time: nothing on the phone is trusted for having been trusted before. */
export async function verifyDownloadedArtifact(
  path: string,
  manifest: MapPackManifest,
  artifact: MapArtifact,
): Promise<void> {
  const { size, sha256 } = validateProductionMapPackArtifactContract(manifest, artifact);
  if ((await files.info(path)).size !== size) throw new Error('map_artifact_size_mismatch');
  const digest = await offlineMaps.sha256File(path);
  if (digest.trim().toLowerCase() !== sha256) throw new Error('map_artifact_sha256_mismatch');
}

export async function isArtifactOnPhone(path: string, manifest: MapPackManifest, artifact: MapArtifact) {
  const { exists } = await files.info(path);
  if (!exists) return false;
  return verifyDownloadedArtifact(path, manifest, artifact).then(
    () => true,
    () => false,
  );
}

type Download = { target: string; partial: string; manifest: MapPackManifest; artifact: MapArtifact };

/** Less once a part of it, or all, has come. */
export async function bytesToFetch({ target, partial, manifest, artifact }: Download): Promise<number> {
  if (await isArtifactOnPhone(target, manifest, artifact)) return 0;
  return Math.max(0, (artifact.size_bytes ?? 0) - (await files.info(partial)).size);
}

const FAULT_REST_MS = 24 * 60 * 60_000;
/** Names the file that wasn't what the catalogue says. Each return to the app would else pay for it again. */
const faultMark = (partial: string) => `${partial}.faulty`;

async function isResting(partial: string, sha256: string): Promise<boolean> {
  if ((await files.readText(faultMark(partial)).catch(() => null)) !== sha256) return false;
  const { modifiedAtMs } = await files.info(faultMark(partial));
  return Math.abs(clock.now() - modifiedAtMs) < FAULT_REST_MS;
}

/**
 * Fetches a file to `partial` and gives it its name only once it is proved. One that lies there already, because an
 * install was cut short, is taken as it is. `isUnasked`: no person waits for it.
 */
export async function downloadVerifiedMapArtifact({
  target,
  partial,
  manifest,
  artifact,
  isUnasked = false,
  onProgress,
}: Download & {
  isUnasked?: boolean;
  onProgress?: (progress: MapDownloadProgress) => void;
}): Promise<{ localPath: string; bytes: number }> {
  const { url, size, sha256 } = validateProductionMapPackArtifactContract(manifest, artifact);
  if (await isArtifactOnPhone(target, manifest, artifact)) return { localPath: target, bytes: 0 };
  if (isUnasked && (await isResting(partial, sha256))) throw new Error('map_unasked_known_faulty');
  await downloadMapArtifactDurably({
    url,
    path: partial,
    size,
    sha256,
    headers: () => disposableMapReadHeaders(url, 'GET'),
    onProgress,
    verify: () => verifyDownloadedArtifact(partial, manifest, artifact),
  }).catch(async (failure) => {
    const isFaulty = /map_artifact_(size|sha256)_mismatch/.test(String(failure));
    if (isFaulty) await files.writeText(faultMark(partial), sha256).catch(() => undefined);
    throw failure;
  });
  await files.move(partial, target);
  return { localPath: target, bytes: size };
}
