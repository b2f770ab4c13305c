import type { QueryRecord } from '../core/scope';
import type { KelvoRuntime } from '../kelvo_runtime';

/** One argument for each word in braces. */
type Segments<Path extends string> = Path extends `${string}{${string}}${infer Rest}`
  ? [string, ...Segments<Rest>]
  : [];

/** Answers are unknown here: the page that asks reads them with its schema. */
export type Operation<Given extends unknown[], Result = Promise<unknown>> = (
  runtime: KelvoRuntime,
  ...given: Given
) => Result;

/** Whatever an identifier holds, it stays one segment. Only an action word may fill two. */
export function fill(form: string, segments: readonly unknown[]): string {
  let next = 0;
  return form.replace(/\{(\w+)\}/g, (_, name) => {
    const value = String(segments[next++]);
    const parts = name === 'action' ? value.split('/') : [value];
    if (parts.some((part) => /^\.*$/.test(part))) throw new Error('KELVO_PATH_SEGMENT_REQUIRED');
    return parts.map(encodeURIComponent).join('/');
  });
}

/** An operation whose first arguments fill the path; `run` gets the path and the others. */
export function operation<Path extends string, Rest extends unknown[], Result>(
  form: Path,
  run: (runtime: KelvoRuntime, path: string, ...rest: Rest) => Promise<Result>,
): Operation<[...Segments<Path>, ...Rest], Promise<Result>> {
  const count = form.split('{').length - 1;
  return async (runtime, ...given) => run(runtime, fill(form, given), ...(given.slice(count) as Rest));
}

/** `queryOf` makes the query of the arguments that follow the path's. */
export const read = <Path extends string, Rest extends unknown[] = []>(
  form: Path,
  queryOf?: (...rest: Rest) => QueryRecord | undefined,
) => operation(form, (runtime, path, ...rest: Rest) => runtime.read(path, queryOf?.(...rest)));

/** The caller's query record replaces the default one whole. */
export const list = <Path extends string>(form: Path, defaults?: QueryRecord) =>
  read(form, (params?: QueryRecord) => params ?? defaults);

export const write = <Path extends string>(form: Path) =>
  operation(form, (runtime, path, body: object) => runtime.mutate(path, body));

export const put = <Path extends string>(form: Path) =>
  operation(form, (runtime, path, body: object) => runtime.mutate(path, body, 'PUT'));

export const query = <Path extends string>(form: Path) =>
  operation(form, (runtime, path, body: object) => runtime.query(path, body));

/** A last segment that is there only when the caller names one. */
export const andMaybe = (path: string, form: string, segment?: string | null): string =>
  segment ? path + fill(form, [segment]) : path;
