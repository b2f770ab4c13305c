import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { orvaTheme } from '../../../visual_kit/theme';
import { useRideValue } from '../../ride_context';
import { layer, rideLook } from '../ride_look';
import { isSheetShown } from './card_places';

/** A search that can't be verified has neither countdown nor sheet, and would leave the passenger with a bare map. */
export function ReconnectingNotice() {
  const { t } = useLanguagePreference();
  const isShown = useRideValue((s) => s.phase === 'searching' && !s.rideTruthFresh && !isSheetShown(s));
  const bottom = useRideValue((s) => s.bottomInset + 40);
  if (!isShown) return null;
  return (
    <View style={[styles.place, { bottom }]}>
      <View aria-live="polite" style={[rideLook.card, styles.card]}>
        <ActivityIndicator color={orvaTheme.accent} aria-hidden />
        <Text style={[rideLook.title, rideLook.share]}>{t('activeRide.reconnecting')}</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { ...layer(40), left: 12, right: 12 },
  card: { flexDirection: 'row', alignItems: 'center', gap: 12 },
});
