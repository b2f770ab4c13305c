export type ArtifactOrigins = {
  coreApiBaseUrl: string;
  /** A second name of the same service; catalogues made there still hold it. */
  secondCoreOrigin?: string;
  /** False only for the service on the developer's own machine. */
  requiresHttps: boolean;
};

/** The address to fetch a map file from; throws for one that the company's own map service doesn't answer. */
export function productionMapArtifactUrl(
  address: string,
  { coreApiBaseUrl, secondCoreOrigin, requiresHttps }: ArtifactOrigins,
): string {
  if (requiresHttps && !/^https:\/\//i.test(address)) throw new Error('map_artifact_https_required');
  const [url, core] = [parse(address), parse(coreApiBaseUrl)];
  if (!url || !core) throw new Error('map_artifact_url_invalid');
  const isOwnFile = /^https?:$/.test(url.protocol) && !url.username && !url.password;
  if (isOwnFile && url.pathname.startsWith('/api/map-pack/')) {
    if (url.origin === core.origin) return address;
    if (secondCoreOrigin && url.origin === parse(secondCoreOrigin)?.origin) {
      return core.origin + url.pathname + url.search;
    }
  }
  throw new Error('map_artifact_core_origin_required');
}

function parse(address: string): URL | null {
  try {
    return new URL(address);
  } catch {
    return null;
  }
}
