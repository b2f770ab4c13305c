/*
 * Takes one picture with the system's camera through expo-image-picker, which is loaded on first
 * use. Asking and shooting both run within `duringSystemDialog`.
 */
import type { PhoneCamera } from './camera.types';
import { duringSystemDialog } from './system_dialogs';

const system = () => require('expo-image-picker') as typeof import('expo-image-picker');

export const camera: PhoneCamera = {
  requestPermission: async () => (await duringSystemDialog(() => system().requestCameraPermissionsAsync())).granted,
  async takePhoto({ quality }) {
    const { canceled, assets } = await duringSystemDialog(() =>
      system().launchCameraAsync({ mediaTypes: ['images'], quality }),
    );
    // Leaving the camera and a result without a picture both end as null.
    const photo = canceled ? null : assets[0];
    return photo?.uri ? { uri: photo.uri, fileName: photo.fileName ?? null, mimeType: photo.mimeType ?? null } : null;
  },
};
