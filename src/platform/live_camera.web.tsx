import { useEffect, useEffectEvent, useImperativeHandle } from 'react';
import { StyleSheet, Text, TextInput, View } from 'react-native';
import { simulatedPhone } from './browser_phone/phone.web';
import { phoneCrypto } from './crypto.web';
import { files } from './files.web';
import type { LiveCameraPermission, LiveCameraProps } from './live_camera.types';
import { askPermission } from './system_dialogs_shown.web';

const told = ({ status, canAskAgain }: { status: string; canAskAgain: boolean }) => ({
  granted: status === 'granted',
  canAskAgain,
});

export const liveCameraPermission: LiveCameraPermission = {
  current: async () => told(simulatedPhone.permissions.get('camera')),
  request: async () => told(await askPermission('camera')),
};

async function takeStill(quality: number) {
  const picture = await simulatedPhone.camera.shoot(quality);
  if (!picture) return undefined;
  const uri = `${files.cacheDirectory}still_${phoneCrypto.uuidv4()}.jpg`;
  await files.writeBytes(uri, picture.bytes);
  return { uri, base64: btoa(Array.from(picture.bytes, (byte) => String.fromCharCode(byte)).join('')) };
}

async function holdUp(file: File | undefined): Promise<void> {
  if (file) simulatedPhone.camera.setNext({ bytes: new Uint8Array(await file.arrayBuffer()), type: file.type });
}

/** A person holds a picture or a code up to it here; a test uses `phone.camera.setNext` and `showCode`. */
export function LiveCamera({ ref, facing = 'back', style, onReady, onCode }: LiveCameraProps) {
  useImperativeHandle(ref, () => ({ takeStill }));
  const ready = useEffectEvent(() => onReady?.());
  const read = useEffectEvent((text: string) => onCode?.(text));
  useEffect(() => {
    ready();
    return simulatedPhone.camera.onCode(read);
  }, []);
  return (
    <View testID="live-camera" style={[styles.view, style]}>
      <Text style={styles.text}>{`Simulated ${facing} camera`}</Text>
      {onCode ? (
        <TextInput
          aria-label="Code in front of the camera"
          placeholder="Paste a QR code's text, then Enter"
          placeholderTextColor="#555555"
          onSubmitEditing={({ nativeEvent }) => simulatedPhone.camera.showCode(nativeEvent.text)}
          style={styles.code}
        />
      ) : (
        <input
          type="file"
          accept="image/jpeg"
          aria-label="Picture in front of the camera"
          onChange={({ target }) => void holdUp(target.files?.[0])}
          style={{ color: '#FFFFFF' }}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  view: { alignItems: 'center', justifyContent: 'center', gap: 12, padding: 16, backgroundColor: '#3B5B6D' },
  text: { color: '#FFFFFF' },
  code: { alignSelf: 'stretch', minHeight: 44, paddingHorizontal: 10, backgroundColor: '#FFFFFF' },
});
