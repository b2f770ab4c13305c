/*
 * Plays the system's camera with pictures of the simulated phone. The picture is written to a
 * cache file first, and the app gets its path, as on a real phone.
 */
import { simulatedPhone } from './browser_phone/phone.web';
import type { PhoneCamera, PhonePhoto } from './camera.types';
import { files } from './files.web';
import { askPermission, showSystemDialog } from './system_dialogs_shown.web';

/** Puts the simulated phone's next picture into a file, as the system does for an app. */
export async function nextPhoto(quality: number): Promise<(PhonePhoto & { fileSize: number }) | null> {
  // Null when the person leaves the camera; no file is written then.
  const picture = await showSystemDialog(() => simulatedPhone.camera.shoot(quality));
  if (!picture) return null;
  const fileName = `photo_${Date.now()}.${picture.type === 'image/png' ? 'png' : 'jpg'}`;
  const uri = files.cacheDirectory + fileName;
  await files.writeBytes(uri, picture.bytes);
  return { uri, fileName, mimeType: picture.type, fileSize: picture.bytes.length };
}

export const camera: PhoneCamera = {
  requestPermission: async () => (await askPermission('camera')).status === 'granted',
  async takePhoto({ quality }) {
    // `nextPhoto` does not look at the permission, so it is checked here, before the camera opens.
    if (simulatedPhone.permissions.get('camera').status !== 'granted') throw new Error('Missing camera permission');
    return nextPhoto(quality);
  },
};
