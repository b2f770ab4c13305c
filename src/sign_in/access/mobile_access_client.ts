import { z } from 'zod';
import { failureStatus } from '../../core_api/api_failure';
import { getApiBaseUrl, getAuthGeneration } from '../../core_api/core_client';
import { kelvoProductionProfile, PRODUCTION_PROFILE_RECORD } from '../../core_api/edition_profile';
import { plainCoreApi } from '../../core_api/plain_core_api';
import {
  getPassengerMobileDeviceBinding,
  type PassengerMobileDeviceBinding,
} from '../../core_api/session/device_binding';
import { completePasswordlessMobileAccess } from '../../core_api/session/mobile_session';
import type { IdentityRole } from './account_access';
import { makeIntent, type PendingAccessIntent, pendingAccess } from './pending_access_intent';

const accessReply = z.object({
  request_id: z.string(),
  /** What the person reads out to support. */
  support_code: z.string().regex(/^[A-Z2-7]{4}(-[A-Z2-7]{4}){2}$/),
  state: z.enum(['PENDING', 'APPROVED', 'CONSUMED', 'CANCELLED', 'REJECTED', 'EXPIRED']),
  revision: z.int().min(1),
});

type AccessReply = z.infer<typeof accessReply>;

/** "UNSENT" is the phone's own word for a stored request that the server doesn't know. */
export type AccessRequestStatus = Omit<AccessReply, 'state'> & { state: AccessReply['state'] | 'UNSENT' };

export const isTerminal = ({ state }: AccessRequestStatus): boolean =>
  state === 'CANCELLED' || state === 'REJECTED' || state === 'EXPIRED';

const { passenger, driver, business } = PRODUCTION_PROFILE_RECORD.roles;
/** The apps that may ask for access without a password. */
export const ACCESS_APP_PACKAGES: readonly string[] = [passenger, driver, business].map(
  ({ productionPackageId }) => productionPackageId,
);

type AccessProof = PassengerMobileDeviceBinding &
  Pick<PendingAccessIntent, 'request_id' | 'identity_role' | 'resume_token'>;

type Dependencies = {
  /** Without a "/" at its end. */
  baseURL: () => string;
  binding: () => Promise<PassengerMobileDeviceBinding>;
  generation: () => number;
  allowed: () => boolean;
  /** Signs the person in with an approved request. */
  finish: (binding: PassengerMobileDeviceBinding, proof: AccessProof) => Promise<void>;
};

export type MobileAccessClient = ReturnType<typeof createMobileAccessClient>;

const proofOf = (binding: PassengerMobileDeviceBinding, intent: PendingAccessIntent): AccessProof => ({
  installation_id: binding.installation_id,
  device_platform: binding.device_platform,
  app_package: binding.app_package,
  app_version: binding.app_version,
  request_id: intent.request_id,
  identity_role: intent.identity_role,
  resume_token: intent.resume_token,
});

/**
 * Asks support to admit this phone to an account without a usable password. The request is stored before it is first
 * sent, and forgotten only once the server has proved it settled: no restart loses it or sends a second one.
 */
