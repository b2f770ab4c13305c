import { simulatedPhone } from './browser_phone/phone.web';
import { receivePushes } from './browser_phone/push_service.web';
import type { PushPermission, PushService } from './push.types';
import { askPermission } from './system_dialogs_shown.web';

const { push: service, permissions } = simulatedPhone;

function readPermission({ status, canAskAgain }: ReturnType<typeof permissions.get>): PushPermission {
  return { status, granted: status === 'granted', canAskAgain };
}

export const push: PushService = {
  createChannel: async () => {},
  getPermission: async () => readPermission(permissions.get('notifications')),
  requestPermission: async () => readPermission(await askPermission('notifications')),
  async getDeviceToken() {
    const token = service.token();
    receivePushes(token);
    return token;
  },
  onTokenChange: service.onToken,
  onReceived: service.onReceived,
  onTapped: service.onTapped,
  takeLaunchTap: async () => service.takeLaunchTap(),
  setForegroundPresentation: ({ banner }) => service.setBanner(banner),
};
