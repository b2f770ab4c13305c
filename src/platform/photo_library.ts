import type { PhotoLibrary } from './photo_library.types';
import { duringSystemDialog } from './system_dialogs';

const system = () => require('expo-image-picker') as typeof import('expo-image-picker');

export const photoLibrary: PhotoLibrary = {
  requestPermission: async () =>
    (await duringSystemDialog(() => system().requestMediaLibraryPermissionsAsync())).granted,
  async pickImage({ quality, square = false }) {
    const { canceled, assets } = await duringSystemDialog(() =>
      system().launchImageLibraryAsync({
        mediaTypes: ['images'],
        quality,
        ...(square && { allowsEditing: true, aspect: [1, 1] }),
      }),
    );
    const photo = canceled ? null : assets[0];
    if (!photo?.uri) return null;
    const { uri, fileName = null, mimeType = null, fileSize = null } = photo;
    return { uri, fileName, mimeType, fileSize };
  },
};
