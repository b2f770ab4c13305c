import { simulatedPhone } from './browser_phone/phone.web';
import { endPushes, receivePushes } from './browser_phone/push_service.web';
import type { PushPermission, PushService } from './push.types';
import { askPermission } from './system_dialogs_shown.web';

const { push: service, permissions, network } = simulatedPhone;

// A phone shows them after a restart too, whether or not the app asks for its token.
const keptToken = service.keptToken();
if (keptToken) receivePushes(keptToken);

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
  async deleteDeviceToken() {
    if (!network.read().isConnected) throw new Error('the phone has no connection');
    service.forgetToken();
    endPushes();
  },
  onTokenChange: service.onToken,
  onReceived: service.onReceived,
  onTapped: service.onTapped,
  takeLaunchTap: async () => service.takeLaunchTap(),
  setForegroundPresentation: ({ banner }) => service.setBanner(banner),
};
