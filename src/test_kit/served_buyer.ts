import { beginSampleOrder } from '../../local_service/marketplace/order_life/sample_order';
import type { LocalService } from '../../local_service/server';
import { callService } from '../../local_service/test_client';
import { servedRuntime } from './served_runtime';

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

  return { ...servedRuntime(service, login.body.access_token, life.buyerId, 'BUYER'), life, operate };
}
