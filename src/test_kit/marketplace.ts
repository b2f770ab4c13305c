import type { AxiosRequestConfig } from 'axios';
import { createKelvoAPI } from '../marketplace/runtime/api/kelvo_api';
import type { KelvoContext } from '../marketplace/runtime/core/scope';
import { KelvoRuntime } from '../marketplace/runtime/kelvo_runtime';
import { androidSecrets } from './android/secrets';

/** A UUID that is told from others by one digit. */
export const idOf = (digit: number | string): string =>
  'xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx'.replaceAll('x', String(digit));

export const ACTOR = idOf('a');

export const refusal = (status: number, detail?: unknown, headers = {}) =>
  Object.assign(new Error(`Status ${status}`), { isAxiosError: true, response: { status, headers, data: { detail } } });

export const noConnection = () =>
  Object.assign(new Error('Network Error'), { isAxiosError: true, code: 'ERR_NETWORK' });

/** A bound runtime whose server is `answer`. Another bench over the same `records` is the app after a restart. */
export function runtimeBench(context: KelvoContext = 'BUYER', records = new Map<string, string>()) {
  let keys = 0;
  const signIns = { count: 1 };
  const answer = jest.fn<Promise<unknown>, [AxiosRequestConfig]>(async () => ({}));
  const storage = androidSecrets(records);
  const core = {
    request: async (config: AxiosRequestConfig) => ({ status: 200, headers: {}, data: await answer(config) }),
  };
  const runtime = new KelvoRuntime(
    core as never,
    storage,
    'test',
    () => signIns.count,
    () => `key-${++keys}`,
  );
  const enter = (entered = context) => runtime.enter({ actor: ACTOR, authGeneration: signIns.count, context: entered });
  enter();
  return {
    runtime,
    api: createKelvoAPI(runtime),
    answer,
    storage,
    records,
    signIns,
    enter,
    sent: () => answer.mock.calls.map(([{ method, url }]) => `${method} ${url}`),
    record: (name: string) => JSON.parse(records.get(`test_${ACTOR}_${name}`) ?? 'null'),
    /** Leaves a write in the journal whose reply never came; its key is "key-1". */
    async loseReply(path: string, body: object = {}, method: 'POST' | 'PUT' = 'POST'): Promise<void> {
      answer.mockRejectedValueOnce(noConnection());
      await runtime.mutate(path, body, method).catch(() => undefined);
      answer.mockClear();
    },
  };
}
