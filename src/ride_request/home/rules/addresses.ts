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
