import { AxiosError, AxiosHeaders, type AxiosInstance, type AxiosResponse } from 'axios';
import { readJson } from '../toolkit/lenient_values';

/** Too large, too many or not now: this holds whoever says it. */
const isTrueOfAnyone = (status: number): boolean => status >= 500 || [408, 413, 425, 429].includes(status);

/**
 * The server speaks JSON, also when it refuses. A refusal without words, or another text, comes from what stands before
 * it, such as a firewall or a balancer during a release.
 */
function isForeign(reply: AxiosResponse | undefined): reply is AxiosResponse {
  // The client has parsed any JSON already, whatever its type, except for who wants the text.
  if (typeof reply?.data !== 'string' || isTrueOfAnyone(reply.status)) return false;
  if (reply.data === '') return reply.status >= 400;
  const type = AxiosHeaders.from(reply.headers as AxiosHeaders).get('content-type');
  return !/json/i.test(String(type)) && readJson(reply.data) === undefined;
}

/** Such a reply says nothing of the request: the server hasn't answered. */
export function dropForeignReplies(client: AxiosInstance): AxiosInstance {
  const unanswered = ({ config, request }: AxiosResponse) =>
    new AxiosError('foreign_reply', AxiosError.ERR_NETWORK, config, request);
  client.interceptors.response.use(
    (reply) => {
      if (isForeign(reply)) throw unanswered(reply);
      return reply;
    },
    (failure) => {
      throw isForeign(failure?.response) ? unanswered(failure.response) : failure;
    },
  );
  return client;
}
