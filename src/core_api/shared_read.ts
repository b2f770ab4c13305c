import { createSharedFlights } from '../toolkit/shared_flights';
import { api, getAuthGeneration } from './core_client';

const share = createSharedFlights<unknown>();
/** Rises when a write has ended, well or badly: a read that left before it may not know of it. */
let writesEnded = 0;

function noteEnd(request?: { method?: string }): void {
  if (request?.method !== 'get') writesEnded += 1;
}

api.interceptors.response.use(
  (reply) => {
    noteEnd(reply.config);
    return reply;
  },
  (failure) => {
    noteEnd(failure?.config);
    throw failure;
  },
);

/** For what several owners ask at the same moment: reads of one path and one sign-in share the request under way. */
export const sharedRead = (path: string): Promise<unknown> =>
  share(`${getAuthGeneration()} ${writesEnded} ${path}`, async () => (await api.get(path)).data);
