import { isRequestFailure } from '../../../core_api/api_failure';
import { fieldsOf, listOf, textOf } from '../../../toolkit/lenient_values';

type Issue = { code: string; path: PropertyKey[]; expected?: string };
type Holder = Record<PropertyKey, unknown>;

const isDevelopment = typeof __DEV__ !== 'undefined' && __DEV__;
const KEPT_REPLIES = 20;
let replies: { endpoint: string; data: unknown }[] = [];
const told = new Set<string>();

const withoutIds = (path: string): string => path.replace(/[^/.?]*\d[^/.?]*/g, '*');

export function keepReply(method: string, path: string, data: unknown): void {
  if (isDevelopment) replies = [{ endpoint: `${method} ${withoutIds(path)}`, data }, ...replies].slice(0, KEPT_REPLIES);
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'array' : value === null ? 'null' : typeof value);
const KINDS: Record<string, string> = { int: 'number', record: 'object' };

function isWrongIn(data: unknown, { code, path, expected = '' }: Issue): boolean {
  const names = ['data', ...path];
  const last = names.pop() as PropertyKey;
  const holder = names.reduce<unknown>((value, name) => (value as Holder | null | undefined)?.[name], { data });
  if (typeof holder !== 'object' || holder === null) return false;
  const value = (holder as Holder)[last];
  return code === 'invalid_type' ? kindOf(value) !== (KINDS[expected] ?? expected) : value !== undefined;
}

/** A schema's error doesn't name the reply that it was about: that is the last one with the same faults. */
function describe(issues: Issue[]): string {
  const isMeant = (read: unknown) => issues.every((issue) => isWrongIn(read, issue));
  const reply = replies.find(({ data }) => isMeant(data) || isMeant(fieldsOf(data).items));
  const places = issues.map(
    ({ path, code, expected }) => `${withoutIds(path.map(String).join('.')) || 'all of it'} (${expected ?? code})`,
  );
  return `${reply?.endpoint ?? 'What was read'} has another shape: ${[...new Set(places)].join(', ')}`;
}

/**
 * To a person a failure without a code is a page that couldn't be updated. In development the console says once what it
 * was, with the names of fields and never with what they hold.
 */
export function tellUncoded(error: unknown): void {
  if (!isDevelopment || !(error instanceof Error) || isRequestFailure(error)) return;
  const issues = listOf((error as { issues?: unknown }).issues) as Issue[];
  const isFault = /^(Type|Reference|Range)Error$/.test(error.name);
  const own = isFault ? textOf(error.stack) : /^\w+$/.test(error.message) ? error.message : error.name;
  const text = issues.length > 0 ? describe(issues) : own;
  if (told.has(text)) return;
  told.add(text);
  console.warn('[ORVA_DEV_READ]', text);
}
