import { useEffect } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { useSplashCover } from '../../../toolkit/screen/splash_cover';
import { orvaTheme } from '../../../visual_kit/theme';
import { searchWindowOwner } from '../../fare/fare_selectors';
import { reportHeight } from '../../layout';
import { useActiveRide, useRideValue } from '../../ride_context';
import { connectionTextKey } from '../../selectors';
import { layer, rideLook } from '../ride_look';
import { CancelRideButton } from '../sheet/sheet_actions';
import { isSheetShown } from './card_places';

/** Under a search, which has no sheet: the way out, and that it goes on wherever no countdown says so. */
export function SearchFoot() {
  const isShown = useRideValue((s) => s.phase === 'searching' && !isSheetShown(s));
  // Until the ride is read it passes for a search.
  useSplashCover(useRideValue((s) => s.rideRecord === null));
  return isShown && <ShownFoot />;
}

function ShownFoot() {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const { textKey, hasRide, bottom } = useRideValue((s) => ({
    textKey: searchWindowOwner(s) ? null : (connectionTextKey(s) ?? ('activeRide.findingYourDriver' as const)),
    hasRide: s.rideRecord !== null,
    bottom: s.bottomInset + 16,
  }));
  useEffect(() => () => reportHeight(ride, 'searchFootHeightPx', 0), [ride]);
  return (
    <View
      style={[styles.place, { bottom }]}
      onLayout={({ nativeEvent }) => reportHeight(ride, 'searchFootHeightPx', nativeEvent.layout.height)}
    >
      <View style={[rideLook.card, styles.card]}>
        {textKey && (
          <View aria-live="polite" collapsable={false} style={styles.line}>
            <ActivityIndicator color={orvaTheme.accent} aria-hidden />
            <Text style={[rideLook.title, rideLook.share]}>{t(textKey)}</Text>
          </View>
        )}
        {hasRide && <CancelRideButton />}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  // Above the search's card: in large text it reaches down to here.
  place: { ...layer(1201), left: 12, right: 12 },
  card: { gap: 12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
});
