/*
 * Shows the full-screen camera and takes the user from permission through live picture and preview
 * to hand-over. The `CaptureSession` holds the state and does the work, while the component turns
 * its store and the permission into one of four views. `LiveCamera` reports readiness and failure
 * to the session, and the buttons call its methods. The photo leaves through `onCapture`. After
 * that the screen offers only closing, whether or not the hand-over succeeded, until the caller
 * hides it.
 */
import { useEffect, useRef, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { LiveCamera } from '../../../platform/live_camera';
import type { LiveCameraHandle } from '../../../platform/live_camera.types';
import { Modal } from '../../../platform/tap_guard';
import { sharedCopy } from '../../../visual_kit/entry/shared_copy';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { presentationText } from '../../../visual_kit/shop/presentation_texts';
import { Button } from '../controls/button';
import { languageFromT, type Translate } from '../copy/language_from_t';
import { dotted } from '../format/dotted';
import { CameraPanel, type CameraPresentation, cameraArea, ShotPreview, StepStrip } from './camera_parts';
import { useCameraPermission } from './camera_permission';
import { CaptureSession } from './capture_session';
import type { CameraPhotoPayload } from './photo_payload';

type CaptureProps = {
  /**
   * Picks the front camera for WORKING_PORTRAIT and the back one otherwise, and names the text
   * shown when the presentation brings no product.
   */
  purpose: string;
  t: Translate;
  /**
   * Called only when no capture or hand-over is running, after a photo still held has been
   * discarded.
   */
  onCancel: () => void;
  /** Settles once the photo is sent or kept. The caller closes the camera. */
  onCapture: (payload: CameraPhotoPayload) => unknown;
  /**
   * Without it the preview fills the same area as the live camera and no step strip or product
   * card appears.
   */
  presentation?: CameraPresentation;
};

/** Takes one evidence photo. Each opening and each purpose starts afresh. */
export function CameraCapture({ visible, ...capture }: CaptureProps & { visible: boolean }) {
  // Hiding unmounts `OpenCamera`, and a new purpose changes its key. Either way the old session is
  // reset by its cleanup and a new one is made.
  return visible ? <OpenCamera key={capture.purpose} {...capture} /> : null;
}

function OpenCamera({ purpose, t, onCancel, onCapture, presentation }: CaptureProps) {
  const language = useShoppingLanguage() ?? languageFromT(t);
  const permission = useCameraPermission();
  // Null while no `LiveCamera` is mounted; the session treats a capture without a camera as
  // failed.
  const camera = useRef<LiveCameraHandle>(null);
  // The initialiser runs once per mount, so the same session lasts through all renders of this
  // opening.
  const [session] = useState(() => new CaptureSession());
  const { busy, failed, cameraReady, shot, handedOver } = useStore(session.store);
  // Resetting on unmount deletes a photo still held and makes a capture that is under way throw
  // its picture away when it arrives.
  useEffect(() => () => session.reset(), [session]);

  // The order matters. During a hand-over both `shot` and `handedOver` are set, and the preview
  // must stay with its pending button; once the session drops the shot, the closing panel follows.
  // A shot also stays visible if the permission is withdrawn meanwhile.
  const view = shot ? 'preview' : handedOver ? 'handedOver' : permission.granted ? 'live' : 'permission';
  const isBusiness = presentation?.layout === 'business';
  // `||` rather than `??`, so an empty title falls back to the standard one as well.
  const title = presentation?.title || presentationText(language, 'photoTitle');
  const close = presentationText(language, 'closePresentation');
  // The business layout joins product and lines into one line here, as its preview has no card for
  // them. Otherwise an empty or absent product gives way to the purpose, such as the text of
  // "kelvo.cameraPurpose.GENERAL_PICKUP".
  const purposeLine = isBusiness
    ? dotted(presentation.product, ...presentation.lines)
    : presentation?.product || t(`kelvo.cameraPurpose.${purpose}`);
  // Also serves the system's back request, which has no disabled state; the session itself ignores
  // the call while it is busy.
  const cancel = () => session.cancel(onCancel);
  // Built once because its place differs: above the confirm button in the business layout, below
  // it in the others.
  const retake = <Button title={t('kelvo.retakePhoto')} secondary disabled={busy} onPress={() => session.retake()} />;

  return (
    <Modal animationType="slide" aria-label={title} onRequestClose={cancel}>
      <SafeAreaView style={kitStyles.page}>
        <View style={styles.header}>
          <OrvaText role="heading" style={[kitStyles.heading, styles.title]}>
            {title}
          </OrvaText>
          <Pressable
            role="button"
            aria-label={handedOver ? close : t('kelvo.cancel')}
            aria-disabled={busy}
            disabled={busy}
            onPress={cancel}
            style={[styles.close, busy && styles.disabled]}
          >
            <OrvaIcon name="x" />
          </Pressable>
        </View>
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
          {presentation && !isBusiness && <StepStrip language={language} />}
          {(view === 'preview' || view === 'live') && <OrvaText style={styles.purpose}>{purposeLine}</OrvaText>}
          {failed && (
            <OrvaText role="alert" accessibilityLiveRegion="assertive" style={kitStyles.error}>
              {t('kelvo.cameraFailed')}
            </OrvaText>
          )}
          {shot && <ShotPreview shot={shot} presentation={presentation} t={t} />}
          {view === 'live' && (
            <LiveCamera
              ref={camera}
              facing={purpose === 'WORKING_PORTRAIT' ? 'front' : 'back'}
              onReady={() => session.cameraIsReady()}
              onFailure={() => session.cameraFailed()}
              style={cameraArea}
            />
          )}
          {view === 'handedOver' && (
            <CameraPanel
              icon="image-off"
              title={presentationText(language, 'photoUnconfirmedTitle')}
              hint={sharedCopy(language, 'photoHint')}
            />
          )}
          {view === 'permission' && (
            <CameraPanel
              icon="camera"
              title={sharedCopy(language, 'cameraTitle')}
              hint={sharedCopy(language, 'cameraHint')}
            />
          )}
        </ScrollView>
        <View style={styles.buttons}>
          {shot && isBusiness && retake}
          {shot && (
            <Button
              title={t(busy ? 'kelvo.pending' : 'kelvo.confirmPhoto')}
              disabled={busy}
              onPress={() => session.confirm(onCapture)}
            />
          )}
          {shot && !isBusiness && retake}
          {view === 'live' && (
            <Button
              title={t(busy ? 'kelvo.pending' : 'kelvo.capture')}
              disabled={busy || !cameraReady}
              onPress={() => session.capture(camera.current)}
            />
          )}
          {view === 'handedOver' && <Button title={close} disabled={busy} onPress={cancel} />}
          {view === 'permission' && (
            <Pressable
              role="button"
              aria-label={t('kelvo.cameraPermission')}
              onPress={permission.ask}
              style={kitStyles.button}
            >
              <OrvaText style={kitStyles.buttonText}>{sharedCopy(language, 'cameraAllow')}</OrvaText>
            </Pressable>
          )}
        </View>
      </SafeAreaView>
    </Modal>
  );
}

const styles = StyleSheet.create({
  header: { minHeight: 56, flexDirection: 'row', alignItems: 'center', paddingLeft: 20, paddingRight: 8 },
  title: { flex: 1 },
  close: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  disabled: { opacity: 0.4 },
  content: { flexGrow: 1, gap: 10, paddingHorizontal: 20, paddingBottom: 8 },
  purpose: { fontSize: 16, lineHeight: 23 },
  buttons: { paddingHorizontal: 20, paddingBottom: 12 },
});
