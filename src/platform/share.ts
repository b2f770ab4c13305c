import { Share } from 'react-native';
import type { ShareText } from './share.types';
import { duringSystemDialog } from './system_dialogs';

/** Android shares the message alone; an address goes along as its last line. */
export const shareText: ShareText = async ({ message, title, url }) => {
  const text = url && !message.includes(url) ? `${message}\n${url}` : message;
  const result = await duringSystemDialog(() => Share.share({ message: text, title }, { dialogTitle: title }));
  return result.action !== Share.dismissedAction;
};
