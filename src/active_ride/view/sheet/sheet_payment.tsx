import { StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { orvaTheme, rideColors } from '../../../visual_kit/theme';
import { useRideValue } from '../../ride_context';
import { navigationPhaseActive } from '../../selectors';
import { PilotFundingNotice } from '../pilot/pilot_funding_notice';
import { rideLook } from '../ride_look';
import { splitPaymentTexts } from './payment_lines';

export function SheetPayment() {
  const { language } = useLanguagePreference();
  const { bonusPayment, isLive, isOver } = useRideValue((s) => ({
    bonusPayment: s.rideRecord?.payment_state ?? s.rideRecord?.bonus_payment,
    isLive: navigationPhaseActive(s),
    isOver: s.phase === 'completed',
  }));
  const split = splitPaymentTexts(bonusPayment, language);
  return (
    <>
      <PilotFundingNotice paymentState={bonusPayment} />
      {isLive && split && !split.isPilotFunded && <Line text={split.methodLine} />}
      {isOver && split && <SplitPaymentCard split={split} />}
    </>
  );
}

function SplitPaymentCard({ split }: { split: NonNullable<ReturnType<typeof splitPaymentTexts>> }) {
  const { t } = useLanguagePreference();
  return (
    <View style={[rideLook.panel, styles.card]}>
      <Text role="heading" style={rideLook.title}>
        {t('payments.splitRidePayment')}
      </Text>
      {split.reconsentRequired && <Text style={styles.warning}>{t('home.bonusReconsentRequired')}</Text>}
      <Text style={rideLook.body}>{split.instruction}</Text>
      {split.remainderText !== null && (
        <View style={styles.box}>
          <Text style={rideLook.caption}>{split.remainderLabel}</Text>
          <Text style={styles.remainder}>{split.remainderText}</Text>
        </View>
      )}
      {split.bonusText !== null && (
        <View style={styles.box}>
          <Text style={rideLook.body}>{split.bonusLabel}</Text>
          <Text style={styles.bonus}>{split.bonusText}</Text>
        </View>
      )}
      <Line text={split.methodLine} />
      <Line text={split.releasedLine} />
    </View>
  );
}

const Line = ({ text }: { text: string | null }) => text !== null && <Text style={rideLook.accent}>{text}</Text>;

const styles = StyleSheet.create({
  card: { gap: 8 },
  warning: { color: '#facc15', fontSize: 14, lineHeight: 19, fontWeight: '700' },
  box: { gap: 2, padding: 10, borderRadius: orvaTheme.radius.sm, backgroundColor: rideColors.surface },
  remainder: { color: orvaTheme.textStrong, fontSize: 24, lineHeight: 30, fontWeight: '800' },
  bonus: { color: orvaTheme.accentStrong, fontSize: 18, lineHeight: 23, fontWeight: '800' },
});
