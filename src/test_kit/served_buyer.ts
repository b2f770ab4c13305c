import type { AxiosRequestConfig } from 'axios';
import { beginSampleOrder } from '../../local_service/marketplace/order_life/sample_order';
import type { LocalService } from '../../local_service/server';
import { type Call, callService } from '../../local_service/test_client';
import type { ProtocolWatch } from '../marketplace/runtime/wake/protocol_watch';
import { refusal, runtimeBench } from './marketplace';

type Receive = Parameters<ProtocolWatch>[0];

const phone = '+12695550100';

/** A runtime bound to a buyer of the local service, with an order whose other side moves only when a test steps it. */
export async function servedBuyer(service: LocalService, order: Parameters<typeof beginSampleOrder>[2] = {}) {
  const installation = { installation_id: '00000000-0000-4000-8000-000000000001', app_package: 'app.vesk.passenger' };
  const login = await callService(service.url, 'POST', '/api/auth/mobile/login', {
    body: { ...installation, phone, password: 'rivers' },
  });
  const life = beginSampleOrder(service.world, phone, order);
  const operate = (name: string, input = {}) => service.world.operations.run(name, { phone, ...input });
  operate('order_pause');

  const bench = runtimeBench();
  const serve = async ({ method = 'GET', url, params = {}, data, headers }: AxiosRequestConfig) => {
    const query = new URLSearchParams(params).toString();
    const call: Call = {
      token: login.body.access_token,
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
  bench.runtime.enter({ actor: life.buyerId, authGeneration: 1, context: 'BUYER' });

  const listeners = new Set<Receive>();
  const watchProtocol = (receive: Receive) => {
    listeners.add(receive);
    return () => void listeners.delete(receive);
  };
  const wake = () => {
    for (const receive of listeners) receive({ type: 'orva.protocol.ready', last_event_id: 0 });
  };
  const inputs = { api: bench.api, actor: life.buyerId, generation: 1, enabled: true, disabled: false, watchProtocol };
  return { ...bench, life, operate, serve, wake, inputs };
}
