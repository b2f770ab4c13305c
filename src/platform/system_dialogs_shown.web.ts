import type { PermissionName } from './browser_phone/permissions.web';
import { simulatedPhone } from './browser_phone/phone.web';
import { duringSystemDialog } from './system_dialogs';

export const showSystemDialog = <T>(dialog: () => Promise<T>): Promise<T> =>
  duringSystemDialog(() => simulatedPhone.app.behindDialog(dialog));

/** Android shows nothing for what is granted, or refused for good. */
export async function askPermission(name: PermissionName) {
  const { permissions } = simulatedPhone;
  const { status, canAskAgain } = permissions.get(name);
  return status === 'granted' || !canAskAgain
    ? permissions.get(name)
    : showSystemDialog(async () => permissions.request(name));
}
