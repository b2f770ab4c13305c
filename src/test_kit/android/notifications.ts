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

/** Whether the next token of the phone, which comes by itself, is linked to the address of the one before. */
let linksNextToken = false;
/** Whether pushes that are sent to the address reach the phone. */
export let isReachable = false;

export async function getExpoPushTokenAsync() {
  linksNextToken = true;
  isReachable = true;
  return { data: 'ExponentPushToken[android]' };
}
export async function setAutoServerRegistrationEnabledAsync(enabled: boolean) {
  linksNextToken = enabled;
}
export async function unregisterForNotificationsAsync() {
  isReachable = linksNextToken;
}
export const addPushTokenListener = listen;
export const addNotificationReceivedListener = listen;
export const addNotificationResponseReceivedListener = listen;
export const getLastNotificationResponse = () => null;
export const setNotificationHandler = () => {};
