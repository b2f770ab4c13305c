import { Camera, CameraView } from 'expo-camera';
import { useImperativeHandle, useRef } from 'react';
import type { LiveCameraPermission, LiveCameraProps } from './live_camera.types';
import { duringSystemDialog } from './system_dialogs';

// Android takes the closest size below it. A sensor's full size wouldn't fit an upload.
const PICTURE_SIZE = '2560x1920';

export const liveCameraPermission: LiveCameraPermission = {
  current: () => Camera.getCameraPermissionsAsync(),
  request: () => duringSystemDialog(() => Camera.requestCameraPermissionsAsync()),
};

export function LiveCamera({ ref, facing = 'back', style, onReady, onFailure, onCode }: LiveCameraProps) {
  const view = useRef<CameraView>(null);
  useImperativeHandle(ref, () => ({
    takeStill: async (quality) => view.current?.takePictureAsync({ quality, base64: true, skipProcessing: false }),
  }));
  return (
    <CameraView
      ref={view}
      facing={facing}
      style={style}
      pictureSize={PICTURE_SIZE}
      onCameraReady={onReady}
      onMountError={onFailure}
      barcodeScannerSettings={onCode && { barcodeTypes: ['qr'] }}
      onBarcodeScanned={onCode && (({ type, data }) => type === 'qr' && onCode(data))}
    />
  );
}
