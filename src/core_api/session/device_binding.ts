import { appIdentity } from '../../platform/app_identity';
import { phoneCrypto } from '../../platform/crypto';
import { push } from '../../platform/push';
import { secureStore } from '../../platform/secure_store';
import { createQueue } from '../../toolkit/turns';
import { fixtureAccountStorageKey } from '../build_guards';
import { pushProjectId } from '../build_settings';
import { initializeAuth } from '../core_client';
import { UUID_PATTERN } from '../uuid';
import { credentialRecords, serializeMobileSessionWrite } from './credential_store';

/** Names the installation that a session, a resume token or a push token belongs to. */
export type PassengerMobileDeviceBinding = {
  installation_id: string;
  device_platform: 'android';
  app_package: string;
  app_version: string;
};

const installationKey = fixtureAccountStorageKey('passenger_mobile_installation_id');
let reading: Promise<string> | null = null;

async function readOrMakeInstallationId(): Promise<string> {
  const stored = (await secureStore.getItem(installationKey))?.trim() ?? '';
  if (UUID_PATTERN.test(stored)) return stored;
  const made = phoneCrypto.uuidv4();
  await secureStore.setItem(installationKey, made);
  return made;
}

/** Fails only when the secure store fails. */
export async function getPassengerMobileDeviceBinding(): Promise<PassengerMobileDeviceBinding> {
  // Two first calls at once must not make two ids.
  reading ??= readOrMakeInstallationId().finally(() => {
    reading = null;
  });
  return {
    installation_id: await reading,
    device_platform: 'android',
    app_package: appIdentity.applicationId().trim(),
    app_version: appIdentity.versionName().trim(),
  };
}

const inTurn = createQueue();
let releasing: Promise<unknown> = Promise.resolve();

/**
 * Gives up the phone's push token when the server may not have heard of a sign-out: it goes on sending that person's
 * pushes. Does nothing while somebody is signed in. Fails without a network.
 */
export function releasePushToken(): Promise<void> {
  const release = inTurn(async () => {
    if ((await initializeAuth()) || !(await serializeMobileSessionWrite(credentialRecords.isSignOutUnheard))) return;
    await push.deleteDeviceToken();
    await serializeMobileSessionWrite(credentialRecords.forgetUnheardSignOut);
  });
  releasing = release.catch(() => undefined);
  return release;
}

/** Asks for the permission while it is undecided; null when there is no token to register. Never fails. */
export async function getPassengerPushTokenAfterPermission(): Promise<string | null> {
  try {
    await push.createChannel({ id: 'default', name: 'ORVA', importance: 'default' });
    let permission = await push.getPermission();
    if (permission.status === 'undetermined') permission = await push.requestPermission();
    const projectId = pushProjectId();
    if (permission.status !== 'granted' || !projectId) return null;
    // A token that comes before the end of a deletion goes with it.
    await releasing;
    return (await push.getDeviceToken(projectId)).trim() || null;
  } catch {
    return null;
  }
}
