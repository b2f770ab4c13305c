/*
 * Reads a ride together with its receipt and settles on one page for the outcome. After loading
 * and failure, the reply is tried as a company-funded receipt, then as an ordinary one, and what
 * neither parser accepts ends in a notice that the receipt is unavailable. A completed phone
 * transfer adds its settlement part to the ordinary page and to that notice alike, so the
 * passenger can still deal with the payment. The hooks stand before the first early return because
 * React needs them in the same order on each render.
 */
import { useCallback, useEffect } from 'react';
import { Text } from 'react-native';
import { PilotFundingNotice } from '../../active_ride/view/pilot/pilot_funding_notice';
import { normalizedRideStatus, type Ride } from '../../core_api/endpoints/ride';
import { failureText } from '../../localisation/failure_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { trimmed } from '../../toolkit/lenient_values';
import { useServerRead } from '../../toolkit/screen/use_server_read';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaLoading, OrvaLoadingScreen, OrvaPage } from '../../visual_kit/page';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { paper } from '../paper_styles';
import { lowerWord } from '../ride_words';
import { PassengerPhoneTransferSettlementCard } from '../transfer/settlement_card';
import { usePassengerPhoneTransferSettlement } from '../transfer/use_settlement';
import { ReceiptCards } from './receipt_parts';
import { parsePassengerReceiptReadModel, parsePilotReceipt } from './receipt_read_model';
import { readReceipt } from './receipt_reads';

export function PassengerReceiptScreen({ route, navigation }: PassengerScreenProps<'PassengerReceiptScreen'>) {
  const { t, language } = useLanguagePreference();
  const rideId = trimmed(route.params?.rideId);
  // The callback keeps its identity while rideId stays the same, so useServerRead isn't handed a
  // new reader on each render.
  const { value, loading, failure, load } = useServerRead(useCallback(() => readReceipt(rideId), [rideId]));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the server may word a line's label in the passenger's language.
  useEffect(() => void load(), [load, language]);
  if (loading) return <OrvaLoadingScreen text={t('rides.receipt.loading')} />;
  // This is reached when the ride itself couldn't be read. If just the receipt fails, readReceipt
  // still returns the ride with a null reply, and the code further down handles it.
  if (failure || !value) {
    const text = failureText(failure?.error, t('rides.receipt.loadFailed'), language);
    return (
      <OrvaPage>
        <Unavailable text={text} onRetry={load} onBack={navigation.goBack} />
      </OrvaPage>
    );
  }

  const { ride, reply } = value;
  const pilot = parsePilotReceipt(reply, ride);
  // A company-funded ride leaves nothing for the passenger to pay, so this page ends here without
  // fare cards or transfer part.
  if (pilot) {
    return (
      <OrvaPage plain>
        <PilotFundingNotice paymentState={pilot} />
        <OrvaButton tone="quiet" label={t('pilot.back')} onPress={navigation.goBack} />
      </OrvaPage>
    );
  }

  const status = normalizedRideStatus(ride.status);
  // Gets the normalised status, unlike parsePilotReceipt, which looks at the status as it stands
  // on the ride.
  const receipt = parsePassengerReceiptReadModel(reply, { rideId, passengerId: ride.passenger_id, rideStatus: status });
  // A transfer has a read model of its own, and must stay within reach when the receipt is refused.
  const isTransfer = status === 'completed' && lowerWord((receipt ?? ride).payment_method) === 'phone_transfer';
  // Built once and placed in one of the two branches below; when it is false, React renders
  // nothing for it.
  const transfer = isTransfer && <TransferPart rideId={rideId} ride={ride} />;
  // Retry is offered when readReceipt kept a failure that may pass. A reply that arrived but was
  // refused gets a fixed text without retry, worded differently for a cancelled ride.
  if (!receipt) {
    const isCancelled = status === 'cancelled';
    const nothing = isCancelled ? 'rides.receipt.noCancelledPaymentReceipt' : 'rides.receipt.backendReceiptUnavailable';
    return (
      <OrvaPage>
        {value.failure ? (
          <Unavailable
            text={failureText(value.failure, t('rides.receipt.loadFailed'), language)}
            onRetry={load}
            onBack={navigation.goBack}
          />
        ) : (
          <Unavailable text={t(nothing)} onBack={navigation.goBack} />
        )}
        {transfer}
      </OrvaPage>
    );
  }
  return (
    <OrvaPage>
      <ReceiptCards receipt={receipt} ride={ride} rideId={rideId}>
        {transfer}
      </ReceiptCards>
      <OrvaButton tone="quiet" label={t('rides.back')} onPress={navigation.goBack} />
    </OrvaPage>
  );
}

/**
 * Passing onRetry does two things: it adds the retry button and turns the back button quiet, so
 * that one button stands out.
 */
function Unavailable({ text, onRetry, onBack }: { text: string; onRetry?: () => void; onBack: () => void }) {
  const { t } = useLanguagePreference();
  return (
    <OrvaPanel>
      <Text role="heading" style={orvaText.section}>
        {t('rides.receipt.unavailable')}
      </Text>
      <Text style={orvaText.detail}>{text}</Text>
      {onRetry && <OrvaButton label={t('payments.retry')} onPress={onRetry} />}
      <OrvaButton tone={onRetry ? 'quiet' : undefined} label={t('rides.goBack')} onPress={onBack} />
    </OrvaPanel>
  );
}

/**
 * The settlement hook lives in a component of its own so that it runs just for completed phone
 * transfers; the screen can't call it conditionally.
 */
function TransferPart({ rideId, ride }: { rideId: string; ride: Ride }) {
  const { t } = useLanguagePreference();
  const { settlement, loading, submitting, errorCode, refresh, reportSent } = usePassengerPhoneTransferSettlement(
    rideId,
    ride.country_code,
    ride.passenger_id,
  );
  // Tested before loading, so a settlement already at hand stays visible, with its submitting and
  // error states, while a refresh runs.
  if (settlement) {
    return (
      <PassengerPhoneTransferSettlementCard
        settlement={settlement}
        submitting={submitting}
        errorCode={errorCode}
        onReportSent={reportSent}
        onRefresh={refresh}
      />
    );
  }
  return (
    <OrvaPanel>
      {loading ? (
        <OrvaLoading text={t('phoneTransfer.loadingDetails')} />
      ) : (
        <>
          <Text role="alert" accessibilityLiveRegion="assertive" style={paper.warning}>
            {t('phoneTransfer.detailsUnavailable')}
          </Text>
          <OrvaButton tone="quiet" label={t('phoneTransfer.refresh')} onPress={refresh} />
        </>
      )}
    </OrvaPanel>
  );
}
