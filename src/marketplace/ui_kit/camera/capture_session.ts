/*
 * Runs one opening of the camera as a small state machine in a store that the screen listens to. A
 * capture turns a still into a shot with its digest, and a confirmation hands the payload on and
 * then deletes the file. `busy` keeps these steps from overlapping, and `generation` tells work
 * that outlived a reset that its result is no longer wanted.
 */
import { createStore } from 'zustand';
import { clock } from '../../../platform/clock';
import { phoneCrypto } from '../../../platform/crypto';
import { files } from '../../../platform/files';
import type { LiveCameraHandle } from '../../../platform/live_camera.types';
import { base64Bytes, type CameraPhotoPayload, photoPayload } from './photo_payload';

const QUALITY = 0.5;

export type Shot = { uri: string; payload: CameraPhotoPayload };

export type CaptureState = {
  busy: boolean;
  failed: boolean;
  cameraReady: boolean;
  shot: Shot | null;
  /**
   * Set when the hand-over starts, not when it succeeds.
   */
  handedOver: boolean;
};

const fresh: CaptureState = { busy: false, failed: false, cameraReady: false, shot: null, handedOver: false };

function deleteFile(uri: string | undefined): void {
  // A failed deletion is swallowed, since nothing waits for it.
  if (uri) files.remove(uri).catch(() => {});
}

/** One opening of the camera. Work that ends after `reset` only deletes its own file. */
export class CaptureSession {
  readonly store = createStore(() => fresh);
  private generation = 0;

  reset(): void {
    this.generation += 1;
    this.discard();
    this.store.setState(fresh);
  }

  cameraIsReady(): void {
    this.store.setState({ cameraReady: true });
  }

  cameraFailed(): void {
    this.store.setState({ failed: true });
  }

  async capture(camera: LiveCameraHandle | null): Promise<void> {
    const { busy, cameraReady } = this.store.getState();
    if (busy || !cameraReady) return;
    const { generation } = this;
    // Read before the shutter, so encoding and hashing don't shift the time of the photo.
    const capturedAt = new Date(clock.now()).toISOString();
    this.store.setState({ busy: true, failed: false });
    const still = await camera?.takeStill(QUALITY).catch(() => null);
    const shot = await shotOf(still, capturedAt).catch(() => null);
    // A reset during the two awaits has raised the number, and the state now belongs to a fresh
    // start.
    const isCurrent = generation === this.generation;
    if (!shot || !isCurrent) deleteFile(still?.uri);
    // After a failure the live camera is still mounted and can be used at once. After a success
    // the preview replaces it, so it must report ready again.
    if (isCurrent) this.store.setState({ busy: false, failed: !shot, cameraReady: !shot, shot });
  }

  /** A hand-over that failed may still have arrived, so this opening takes no second photo. */
  async confirm(onCapture: (payload: CameraPhotoPayload) => unknown): Promise<void> {
    const { shot, busy, handedOver } = this.store.getState();
    if (!shot || busy || handedOver) return;
    const { generation } = this;
    // Set before the await, so a second press finds the photo already handed over.
    this.store.setState({ busy: true, handedOver: true, failed: false });
    try {
      await onCapture(shot.payload);
    } catch {
      // The panel that follows says that the submission isn't confirmed.
    }
    // The reset has already deleted the file and cleared the state.
    if (generation !== this.generation) return;
    this.discard();
    this.store.setState({ busy: false });
  }

  retake(): void {
    const { busy, handedOver } = this.store.getState();
    // Going through `reset` deletes the rejected file and waits for the camera to be ready again.
    if (!busy && !handedOver) this.reset();
  }

  cancel(onCancel: () => void): void {
    if (this.store.getState().busy) return;
    this.discard();
    onCancel();
  }

  private discard(): void {
    deleteFile(this.store.getState().shot?.uri);
    this.store.setState({ shot: null });
  }
}

async function shotOf(still: { uri?: string; base64?: string } | null | undefined, capturedAt: string): Promise<Shot> {
  if (!still?.uri || !still.base64) throw new Error('CAMERA_CAPTURE_EMPTY');
  const digest = await phoneCrypto.sha256(base64Bytes(still.base64));
  return { uri: still.uri, payload: photoPayload(still.base64, digest, capturedAt, 'CURRENT_APP_CAMERA') };
}
