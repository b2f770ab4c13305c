/*
 * Serves the photo library on the web, leaving permission to `askPermission` and the picture to
 * `nextPhoto`.
 */
import { nextPhoto } from './camera.web';
import type { PhotoLibrary } from './photo_library.types';
import { askPermission } from './system_dialogs_shown.web';

export const photoLibrary: PhotoLibrary = {
  requestPermission: async () => (await askPermission('photos')).status === 'granted',
  pickImage: ({ quality }) => nextPhoto(quality),
};
