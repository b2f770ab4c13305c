import { Component, type ReactNode, useState } from 'react';
import { StyleSheet } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { LiveCamera } from '../../../../platform/live_camera';
import { useCameraPermission } from '../../../ui_kit/camera/camera_permission';
import { Button } from '../../../ui_kit/controls/button';
import { Notice } from '../../../ui_kit/controls/notice';
import { publicLocationText } from './public_location_text';

export function LocationCamera({ language, scan }: { language: AppLanguage; scan: (text: string) => void }) {
  const { granted, refused, ask } = useCameraPermission();
  const [broken, setBroken] = useState(false);
  if (granted && !broken) return <LiveCamera onCode={scan} onFailure={() => setBroken(true)} style={styles.camera} />;
  return (
    <>
      {(refused || broken) && <Notice text={publicLocationText(language, 'denied')} />}
      {!broken && <Button title={publicLocationText(language, 'permission')} onPress={ask} />}
    </>
  );
}

/** A camera that can't be drawn leaves typing as the way in. */
export class CameraBoundary extends Component<{ language: AppLanguage; children: ReactNode }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override render() {
    return this.state.failed ? (
      <Notice text={publicLocationText(this.props.language, 'denied')} />
    ) : (
      this.props.children
    );
  }
}

const styles = StyleSheet.create({ camera: { height: 240, borderRadius: 12, overflow: 'hidden' } });
