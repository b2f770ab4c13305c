/*
 * Builds the lines of the funding notice from an untyped payment state and draws them as one card,
 * or draws nothing unless the funding is approved. Optional groups of lines are prepared first and
 * then spread into a fixed order, so the passenger's and the driver's notices share the same
 * beginning.
 */
import { Text, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { fieldsOf, trimmed } from '../../../toolkit/lenient_values';
import { pilotStyles } from './pilot_styles';

/**
 * Only null and undefined become a dash. A 0 stays "0", and a text such as "9.5000" keeps its
 * digits, since nothing is rounded or recalculated here.
 */
const amount = (value: unknown) => String(value ?? '—');

/** Who pays what of a ride that the pilot programme funds; nothing for any other ride. A driver reads their side too. */
export function PilotFundingNotice({ paymentState, driver = false }: { paymentState: unknown; driver?: boolean }) {
  const { t } = useLanguagePreference();
  const state = fieldsOf(paymentState);
  const funding = fieldsOf(state.pilot_funding);
  if (!funding.approved) return null;

  // The second field is read also when the first is blank, not just when it is missing.
  const currency = trimmed(state.currency) || trimmed(state.currency_code);
  const bonusLines = [
    `${t('pilot.autoBonus')}: ${amount(funding.bonus_amount)} Bonus = ${amount(funding.bonus_fiat)} ${currency}`,
    `${t('pilot.heldBonus')}: ${amount(funding.held_bonus)} Bonus`,
    ...(driver ? [t('pilot.protectedBonus')] : []),
  ];
  const driverLines = [
    `${t('pilot.driver')}: ${amount(funding.driver_entitlement)} ${currency}`,
    t(funding.driver_payment_received ? 'pilot.discharged' : 'pilot.pending'),
  ];
  // Bonus lines need the number 2 as the model version, and the driver's lines need the driver
  // flag. The passenger's amount is always written as 0, as the notice appears only for approved
  // funding.
  const lines = [
    `${t('pilot.fare')}: ${amount(funding.authoritative_fare)} ${currency}`,
    `${t('pilot.company')}: ${amount(funding.company_funded_amount)} ${currency}`,
    ...(funding.model_version === 2 ? bonusLines : []),
    `${t('pilot.payable')}: 0 ${currency}`,
    ...(driver ? driverLines : []),
  ];
  return (
    <View style={pilotStyles.card}>
      <Text role="heading" style={pilotStyles.title}>
        {t('pilot.funded')}
      </Text>
      {lines.map((line) => (
        <Text key={line} style={pilotStyles.line}>
          {line}
        </Text>
      ))}
    </View>
  );
}
