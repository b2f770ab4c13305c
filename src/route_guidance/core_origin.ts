/** Scheme, host and port of the core API. Routing and health live there, whatever path the API's base URL has. */
export function deriveCoreOriginFromCoreApiBaseUrl(coreApiBaseUrl: string): string {
  const address = coreApiBaseUrl
    .trim()
    .replace(/\/+$/, '')
    .replace(/\/api$/, '');
  try {
    return new URL(address).origin;
  } catch {
    return address;
  }
}
