import { File, Paths } from 'expo-file-system';
import type { Notification, NotificationPermissionsStatus } from 'expo-notifications';
import type { PushPayload, PushPermission, PushService } from './push.types';
import { duringSystemDialog } from './system_dialogs';

const system = () => require('expo-notifications') as typeof import('expo-notifications');
const importances = { default: 'DEFAULT', high: 'HIGH', max: 'MAX' } as const;

const askedMark = () => new File(`${Paths.document.uri}push_permission_asked`);
const wasAsked = () => askedMark().exists;

function readPermission({ status, granted, canAskAgain }: NotificationPermissionsStatus): PushPermission {
  // Android 13 calls an installation that was never asked "denied". Only a refusal that is on record counts as one.
  const isUndecided = !granted && canAskAgain && !wasAsked();
  return { status: isUndecided ? 'undetermined' : (status as PushPermission['status']), granted, canAskAgain };
}

function readPush({ request }: Notification): PushPayload {
  const { title, body, data } = request.content;
  return { identifier: request.identifier, title, body, data };
}

/** The system tells the tap that opened the app both as an event and as the last tap; only the first of them counts. */
let lastEvent: string | null = null;
let launchTap: string | null = null;

export const push: PushService = {
  async createChannel({ id, name, importance, sound, vibrationPattern, showBadge }) {
    const { AndroidImportance, setNotificationChannelAsync } = system();
    await setNotificationChannelAsync(id, {
      name,
      importance: AndroidImportance[importances[importance]],
      ...(sound === undefined ? {} : { sound }),
      ...(vibrationPattern === undefined ? {} : { vibrationPattern }),
      ...(showBadge === undefined ? {} : { showBadge }),
    });
  },
  getPermission: async () => readPermission(await system().getPermissionsAsync()),
  async requestPermission() {
    // Before the question: its dialog sends the app to the background, and the return would ask again.
    askedMark().write('');
    return readPermission(await duringSystemDialog(() => system().requestPermissionsAsync()));
  },
  getDeviceToken: async (projectId) => (await system().getExpoPushTokenAsync({ projectId })).data,
  async deleteDeviceToken() {
    // Else the library links the phone's next token to the same address by itself, and the pushes come back.
    await system().setAutoServerRegistrationEnabledAsync(false);
    await system().unregisterForNotificationsAsync();
  },
  onTokenChange(listener) {
    const subscription = system().addPushTokenListener((token) => listener(String(token.data)));
    return () => subscription.remove();
  },
  onReceived(listener) {
    const subscription = system().addNotificationReceivedListener((notification) => listener(readPush(notification)));
    return () => subscription.remove();
  },
  onTapped(listener) {
    const subscription = system().addNotificationResponseReceivedListener((response) => {
      const tapped = readPush(response.notification);
      lastEvent = tapped.identifier;
      if (tapped.identifier !== launchTap) listener(tapped);
    });
    return () => subscription.remove();
  },
  async takeLaunchTap() {
    const response = system().getLastNotificationResponse();
    if (!response) return null;
    system().clearLastNotificationResponse();
    const tapped = readPush(response.notification);
    if (tapped.identifier === lastEvent) return null;
    launchTap = tapped.identifier;
    return tapped;
  },
  setForegroundPresentation({ banner, sound, badge }) {
    system().setNotificationHandler({
      handleNotification: async () => ({
        shouldShowBanner: banner,
        shouldShowList: banner,
        shouldPlaySound: sound,
        shouldSetBadge: badge,
      }),
    });
  },
};
