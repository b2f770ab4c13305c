/*
 * Stands in for the ride's screen until that screen is available. One that is already held is
 * drawn on the first render; otherwise an effect loads it, and the outcome sets either `Screen` or
 * `failed`. The retry button raises `attempt`, which runs the effect again.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../localisation/language_preference';
import type { PassengerScreenProps } from '../navigation/routes';
import { OrvaButton } from '../visual_kit/button';
import { orvaTheme } from '../visual_kit/theme';
import { heldActiveRideScreen, resolveActiveRideScreen } from './start/active_ride_screen';

const ignoreHandoff = () => {};

/** Shows the ride's screen, or its loading, or the way to try again when it couldn't be loaded. */
export function PassengerActiveRideRouteHost(props: PassengerScreenProps<'ActiveRide'>) {
  // React calls this function once, on mount, and keeps the component it returns.
  const [Screen, setScreen] = useState(heldActiveRideScreen);
  const [failed, setFailed] = useState(false);
  const [attempt, setAttempt] = useState(0);
  const { ready, t } = useLanguagePreference();

  // biome-ignore lint/correctness/useExhaustiveDependencies: each press of "Try again" is another attempt.
  useEffect(() => {
    if (Screen) return;
    // Cleared by the cleanup, so a result that arrives after the host has gone or a new attempt
    // has begun changes nothing.
    let live = true;
    // Brings the loading view back while a retry runs.
    setFailed(false);
    // The screen is itself a function, and React would call it as an updater if it were passed
    // bare; the wrapper makes it the stored value.
    resolveActiveRideScreen().then(
      (screen) => live && setScreen(() => screen),
      () => live && setFailed(true),
    );
    return () => {
      live = false;
    };
  }, [attempt, Screen]);

  if (Screen) {
    return (
      <View style={styles.screen}>
        <Screen {...props} onActiveMapHandoffResolved={ignoreHandoff} />
      </View>
    );
  }
  if (failed) {
    return (
      <View style={styles.centred}>
        <View style={styles.panel}>
          <Text style={styles.text} role="alert" accessibilityLiveRegion="assertive">
            {t('activeRide.mapTemporarilyUnavailable')}
          </Text>
          <OrvaButton label={t('map.offlineGate.retry')} onPress={() => setAttempt((count) => count + 1)} />
        </View>
      </View>
    );
  }
  // The text waits until the language is ready, while the spinner shows from the start.
  return (
    <View style={[styles.centred, styles.untouchable]}>
      <ActivityIndicator size="large" color={orvaTheme.accent} aria-hidden />
      {ready && <Text style={styles.text}>{t('map.loadingHome')}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: orvaTheme.canvas },
  centred: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 14, padding: 24 },
  untouchable: { pointerEvents: 'none' },
  panel: {
    width: '100%',
    maxWidth: 360,
    gap: 18,
    padding: 20,
    borderRadius: orvaTheme.radius.lg,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surfaceRaised,
  },
  text: { color: orvaTheme.text, fontSize: 16, lineHeight: 22, fontWeight: '600', textAlign: 'center' },
});
