import { Text } from 'react-native';
import { PilotFundingNotice } from '../../active_ride/view/pilot/pilot_funding_notice';
import { failureText } from '../../core_api/api_failure';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { type Fields, trimmed } from '../../toolkit/lenient_values';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaLoading, OrvaLoadingScreen, OrvaPage } from '../../visual_kit/page';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { paper } from '../paper_styles';
import { isSentence, lowerWord, normalizedRideStatus } from '../ride_words';
import { PassengerPhoneTransferSettlementCard } from '../transfer/settlement_card';
import { usePassengerPhoneTransferSettlement } from '../transfer/use_settlement';
import { ReceiptCards } from './receipt_parts';
import { parsePassengerReceiptReadModel, parsePilotReceipt } from './receipt_read_model';
import { useReceipt } from './use_receipt';

export function PassengerReceiptScreen({ route, navigation }: PassengerScreenProps<'PassengerReceiptScreen'>) {
  const { t, language } = useLanguagePreference();
  const rideId = trimmed(route.params?.rideId);
  const read = useReceipt(rideId, language);
  if (read.status === 'loading') return <OrvaLoadingScreen text={t('rides.receipt.loading')} />;
  if (read.status === 'failed') {
    const message = failureText(read.failure, '');
    return (
      <OrvaPage>
        <Unavailable text={isSentence(message) ? message : t('rides.receipt.loadFailed')} onBack={navigation.goBack} />
      </OrvaPage>
    );
  }

  const { ride, reply } = read;
  const pilot = parsePilotReceipt(reply, ride);
  if (pilot) {
    return (
      <OrvaPage plain>
        <PilotFundingNotice paymentState={pilot} />
        <OrvaButton tone="quiet" label={t('pilot.back')} onPress={navigation.goBack} />
      </OrvaPage>
    );
  }

  const status = normalizedRideStatus(ride.status);
  const receipt = parsePassengerReceiptReadModel(reply, { rideId, passengerId: ride.passenger_id, rideStatus: status });
  // A transfer has a read model of its own, and must stay within reach when the receipt is refused.
  const isTransfer = status === 'completed' && lowerWord((receipt ?? ride).payment_method) === 'phone_transfer';
  const transfer = isTransfer && <TransferPart rideId={rideId} ride={ride} />;
  if (!receipt) {
    const isCancelled = status === 'cancelled';
    return (
      <OrvaPage>
        <Unavailable
          text={t(isCancelled ? 'rides.receipt.noCancelledPaymentReceipt' : 'rides.receipt.backendReceiptUnavailable')}
          onBack={navigation.goBack}
        />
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

function Unavailable({ text, onBack }: { text: string; onBack: () => void }) {
  const { t } = useLanguagePreference();
  return (
    <OrvaPanel>
      <Text role="heading" style={orvaText.section}>
        {t('rides.receipt.unavailable')}
      </Text>
      <Text style={orvaText.detail}>{text}</Text>
      <OrvaButton label={t('rides.goBack')} onPress={onBack} />
    </OrvaPanel>
  );
}

function TransferPart({ rideId, ride }: { rideId: string; ride: Fields }) {
  const { t } = useLanguagePreference();
  const { settlement, loading, submitting, errorCode, refresh, reportSent } = usePassengerPhoneTransferSettlement(
    rideId,
    ride.country_code,
    ride.passenger_id,
  );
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
          <Text role="alert" style={paper.warning}>
            {t('phoneTransfer.detailsUnavailable')}
          </Text>
          <OrvaButton tone="quiet" label={t('phoneTransfer.refresh')} onPress={refresh} />
        </>
      )}
    </OrvaPanel>
  );
}
