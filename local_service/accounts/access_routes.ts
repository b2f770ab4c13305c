import type { FastifyInstance } from 'fastify';
import { Refusal } from '../refusal';
import type { World } from '../world';
import { people, requiredPhone } from './people';
import { type Installation, sessions } from './sessions';
import { readableCode } from './sign_in_routes';

type State = 'PENDING' | 'APPROVED' | 'CONSUMED' | 'CANCELLED' | 'REJECTED' | 'EXPIRED';

type AccessRequest = {
  id: string;
  phone: string;
  installationId: string;
  resumeToken: string;
  supportCode: string;
  state: State;
  revision: number;
  expiresAt: number;
};

type Proof = Installation & { request_id?: string; resume_token?: string; phone?: string; identity_role?: string };

const OPEN_MS = 24 * 60 * 60_000;
const create = () => new Map<string, AccessRequest>();

/** People without a password ask support to admit their phone. */
export function registerAccess(app: FastifyInstance, world: World): void {
  const requests = world.part(create);
  const path = '/api/auth/mobile/access';

  const proved = (proof: Proof): AccessRequest => {
    const found = requests.get(String(proof.request_id));
    if (!found || found.resumeToken !== proof.resume_token || found.installationId !== proof.installation_id) {
      throw new Refusal(401, 'mobile_access_unknown');
    }
    const open = found.state === 'PENDING' || found.state === 'APPROVED';
    if (open && world.clock.now() >= found.expiresAt) move(found, 'EXPIRED');
    return found;
  };

  app.post<{ Body: Proof }>(`${path}/request`, async ({ body }) => {
    const phone = requiredPhone(body.phone);
    const id = String(body.request_id ?? '');
    const resumeToken = String(body.resume_token ?? '');
    if (!/^[0-9a-f-]{36}$/.test(id) || !/^[0-9a-f]{64}$/.test(resumeToken)) {
      throw new Refusal(422, 'mobile_access_request_invalid');
    }
    if (requests.has(id)) return statusOf(proved(body));
    const request: AccessRequest = {
      id,
      phone,
      installationId: String(body.installation_id),
      resumeToken,
      supportCode: readableCode(world, 3),
      state: 'PENDING',
      revision: 1,
      expiresAt: world.clock.now() + OPEN_MS,
    };
    requests.set(id, request);
    return statusOf(request);
  });

  app.post<{ Body: Proof }>(`${path}/status`, async ({ body }) => statusOf(proved(body)));

  app.post<{ Body: Proof }>(`${path}/cancel`, async ({ body }) => {
    const request = proved(body);
    if (request.state === 'PENDING' || request.state === 'APPROVED') move(request, 'CANCELLED');
    return statusOf(request);
  });

  app.post<{ Body: Proof }>(`${path}/finish`, async ({ body }) => {
    const request = proved(body);
    const person = people(world).withPhone(request.phone);
    // A consumed request signs in again: the reply of the first time may have been lost.
    if (!person || (request.state !== 'APPROVED' && request.state !== 'CONSUMED')) {
      throw new Refusal(409, 'mobile_access_not_approved');
    }
    if (request.state === 'APPROVED') move(request, 'CONSUMED');
    return sessions(world).credentials(sessions(world).start(person, body));
  });

  world.operations.add(
    'answer_access',
    "Support's answer to the latest request of a phone number for access without a password",
    { phone: '+12695550101', approve: true },
    ({ phone, approve }: { phone: string; approve: boolean }) => {
      const request = [...requests.values()].filter((held) => held.phone === phone).at(-1);
      if (request?.state !== 'PENDING') throw new Refusal(404, 'No request of this phone number waits.');
      move(request, approve ? 'APPROVED' : 'REJECTED');
      return statusOf(request);
    },
  );
}

function move(request: AccessRequest, state: State): void {
  request.state = state;
  request.revision += 1;
}

const statusOf = ({ id, supportCode, state, revision }: AccessRequest) => ({
  request_id: id,
  support_code: supportCode,
  state,
  revision,
});
