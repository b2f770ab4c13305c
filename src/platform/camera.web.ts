import { simulatedPhone } from './browser_phone/phone.web';
import type { PhoneCamera } from './camera.types';
import { files } from './files.web';

export const camera: PhoneCamera = {
  requestPermission: async () => simulatedPhone.permissions.request('camera').status === 'granted',
  async takePhoto({ quality }) {
    if (simulatedPhone.permissions.get('camera').status !== 'granted') throw new Error('Missing camera permission');
    const picture = await simulatedPhone.camera.shoot(quality);
    if (!picture) return null;
    const fileName = `photo_${Date.now()}.${picture.type === 'image/png' ? 'png' : 'jpg'}`;
    const uri = files.cacheDirectory + fileName;
    await files.writeBytes(uri, picture.bytes);
    return { uri, fileName, mimeType: picture.type };
  },
};
