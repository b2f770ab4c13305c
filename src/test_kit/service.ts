import { type LocalService, startLocalService } from '../../local_service/server';
import { answerAsBackEnd } from './back_end';

/** Starts the local service where this test file expects its back end. Close it in `afterAll`. */
export async function startTestService(): Promise<LocalService> {
  const service = await startLocalService({ port: 0 });
  const url = answerAsBackEnd(service.server);
  return { ...service, url, port: Number(new URL(url).port) };
}

/** The service and its socket answer when they like, also between two steps of a test: React is not to report that. */
export function allowDrawingOutsideAct(): void {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });
}
