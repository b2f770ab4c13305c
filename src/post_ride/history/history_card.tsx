/*
 * Draws one ride of a passenger's history as a pressable panel. The same ride goes through
 * separate readings for a pilot receipt, the payment truth and the wait compensation, and each
 * adds its block only when it yields something. PaymentLines turns the payment truth into text, by
 * one path for a cancelled ride and another for a completed one. Amounts are only formatted here,
 * and a press hands the trimmed ride id to onOpen.
 */
import { memo } from 'react';
import { Pressable, Text, View } from 'react-native';
import { waitCompensationMessage } from '../../active_ride/cancellation/wait_compensation';
import { PilotFundingNotice } from '../../active_ride/view/pilot/pilot_funding_notice';
import { normalizedRideStatus, type Ride } from '../../core_api/endpoints/ride';
import { formatCurrencyAmount } from '../../localisation/exact_money';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import { formatBonusAmount } from '../../ride_request/payment/bonus_amount';
import { trimmed } from '../../toolkit/lenient_values';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { positiveAmount } from '../exact_money_text';
import { paper } from '../paper_styles';
import { parsePilotReceipt, passengerSplitFiatLabelKey } from '../receipt/receipt_read_model';
import { momentText, routeTexts, statusMeta } from '../ride_words';
import { StatusPill } from '../status_pill';
import {
  type PassengerHistoryPaymentTruth,
  parsePassengerHistoryPaymentTruth,
  passengerHistoryPaymentMethodLabelKey,
  passengerHistoryPaymentStatusLabelKey,
} from './payment_truth';

/**
 * passengerId must be the owner for whom the rides were read: with a different id both money
 * readings are null, and a finished ride shows the unavailable notice instead of its amounts.
 */
type Props = { ride: Ride; passengerId: string; onOpen: (rideId: string) => void };

/**
 * memo skips a card whose props are the same references as before, which saves parsing its payment
 * again while the list scrolls. That works only while the caller keeps onOpen stable.
 */
export const HistoryCard = memo(function HistoryCard({ ride, passengerId, onOpen }: Props) {
  const { t, language } = useLanguagePreference();
  // The owner is compared before the receipt is read, so another passenger's ride gives null
  // whatever its receipt holds.
  const pilot = ride.passenger_id === passengerId ? parsePilotReceipt(ride.payment_state?.receipt, ride) : null;
  // Null covers both figures that disagree and a ride that is still under way, so by itself it is
  // no reason for a warning.
  const truth = parsePassengerHistoryPaymentTruth(ride, passengerId);
  const isFinished = ['completed', 'cancelled'].includes(normalizedRideStatus(ride.status));
  // Told as the ride is cancelled too, but the app may have ended at that moment.
  const fee = waitCompensationMessage(ride.paid_wait_cancel_bonus_compensation);
  const { pickup, dropoff } = routeTexts(ride, t);
  // The unavailable notice needs a finished ride and both money readings null. The receipt hint is
  // dropped only for a cancelled release; with a null truth the status is undefined, so a finished
  // ride still gets the hint.
  return (
    <Pressable role="button" onPress={() => onOpen(trimmed(ride.id))} style={({ pressed }) => pressed && paper.pressed}>
      <OrvaPanel>
        <View>
          <View style={paper.line}>
            <Text style={[orvaText.title, paper.grow]}>{t('rides.status.ride')}</Text>
            <StatusPill capitalised {...statusMeta(ride.status, t)} />
          </View>
          <Text style={orvaText.detail}>{trimmed(ride.id) || '-'}</Text>
          <Text style={orvaText.detail}>{momentText(ride.created_at, language)}</Text>
        </View>
        {pilot && <PilotFundingNotice paymentState={pilot} />}
        {truth && <PaymentLines truth={truth} />}
        {fee && <Text style={paper.warning}>{fillText(t(fee.body), fee.values)}</Text>}
        {isFinished && !truth && !pilot && (
          <Text style={paper.warning}>{t('rides.receipt.backendReceiptUnavailable')}</Text>
        )}
        <View style={paper.box}>
          <Text numberOfLines={2} style={orvaText.body}>
            {fillText(t('rides.from'), { address: pickup })}
          </Text>
          <Text numberOfLines={2} style={orvaText.body}>
            {fillText(t('rides.to'), { address: dropoff })}
          </Text>
        </View>
        {isFinished && truth?.status !== 'cancelled_release' && (
          <Text style={paper.kicker}>{t('rides.tapToViewReceipt')}</Text>
        )}
      </OrvaPanel>
    </Pressable>
  );
});

/**
 * The early return for a cancelled release also narrows the union, so the currency and fare fields
 * can be read only after it. A released amount of 0.0000 leaves just the notice.
 */
function PaymentLines({ truth }: { truth: PassengerHistoryPaymentTruth }) {
  const { t, language } = useLanguagePreference();
  if (truth.status === 'cancelled_release') {
    return (
      <>
        <Text style={paper.warning}>{t('rides.receipt.noCancelledPaymentReceipt')}</Text>
        {positiveAmount(truth.bonusReleasedAmount) && (
          <Text style={orvaText.body}>
            {fillText(t('payments.unusedBonusReleased'), { amount: formatBonusAmount(truth.bonusReleasedAmount) })}
          </Text>
        )}
      </>
    );
  }
  const money = (amount: string) => formatCurrencyAmount(amount, truth.currency, { language });
  // Null for a card and for cash that is not confirmed yet; the status line is then left out.
  const statusKey = passengerHistoryPaymentStatusLabelKey(truth);
  const fiatLabel = t(passengerSplitFiatLabelKey(truth.paymentMethod, truth.paymentMethodStatus));
  return (
    <>
      <View>
        <Text style={orvaText.label}>{t(passengerHistoryPaymentMethodLabelKey(truth.paymentMethod))}</Text>
        <Text style={orvaText.title}>{fillText(t('rides.rideFare'), { amount: money(truth.totalPayableAmount) })}</Text>
      </View>
      {truth.isSplitRide && (
        <View style={paper.box}>
          <Text style={paper.kicker}>{t('rides.splitRide')}</Text>
          <Text style={orvaText.body}>{`${fiatLabel} ${money(truth.nonBonusFiatAmount)}`}</Text>
          <Text style={orvaText.body}>
            {fillText(t('rides.bonusUsed'), { amount: formatBonusAmount(truth.passengerBonusDebit) })}
          </Text>
        </View>
      )}
      {statusKey !== null && (
        <Text style={truth.nonBonusFiatConfirmed ? paper.kicker : paper.warning}>{t(statusKey)}</Text>
      )}
    </>
  );
}
