import type { Ref } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export type CameraPermission = { granted: boolean; canAskAgain: boolean };

export interface LiveCameraPermission {
  current(): Promise<CameraPermission>;
  request(): Promise<CameraPermission>;
}

export interface LiveCameraHandle {
  /** A temporary file, which the caller deletes, and its content. `quality` is from 0 to 1. */
  takeStill(quality: number): Promise<{ uri?: string; base64?: string } | undefined>;
}

/** The camera's picture inside the app's own page. Draw it only with the permission. */
export type LiveCameraProps = {
  ref?: Ref<LiveCameraHandle>;
  facing?: 'front' | 'back';
  style?: StyleProp<ViewStyle>;
  onReady?: () => void;
  onFailure?: () => void;
  /** Turns the QR reader on. It reports a code again and again while that is in view. */
  onCode?: (text: string) => void;
};
