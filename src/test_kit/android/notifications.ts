/** As Android 13 reports an installation that was never asked. */
let permission = { status: 'denied', granted: false, canAskAgain: true };

const listen = () => ({ remove() {} });

export const AndroidImportance = { DEFAULT: 5, HIGH: 6, MAX: 7 };
export const getPermissionsAsync = async () => permission;

export async function requestPermissionsAsync() {
  permission = { status: 'granted', granted: true, canAskAgain: true };
  return permission;
}

export const setNotificationChannelAsync = async () => null;
export const getExpoPushTokenAsync = async () => ({ data: 'ExponentPushToken[android]' });
export const addPushTokenListener = listen;
export const addNotificationReceivedListener = listen;
export const addNotificationResponseReceivedListener = listen;
export const getLastNotificationResponse = () => null;
export const setNotificationHandler = () => {};
