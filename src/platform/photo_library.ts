import type { PhotoLibrary } from './photo_library.types';
import { duringSystemDialog } from './system_dialogs';

const system = () => require('expo-image-picker') as typeof import('expo-image-picker');

export const photoLibrary: PhotoLibrary = {
  // The system's picker gives the chosen picture alone. Up to Android 12 the library would ask for the whole storage,
  // which the app doesn't declare, so that the answer was always no.
  requestPermission: async () => true,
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
    const { uri, fileName = null, fileSize = null } = photo;
    // The library tells the type of the original, also when it has written the file anew, which is PNG or else JPEG.
    const mimeType = quality < 1 && photo.mimeType !== 'image/png' ? 'image/jpeg' : (photo.mimeType ?? null);
    return { uri, fileName, mimeType, fileSize };
  },
};
