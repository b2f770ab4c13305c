import { type LocalService, startLocalService } from '../../local_service/server';

/** Starts the local service where this test process expects its back end. Close it in `afterAll`. */
export function startTestService(): Promise<LocalService> {
  const { pageOrigin } = (globalThis as unknown as { phoneConfiguration: { pageOrigin: string } }).phoneConfiguration;
  const { hostname, port } = new URL(pageOrigin);
  return startLocalService({ host: hostname, port: Number(port) });
}
