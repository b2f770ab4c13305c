/*
 * Shows a live camera that passes on the codes it reads, and falls back to a notice about typing
 * the code by hand. Two kinds of failure lead there: one that the camera reports through
 * `onFailure`, and one thrown while drawing, which only the boundary can catch.
 */
import { Component, type ReactNode, useState } from 'react';
import { StyleSheet } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { LiveCamera } from '../../../platform/live_camera';
import { useCameraPermission } from '../../ui_kit/camera/camera_permission';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { handoffText } from './handoff_text';

export function CodeCamera({ language, scan }: { language: AppLanguage; scan(text: string): void }) {
  const permission = useCameraPermission();
  const [hasFailed, setFailed] = useState(false);
  // Nothing resets `hasFailed`, so a camera that failed once stays off until the component is
  // mounted anew. The permission button is then left out too, since permission was already
  // granted.
  if (permission.granted && !hasFailed) {
    return <LiveCamera facing="back" style={styles.view} onCode={scan} onFailure={() => setFailed(true)} />;
  }
  return (
    <>
      <Notice text={handoffText(language, 'manual')} />
      {!permission.granted && (
        <Button
          title={handoffText(language, 'permission')}
          disabled={!permission.canAskAgain}
          onPress={permission.ask}
        />
      )}
    </>
  );
}

/** A camera that can't be drawn must not take the typed entry with it. */
export class CodeCameraBoundary extends Component<{ language: AppLanguage; children: ReactNode }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render() {
    return this.state.hasFailed ? <Notice text={handoffText(this.props.language, 'manual')} /> : this.props.children;
  }
}

const styles = StyleSheet.create({ view: { height: 240 } });