export function createMobileAccessClient({ baseURL, binding: readBinding, generation, allowed, finish }: Dependencies) {
  let busy = false;
  let statusFlight: Promise<AccessRequestStatus | null> | null = null;

  /** Whose work this is; `assertCurrent` fails it once the session has changed. */
  async function owner() {
    if (!allowed()) throw new Error('ACCESS_PRODUCTION_REQUIRED');
    const started = generation();
    const binding = await readBinding();
    const isCurrent = () => started === generation() && allowed();
    const assertCurrent = () => {
      if (!isCurrent()) throw new Error('ACCESS_OWNER_CHANGED');
    };
    if (!ACCESS_APP_PACKAGES.includes(binding.app_package)) throw new Error('ACCESS_OWNER_CHANGED');
    assertCurrent();
    return { binding, isCurrent, assertCurrent };
  }

  async function send(
    call: 'request' | 'status' | 'cancel',
    binding: PassengerMobileDeviceBinding,
    intent: PendingAccessIntent,
  ): Promise<AccessRequestStatus> {
    const body = { ...proofOf(binding, intent), ...(call === 'request' ? { phone: intent.phone } : {}) };
    const { data } = await plainCoreApi.post(`${baseURL()}/auth/mobile/access/${call}`, body, { timeout: 15_000 });
    const reply = accessReply.safeParse(data).data;
    if (reply?.request_id !== intent.request_id) throw new Error('ACCESS_RESPONSE_INVALID');
    return reply;
  }

  /** Refuses a second action at once: what it was meant for has changed when the first one ends. */
  async function alone<T>(work: () => Promise<T>): Promise<T> {
    if (busy) throw new Error('ACCESS_REQUEST_BUSY');
    busy = true;
    try {
      return await work();
    } finally {
      busy = false;
    }
  }

  async function readStatus(): Promise<AccessRequestStatus | null> {
    const { binding, isCurrent, assertCurrent } = await owner();
    const intent = await pendingAccess.read(binding);
    if (!intent) return null;
    try {
      const status = await send('status', binding, intent);
      assertCurrent();
      return status;
    } catch (error) {
      if (failureStatus(error) !== 401 || !isCurrent()) throw error;
      return { request_id: intent.request_id, support_code: '', state: 'UNSENT', revision: 0 };
    }
  }

  return {
    currentGeneration: generation,

    async load(): Promise<{ phone: string; role: IdentityRole } | null> {
      const { binding, assertCurrent } = await owner();
      const intent = await pendingAccess.read(binding);
      assertCurrent();
      return intent && { phone: intent.phone, role: intent.identity_role };
    },

    /** Sends a new request, or the stored one again under the same id. */
    start: (phone: string, role: IdentityRole): Promise<AccessRequestStatus> =>
      alone(async () => {
        const { binding, isCurrent, assertCurrent } = await owner();
        let intent = await pendingAccess.read(binding);
        if (intent && (intent.phone !== phone || intent.identity_role !== role)) {
          throw new Error('ACCESS_ORIGINAL_INTENT_REQUIRED');
        }
        assertCurrent();
        if (!intent) {
          intent = makeIntent(binding, phone, role);
          await pendingAccess.write(binding, intent);
          assertCurrent();
        }
        try {
          const status = await send('request', binding, intent);
          assertCurrent();
          return status;
        } catch (error) {
          const refused = [400, 422].includes(failureStatus(error) ?? 0);
          if (refused && isCurrent()) await pendingAccess.remove(binding, intent);
          throw error;
        }
      }),

    /** Null without a stored request. Callers at once share one call. */
    status(): Promise<AccessRequestStatus | null> {
      statusFlight ??= readStatus().finally(() => {
        statusFlight = null;
      });
      return statusFlight;
    },

    finish: (): Promise<void> =>
      alone(async () => {
        const { binding, isCurrent } = await owner();
        const intent = await pendingAccess.read(binding);
        if (!intent || !isCurrent()) throw new Error('ACCESS_ORIGINAL_INTENT_REQUIRED');
        await finish(binding, proofOf(binding, intent));
        await pendingAccess.remove(binding, intent);
      }),

    cancel: (): Promise<void> =>
      alone(async () => {
        const { binding, isCurrent } = await owner();
        const intent = await pendingAccess.read(binding);
        if (!intent) return;
        const status = await send('cancel', binding, intent);
        if (!isCurrent() || !isTerminal(status)) throw new Error('ACCESS_CANCEL_UNCONFIRMED');
        await pendingAccess.remove(binding, intent);
      }),

    /** Leaves for the password; a request that still lives is cancelled first. */
    usePassword: (): Promise<void> =>
      alone(async () => {
        const { binding, isCurrent } = await owner();
        const intent = await pendingAccess.readOrDiscard(binding);
        if (!intent) return;
        const status = await send('status', binding, intent).catch((error: unknown) => {
          if (failureStatus(error) !== 401) throw error;
          // The server never had the request.
          return null;
        });
        const isLive = status !== null && status.state !== 'CONSUMED' && !isTerminal(status);
        const isSettled = !isLive || isTerminal(await send('cancel', binding, intent));
        if (!isSettled || !isCurrent()) throw new Error('ACCESS_CANCEL_UNCONFIRMED');
        await pendingAccess.remove(binding, intent);
      }),

    /** Forgets a request that the server reports as over. */
    async clearTerminal(): Promise<void> {
      const { binding, isCurrent } = await owner();
      const intent = await pendingAccess.read(binding);
      if (!intent) return;
      const status = await send('status', binding, intent);
      if (!isCurrent() || !isTerminal(status)) throw new Error('ACCESS_TERMINAL_PROOF_REQUIRED');
      await pendingAccess.remove(binding, intent);
    },
  };
}

export const passwordlessAccess = createMobileAccessClient({
  baseURL: getApiBaseUrl,
  binding: getPassengerMobileDeviceBinding,
  generation: getAuthGeneration,
  allowed: () => kelvoProductionProfile() !== null,
  finish: completePasswordlessMobileAccess,
});
