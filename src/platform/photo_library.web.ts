import { simulatedPhone } from './browser_phone/phone.web';
import { nextPhoto } from './camera.web';
import type { PhotoLibrary } from './photo_library.types';

export const photoLibrary: PhotoLibrary = {
  requestPermission: async () => simulatedPhone.permissions.request('photos').status === 'granted',
  pickImage: ({ quality }) => nextPhoto(quality),
};
