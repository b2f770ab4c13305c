import { z } from 'zod';
import type { PassengerMobileDeviceBinding } from '../../core_api/session/device_binding';
import { phoneCrypto } from '../../platform/crypto';
import { secureStore } from '../../platform/secure_store';
import type { IdentityRole } from './account_access';

const uuid = z.string().regex(/^[0-9a-f-]{36}$/);

const pendingAccessIntent = z.object({
  installation_id: uuid,
  device_platform: z.string(),
  app_package: z.string(),
  app_version: z.string(),
  phone: z.string().regex(/^\+[1-9][0-9]{6,14}$/),
  identity_role: z.enum(['passenger', 'driver']),
  request_id: uuid,
  /** Proves later calls to come from the phone that made the request: never shown, never logged. */
  resume_token: z.string().regex(/^[0-9a-f]{64}$/),
});

/** A request for access without a password, kept from before it is first sent until it is settled. */
export type PendingAccessIntent = z.infer<typeof pendingAccessIntent>;

const keyOf = ({ app_package }: PassengerMobileDeviceBinding): string =>
  `orva_pending_access_v1_${app_package.replaceAll('.', '_')}`;

function parseIntent(text: string, binding: PassengerMobileDeviceBinding): PendingAccessIntent {
  const intent = pendingAccessIntent.safeParse(JSON.parse(text)).data;
  if (intent?.installation_id !== binding.installation_id || intent.app_package !== binding.app_package) {
    throw new Error('ACCESS_PENDING_INVALID');
  }
  return intent;
}

export function makeIntent(
  binding: PassengerMobileDeviceBinding,
  phone: string,
  role: IdentityRole,
): PendingAccessIntent {
  const { installation_id, device_platform, app_package, app_version } = binding;
  const resumeToken = Array.from(phoneCrypto.randomBytes(32), (byte) => byte.toString(16).padStart(2, '0')).join('');
  return {
    installation_id,
    device_platform,
    app_package,
    app_version,
    phone,
    identity_role: role,
    request_id: phoneCrypto.uuidv4(),
    resume_token: resumeToken,
  };
}

/** What the server or the form of a record has said counts: one that can't be deleted is met again by the next look. */
const discard = (binding: PassengerMobileDeviceBinding): Promise<void> =>
  secureStore.deleteItem(keyOf(binding)).catch(() => undefined);

export const pendingAccess = {
  /** Fails when the record is damaged or belongs to another installation. */
  async read(binding: PassengerMobileDeviceBinding): Promise<PendingAccessIntent | null> {
    const text = await secureStore.getItem(keyOf(binding));
    return text === null ? null : parseIntent(text, binding);
  },

  write: (binding: PassengerMobileDeviceBinding, intent: PendingAccessIntent): Promise<void> =>
    secureStore.setItem(keyOf(binding), JSON.stringify(intent)),

  /** Leaves a newer intent alone. Never fails. */
  async remove(binding: PassengerMobileDeviceBinding, { request_id }: PendingAccessIntent): Promise<void> {
    const stored = await pendingAccess.read(binding).catch(() => null);
    if (stored?.request_id === request_id) await discard(binding);
  },

  /** Like `read`, but a record that can't be used is deleted: it would bar this phone from every sign-in. */
  async readOrDiscard(binding: PassengerMobileDeviceBinding): Promise<PendingAccessIntent | null> {
    const text = await secureStore.getItem(keyOf(binding));
    if (text === null) return null;
    try {
      return parseIntent(text, binding);
    } catch {
      await discard(binding);
      return null;
    }
  },
};
