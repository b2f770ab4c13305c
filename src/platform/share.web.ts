import { simulatedPhone } from './browser_phone/phone.web';
import type { ShareText } from './share.types';
import { showSystemDialog } from './system_dialogs_shown.web';

export const shareText: ShareText = (content) => showSystemDialog(() => share(content));

const share: ShareText = async (content) => {
  const { message, title, url } = content;
  simulatedPhone.handedOver.shared.push(content);
  if (globalThis.navigator && 'share' in navigator) {
    try {
      await navigator.share({ text: message, title, url });
      return true;
    } catch (failure) {
      if ((failure as Error).name === 'AbortError') return false;
    }
  }
  const text = url && !message.includes(url) ? `${message}\n${url}` : message;
  await simulatedPhone.clipboard.write(text);
  simulatedPhone.notes.show('Shared through the clipboard', text);
  return true;
};
