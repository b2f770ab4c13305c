import type { AxiosRequestConfig } from 'axios';
import type { LocalService } from '../../local_service/server';
import { type Call, callService } from '../../local_service/test_client';
import type { KelvoContext } from '../marketplace/runtime/core/scope';
import type { ProtocolWatch } from '../marketplace/runtime/wake/protocol_watch';
import { refusal, runtimeBench } from './marketplace';

type Receive = Parameters<ProtocolWatch>[0];

/** A runtime of one person's own over the local service. It hears of a change only when the test calls `wake`. */
export function servedRuntime(service: LocalService, token: string, actor: string, context: KelvoContext) {
  const bench = runtimeBench();
  const serve = async ({ method = 'GET', url, params = {}, data, headers }: AxiosRequestConfig) => {
    const query = new URLSearchParams(params).toString();
    const call: Call = {
      token: token,
      body: typeof data === 'string' ? JSON.parse(data) : data,
      headers: headers as Call['headers'],
    };
    const { status, body } = await callService(
      service.url,
      method.toUpperCase(),
      `/api${url}${query && `?${query}`}`,
      call,
    );
    if (status >= 300) throw refusal(status, body.detail);
    return body;
  };
  bench.answer.mockImplementation(serve);
  bench.runtime.enter({ actor, authGeneration: 1, context });

  const listeners = new Set<Receive>();
  const watchProtocol = (receive: Receive) => {
    listeners.add(receive);
    return () => void listeners.delete(receive);
  };
  const wake = () => {
    for (const receive of listeners) receive({ type: 'orva.protocol.ready', last_event_id: 0 });
  };
  const inputs = { api: bench.api, actor, generation: 1, enabled: true, disabled: false, watchProtocol };
  return { ...bench, serve, wake, inputs };
}
