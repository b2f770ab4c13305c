import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { PopupWindow } from '../../../visual_kit/popup_window';
import { orvaTheme, rideColors } from '../../../visual_kit/theme';
import { resolveFarePrompt } from '../../fare/fare_prompt';
import { useActiveRide, useRideValue } from '../../ride_context';
import { onCard, RideButton } from '../ride_button';

/** Asks for the passenger's consent to the price of another stop or destination. The back button declines. */
export function RouteFarePrompt() {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const prompt = useRideValue((s) => s.farePrompt);
  if (!prompt) return null;
  const accept = () => resolveFarePrompt(ride, prompt.receiptId, 'ACCEPT');
  const decline = () => resolveFarePrompt(ride, prompt.receiptId, 'DECLINE');
  const button = { feel: onCard(1), style: styles.button };
  return (
    <PopupWindow label={prompt.addressLine} onClose={decline} style={styles.card}>
      <View style={styles.bar} />
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.texts}>
        <Text role="heading" style={styles.address}>
          {prompt.addressLine}
        </Text>
        <Text style={styles.fare}>{prompt.fareLine}</Text>
      </ScrollView>
      <RideButton
        key={prompt.receiptId}
        {...button}
        costs
        tone="green"
        label={t('activeRide.fareReconsent.acceptChange')}
        onPress={accept}
      />
      <RideButton {...button} tone="dark" label={t('activeRide.fareReconsent.declineChange')} onPress={decline} />
    </PopupWindow>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10, overflow: 'hidden', borderColor: orvaTheme.borderStrong, backgroundColor: rideColors.surface },
  bar: { position: 'absolute', top: 0, left: 0, right: 0, height: 4, backgroundColor: orvaTheme.accent },
  texts: { gap: 10, paddingTop: 4, paddingBottom: 8 },
  address: { color: orvaTheme.text, fontSize: 18, lineHeight: 24, fontWeight: '800' },
  fare: { color: orvaTheme.accent, fontSize: 20, lineHeight: 27, fontWeight: '800' },
  button: { minHeight: 52 },
});
