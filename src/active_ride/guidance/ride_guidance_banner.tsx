/*
 * Connects the banner to the live ride. The outer component only decides whether it shows; the
 * inner one, mounted just for that time, selects the content, keeps the clock for the wait and
 * reports the drawn height to the layout. The voice button reads the ride by itself and is handed
 * in as a ready element.
 */
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { serverNow } from '../../core_api/server_clock';
import { useLanguagePreference } from '../../localisation/language_preference';
import { rideColors } from '../../visual_kit/theme';
import { reportHeight } from '../layout';
import { useActiveRide, useRideValue } from '../ride_context';
import { selectBannerContent, selectBannerShown } from './banner_inputs';
import { BANNER_INK } from './banner_presentation';
import { ActiveRideNavigationBanner } from './navigation_banner';
import { pressVoiceButton, selectVoiceStatus } from './voice';

function NavigationSpeechControl() {
  const ride = useActiveRide();
  const { t } = useLanguagePreference();
  const status = useRideValue(selectVoiceStatus);
  const isOn = useRideValue((s) => s.voiceEnabled && s.voiceStatus === 'ready');
  // Until the voice is ready, its status is itself the last part of the text key; after that the
  // label names what a press will do.
  const label = t(`activeRide.nav.voice.${status !== 'ready' ? status : isOn ? 'disable' : 'enable'}`);
  // Blocked only while preparing. An unavailable voice can still be pressed, and its label is
  // drawn as a caption.
  return (
    <Pressable
      role="button"
      aria-label={label}
      accessibilityState={{ selected: isOn }}
      disabled={status === 'preparing'}
      onPress={() => pressVoiceButton(ride)}
      style={({ pressed }) => [styles.button, status !== 'ready' && styles.captioned, pressed && styles.pressed]}
    >
      <Text style={styles.glyph} allowFontScaling={false}>
        {isOn ? '🔊' : '🔇'}
      </Text>
      {status !== 'ready' && (
        <Text style={styles.caption} maxFontSizeMultiplier={1.2}>
          {label}
        </Text>
      )}
    </Pressable>
  );
}

/**
 * The same element on every render, so React can skip the button when the banner is drawn anew
 * each second.
 */
const voiceControl = <NavigationSpeechControl />;

/** The time, anew every second while `active`: only the banner is drawn again for its wait timers. */
function useWaitClock(active: boolean): number {
  const [nowMs, setNowMs] = useState(() => serverNow());
  useEffect(() => {
    // While inactive the time stands still, which does no harm because the content uses it only in
    // the waiting phase.
    if (!active) return;
    const timer = setInterval(() => setNowMs(serverNow()), 1000);
    return () => clearInterval(timer);
  }, [active]);
  return nowMs;
}

function ShownBanner() {
  const ride = useActiveRide();
  const nowMs = useWaitClock(useRideValue((s) => s.phase === 'waiting'));
  // Each tick brings a new nowMs and with it a new selection.
  const content = useRideValue((s) => selectBannerContent(s, nowMs));
  return (
    <ActiveRideNavigationBanner
      {...content}
      voiceControl={voiceControl}
      onBannerHeightChange={(heightPx) => reportHeight(ride, 'navigationBannerHeightPx', heightPx)}
    />
  );
}

export function RideGuidanceBanner() {
  return useRideValue(selectBannerShown) ? <ShownBanner /> : null;
}

const styles = StyleSheet.create({
  button: {
    minWidth: 44,
    minHeight: 44,
    maxWidth: 100,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: rideColors.roundButton,
  },
  captioned: { borderRadius: 12, padding: 4 },
  pressed: { opacity: 0.6 },
  glyph: { color: BANNER_INK, fontSize: 20 },
  caption: { color: '#E5E7EB', fontSize: 10, fontWeight: '600', textAlign: 'center' },
});
