export type PhonePhoto = { uri: string; fileName: string | null; mimeType: string | null };

export interface PhoneCamera {
  /** Asks while it may; true when the app may use the camera. */
  requestPermission(): Promise<boolean>;
  /** Opens the camera for one picture; null when the person leaves it without one. `quality` is from 0 to 1. */
  takePhoto(options: { quality: number }): Promise<PhonePhoto | null>;
}
