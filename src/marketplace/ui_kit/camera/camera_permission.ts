import { useEffect, useState } from 'react';
import { appState } from '../../../platform/app_state';
import { links } from '../../../platform/links';
import { liveCameraPermission } from '../../../platform/live_camera';
import type { CameraPermission } from '../../../platform/live_camera.types';

/** The camera's permission, read again on every return to the app: it may have been given in the settings. */
export function useCameraPermission() {
  const [permission, setPermission] = useState<CameraPermission>({ granted: false, canAskAgain: true });
  const [refused, setRefused] = useState(false);
  useEffect(() => {
    const read = () => void liveCameraPermission.current().then(setPermission, () => setRefused(true));
    read();
    return appState.subscribe((state) => state === 'active' && read());
  }, []);

  /** Opens the app's settings once the system won't ask any more. */
  async function ask(): Promise<void> {
    if (!permission.canAskAgain) return links.openAppSettings().catch(() => setRefused(true));
    const answer = await liveCameraPermission.request().catch(() => permission);
    setPermission(answer);
    setRefused(!answer.granted);
  }
  return { ...permission, refused: refused || !permission.canAskAgain, ask };
}
