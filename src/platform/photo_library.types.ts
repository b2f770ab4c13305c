import type { PhonePhoto } from './camera.types';

export type PickedPhoto = PhonePhoto & { /** In bytes. */ fileSize: number | null };

export interface PhotoLibrary {
  /** Asks while it may; true when the app may show the library. */
  requestPermission(): Promise<boolean>;
  /** One still picture, or null when none is chosen. `quality` is from 0 to 1; `square` lets the person crop it. */
  pickImage(options: { quality: number; square?: boolean }): Promise<PickedPhoto | null>;
}
