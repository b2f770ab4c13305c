/*
 * Draws the popup of a ride's call from the view that `call` publishes and passes the presses back
 * to `call`, keeping no call state of its own. While the call is idle it draws nothing. An
 * incoming call offers answer and decline; the other states offer one button that hangs up. The
 * switches are drawn from the same view, so they turn only when the call itself has changed, not
 * at the press.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import type { ComponentProps } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import { CallVideo } from '../../platform/call_video';
import { onFirstTap } from '../../platform/double_tap';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { OrvaButton } from '../../visual_kit/button';
import { PopupWindow } from '../../visual_kit/popup_window';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import type { RideCall } from './ride_call';

/**
 * `idle` has no entry because the dialog returns before the lookup. A new state needs an entry
 * here, or its status line has no text key.
 */
const statusKeys = {
  calling: 'activeRide.calling',
  incoming: 'activeRide.incomingCall',
  connecting: 'activeRide.connecting',
  in_call: 'activeRide.inCall',
  failed: 'activeRide.callFailed',
} as const;

/**
 * Closing the window runs the same `hangUp` as the button, so dismissing an incoming call is not
 * the same as declining it. The picture area appears once the own camera is on or a remote stream
 * exists. With a remote stream that has sound only and the camera off it is 72 high; as soon as
 * either side has video it is 280.
 */
export function CallDialog({ call, driverName }: { call: RideCall; driverName: string }) {
  const { t } = useLanguagePreference();
  const { state, notice, speakerOn, videoOn, localPreview, remoteStream } = useScreenValue(call, (view) => view);
  // Must stay below the hooks: React needs the same hooks in the same order on each render, idle
  // or not.
  if (state === 'idle') return null;
  return (
    <PopupWindow label={t('activeRide.call')} onClose={call.hangUp}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
        <View>
          <Text role="heading" style={styles.name}>
            {driverName}
          </Text>
          <Text accessibilityLiveRegion="polite" style={[styles.status, state === 'failed' && styles.failed]}>
            {t(statusKeys[state])}
          </Text>
        </View>
        {notice && (
          <Text role="alert" accessibilityLiveRegion="assertive" style={[orvaText.body, styles.notice]}>
            {t(`activeRide.${notice}`)}
          </Text>
        )}
        {(videoOn || remoteStream) && (
          <View style={[styles.video, !videoOn && !remoteStream?.hasVideo && styles.noVideo]}>
            {remoteStream?.hasVideo ? (
              <CallVideo stream={remoteStream} />
            ) : (
              <Text style={orvaText.detail}>{t('activeRide.videoOff')}</Text>
            )}
            {localPreview && (
              <View style={styles.preview}>
                <CallVideo stream={localPreview} isOwn />
              </View>
            )}
          </View>
        )}
        <View style={styles.row}>
          <Toggle
            name="speaker"
            icon={speakerOn ? 'volume-up' : 'volume-off'}
            isOn={speakerOn}
            onPress={call.toggleSpeaker}
          />
          <Toggle
            name="video"
            icon={videoOn ? 'videocam' : 'videocam-off'}
            isOn={videoOn}
            onPress={() => void call.setVideoEnabled(!videoOn)}
          />
        </View>
        {state === 'incoming' ? (
          <View style={styles.row}>
            <OrvaButton label={t('activeRide.answer')} onPress={call.acceptIncomingCall} style={styles.half} />
            <OrvaButton
              label={t('activeRide.decline')}
              tone="danger"
              onPress={call.declineIncomingCall}
              style={styles.half}
            />
          </View>
        ) : (
          <OrvaButton
            label={t(state === 'in_call' ? 'activeRide.hangUp' : 'home.cancel')}
            tone="danger"
            onPress={call.hangUp}
          />
        )}
      </ScrollView>
    </PopupWindow>
  );
}

/**
 * One switch, half a row wide. `name` is also part of two text keys: 'speaker' reads
 * `activeRide.speaker` for the accessible label and `activeRide.speakerState` for the visible
 * text, into which on or off is filled. A new name therefore needs both texts.
 */
function Toggle({
  name,
  icon,
  isOn,
  onPress,
}: {
  name: 'speaker' | 'video';
  /**
   * Taken from the icon component's own props, so an icon name it doesn't know fails type
   * checking.
   */
  icon: ComponentProps<typeof MaterialIcons>['name'];
  isOn: boolean;
  onPress: () => void;
}) {
  const { t } = useLanguagePreference();
  // Icon and text share this colour, so they can't show different states.
  const color = isOn ? orvaTheme.accent : orvaTheme.textSecondary;
  return (
    <Pressable
      role="switch"
      aria-checked={isOn}
      aria-label={t(`activeRide.${name}`)}
      onPress={onFirstTap(() => onPress())}
      style={[styles.half, styles.toggle, isOn && styles.toggleOn]}
    >
      <MaterialIcons name={icon} size={24} color={color} aria-hidden />
      <Text style={[orvaText.label, styles.centred, { color }]}>
        {fillText(t(`activeRide.${name}State`), { state: t(isOn ? 'activeRide.on' : 'activeRide.off') })}
      </Text>
    </Pressable>
  );
}

/**
 * `noVideo` and `toggleOn` only work when listed after the style they change, since the later
 * entry wins: 72 replaces the height of 280. `preview` is positioned absolutely, so it lies over
 * the remote picture without moving it, and `end` puts it on the left in right-to-left layouts.
 * Two `half` items share a row equally.
 */
const styles = StyleSheet.create({
  content: { gap: 14 },
  name: { color: orvaTheme.text, fontSize: 24, lineHeight: 30, fontWeight: '900', textAlign: 'center' },
  status: { marginTop: 2, color: orvaTheme.accent, fontSize: 15, fontWeight: '700', textAlign: 'center' },
  failed: { color: orvaTheme.danger },
  notice: { color: orvaTheme.warning, textAlign: 'center' },
  video: {
    height: 280,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: orvaTheme.radius.md,
    backgroundColor: orvaTheme.canvas,
  },
  noVideo: { height: 72 },
  preview: { position: 'absolute', top: 8, end: 8, width: 78, height: 104, overflow: 'hidden', borderRadius: 10 },
  row: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  toggle: {
    minHeight: 64,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    padding: 8,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surfaceSoft,
  },
  toggleOn: { borderColor: orvaTheme.borderStrong },
  centred: { textAlign: 'center' },
});
