/*
 * Catches an error thrown while a screen draws and shows a card in its place. The thrown error
 * sets `hasFailed`, which swaps the children for the card; its retry button clears the flag and
 * its other button replaces the route with the ride request. The guard is a class because React
 * offers error boundaries to classes alone.
 */
import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../localisation/language_preference';
import { isPassengerHomeRoute } from '../navigation/navigation_state';
import { replaceScreen } from '../navigation/replace_screen';
import type { PassengerRouteName, PassengerScreenProps } from '../navigation/routes';
import { OrvaButton } from '../visual_kit/button';
import { OrvaCard } from '../visual_kit/card';
import { orvaText } from '../visual_kit/text_styles';

type Place = PassengerScreenProps<PassengerRouteName>;

/** A screen that fails to draw would else take the whole app with it. */
export class ScreenGuard extends Component<{ place: Place; children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  /**
   * React calls this for errors thrown while the children render. Errors in event handlers or in
   * promises don't come through here.
   */
  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render() {
    const { place, children } = this.props;
    if (!this.state.hasFailed) return children;
    // The failed children were unmounted, so clearing the flag mounts them afresh with new state.
    // If they throw again, the card returns.
    return <FailedScreen place={place} onRetry={() => this.setState({ hasFailed: false })} />;
  }
}

/**
 * On a home route the second button is left out, as it would lead to where the passenger already
 * is.
 */
function FailedScreen({ place, onRetry }: { place: Place; onRetry: () => void }) {
  const { t } = useLanguagePreference();
  return (
    <View style={styles.page}>
      <OrvaCard style={styles.card}>
        <Text role="heading" style={orvaText.section}>
          {t('home.unavailable')}
        </Text>
        <OrvaButton label={t('home.retryRoute')} onPress={onRetry} />
        {!isPassengerHomeRoute(place.route) && (
          <OrvaButton
            tone="quiet"
            label={t('phoneTransfer.continueHome')}
            onPress={() => replaceScreen(place, 'RequestRide')}
          />
        )}
      </OrvaCard>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', padding: 20 },
  card: { padding: 20, gap: 14 },
});
