import { z } from 'zod';
import { api, getAccessToken, whileSamePerson } from '../../core_api/core_client';
import { plainCoreApi } from '../../core_api/plain_core_api';
import { getPassengerMobileDeviceBinding } from '../../core_api/session/device_binding';
import { loginExistingMobileAccount } from '../../core_api/session/mobile_session';
import { bareNumber } from '../../toolkit/copied_number';

/** Which of a person's identities signs in. */
export type IdentityRole = 'passenger' | 'driver';

const credentialsStatus = z.object({ configured: z.boolean(), phone: z.string().startsWith('+') });
export type MobileCredentialsStatus = z.infer<typeof credentialsStatus>;

const RECOVERY_CODE = /^[A-Z2-7]{4}(-[A-Z2-7]{4}){7}$/;
const credentialsReceipt = z.object({ recovery_code: z.string().regex(RECOVERY_CODE) });
export type MobileCredentialsReceipt = z.infer<typeof credentialsReceipt>;

/** A recovery code copied from paper, with or without its hyphens and capitals. */
export function asIssued(code: string): string {
  const characters = bareNumber(code).toUpperCase();
  return characters.length === 32 ? (characters.match(/.{4}/g) ?? []).join('-') : code.trim();
}

const SAVE_TIMEOUT_MS = 15_000;

/** Belongs to one call, and fails it once another person may have signed in. */
function ownerCheck(): () => void {
  const isSamePerson = whileSamePerson();
  return () => {
    if (!isSamePerson()) throw new Error('mobile_access_owner_changed');
  };
}

/** A reply without a proper code leaves open what the server has kept. */
function readReceipt(reply: unknown): MobileCredentialsReceipt {
  const receipt = credentialsReceipt.safeParse(reply);
  if (!receipt.success) throw new Error('mobile_access_receipt_invalid');
  return receipt.data;
}

/** The password of an account that exists. Failed requests reach the caller as they are. */
export const accountAccess = {
  async status(): Promise<MobileCredentialsStatus> {
    const assertOwner = ownerCheck();
    const { data } = await api.get('/auth/mobile/credentials');
    const status = credentialsStatus.safeParse(data);
    if (!status.success) throw new Error('mobile_access_status_invalid');
    assertOwner();
    return status.data;
  },

  /** Without the shared client's recovery: it would send a password twice. */
  async save(newPassword: string, currentPassword?: string): Promise<MobileCredentialsReceipt> {
    const assertOwner = ownerCheck();
    const token = getAccessToken();
    if (!token) throw new Error('mobile_access_requires_session');
    const { data } = await plainCoreApi.post(
      '/auth/mobile/credentials',
      { new_password: newPassword, ...(currentPassword ? { current_password: currentPassword } : {}) },
      { timeout: SAVE_TIMEOUT_MS, headers: { Authorization: `Bearer ${token}` } },
    );
    assertOwner();
    return readReceipt(data);
  },

  /** The person is signed in when this resolves. */
  async login(phone: string, password: string, identityRole?: IdentityRole): Promise<void> {
    const assertOwner = ownerCheck();
    const binding = await getPassengerMobileDeviceBinding();
    assertOwner();
    await loginExistingMobileAccount(binding, phone, password, identityRole);
  },

  /** Sets a new password; the person signs in with it afterwards. */
  async recover(
    phone: string,
    recoveryCode: string,
    newPassword: string,
    identityRole?: IdentityRole,
  ): Promise<MobileCredentialsReceipt> {
    const assertOwner = ownerCheck();
    const { app_package } = await getPassengerMobileDeviceBinding();
    assertOwner();
    const { data } = await plainCoreApi.post(
      '/auth/mobile/recover',
      {
        phone,
        recovery_code: recoveryCode,
        new_password: newPassword,
        app_package,
        ...(identityRole ? { identity_role: identityRole } : {}),
      },
      { timeout: SAVE_TIMEOUT_MS },
    );
    assertOwner();
    return readReceipt(data);
  },
};
