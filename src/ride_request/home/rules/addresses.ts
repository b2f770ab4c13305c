/** A server on the phone's own network can be reached without the internet. */
export function isLocalOrPrivateHost(url: string): boolean {
  let host: string;
  try {
    host = new URL(url.trim()).hostname.toLowerCase();
  } catch {
    return false;
  }
  if (['localhost', '::1', '[::1]'].includes(host)) return true;
  if (!/^\d{1,3}(\.\d{1,3}){3}$/.test(host)) return false;
  const groups = host.split('.').map(Number);
  const [first, second = 0] = groups;
  if (groups.some((group) => group > 255)) return false;
  return (
    first === 10 ||
    first === 127 ||
    (first === 192 && second === 168) ||
    (first === 172 && second >= 16 && second <= 31)
  );
}

/** The server names a photo by its whole address or by its path beside the API. */
export function profilePhotoAddress(photo: string | null | undefined, apiBaseUrl: string): string | null {
  const path = photo?.trim();
  if (!path) return null;
  const origin = apiBaseUrl.replace(/\/$/, '').replace(/\/api$/, '');
  return /^https?:\/\//i.test(path) || !origin ? path : `${origin}/${path.replace(/^\//, '')}`;
}
