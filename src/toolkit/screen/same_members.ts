type Members = Readonly<Record<string, unknown>>;

/**
 * Whether two lists, or two plain records, hold the very same members. A long screen asks this some hundred times for
 * each change, so nothing is built for the answer.
 */
export function hasSameMembers(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (Array.isArray(a)) return Array.isArray(b) && a.length === b.length && a.every((one, at) => Object.is(one, b[at]));
  if (!isPlainRecord(a) || !isPlainRecord(b)) return false;
  const names = Object.keys(a);
  return names.length === Object.keys(b).length && names.every((name) => name in b && Object.is(a[name], b[name]));
}

const isPlainRecord = (value: unknown): value is Members =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;
