import type { PhoneCamera } from './camera.types';

const system = () => require('expo-image-picker') as typeof import('expo-image-picker');

export const camera: PhoneCamera = {
  requestPermission: async () => (await system().requestCameraPermissionsAsync()).granted,
  async takePhoto({ quality }) {
    const { canceled, assets } = await system().launchCameraAsync({ mediaTypes: ['images'], quality });
    const photo = canceled ? null : assets[0];
    return photo?.uri ? { uri: photo.uri, fileName: photo.fileName ?? null, mimeType: photo.mimeType ?? null } : null;
  },
};
