import { useEffect, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useStore } from 'zustand';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { trimmed } from '../../toolkit/lenient_values';
import { useUnseen } from '../../toolkit/screen/just_changed';
import { useSplashCover } from '../../toolkit/screen/splash_cover';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaScreen, orvaPageContent } from '../../visual_kit/page';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { paper } from '../paper_styles';
import { PassengerPhoneTransferSettlementCard, SettlementRoom } from '../transfer/settlement_card';
import { type ShownTransfer, usePassengerPhoneTransferSettlement } from '../transfer/use_settlement';
import { createRating } from './rating';
import { CashGate, Stars, TrustPanel } from './rating_parts';
import { canSubmit, offersWayHome, type RatingState, returnDelayMs, rideStage } from './rating_rules';

type Props = PassengerScreenProps<'PassengerRatingScreen'>;

export const PassengerRatingScreen = (props: Props) => <RatingOfRide key={props.route.params?.rideId} {...props} />;

function RatingOfRide({ route, navigation }: Props) {
  const { t } = useLanguagePreference();
  const passengerId = trimmed(route.params?.passengerId);
  const [rating] = useState(() =>
    createRating(route.params ?? {}, () =>
      navigation.reset({ index: 0, routes: [{ name: 'Home', params: passengerId ? { passengerId } : undefined }] }),
    ),
  );
  useEffect(() => rating.start(), [rating]);
  const state = useStore(rating.store);
  const { rideId, ride, rated, error, relationshipResult } = state;
  const { cancelled, transferMode, cashGate } = rideStage(state);
  const transfer = usePassengerPhoneTransferSettlement(
    transferMode ? rideId : '',
    ride?.country_code,
    passengerId || ride?.passenger_id,
  );

  // The receipt has a settlement of its own, which may have reported the transfer meanwhile.
  const { refresh } = transfer;
  const [isAway, setAway] = useState(false);
  useEffect(() => {
    if (!isAway) return;
    return navigation.addListener('focus', () => {
      setAway(false);
      void refresh();
    });
  }, [isAway, navigation, refresh]);

  // A rating may arrive while the receipt is being read; going home would take that away.
  const delayMs = isAway ? null : returnDelayMs(state, transfer.settlement);
  useEffect(() => {
    if (delayMs === null) return;
    const timer = setTimeout(rating.goHome, delayMs);
    return () => clearTimeout(timer);
  }, [delayMs, rating]);
  const openReceipt = () => {
    setAway(true);
    navigation.navigate('PassengerReceiptScreen', { rideId });
  };

  const asksForStars = !cancelled && !cashGate && !rated;
  // The page comes by itself, and a reported transfer takes more room: nobody may give five stars unseen.
  const unseen = useUnseen(`${asksForStars} ${transfer.settlement?.state}`);
  const closesOnTap = rated && !transferMode;
  const card = (
    <OrvaPanel style={transferMode ? styles.tight : styles.card}>
      <Text accessibilityLiveRegion="polite" style={[paper.kicker, paper.centred]}>
        {t(cancelled ? 'rides.rating.rideCancelled' : 'rides.rating.rideCompleted')}
      </Text>
      {!transferMode && !cashGate && <Titles state={state} />}
      {cashGate && <CashGate rating={rating} state={state} />}
      {transferMode && <TransferPart transfer={transfer} onOpenDetails={openReceipt} />}
      {closesOnTap && <Text style={[orvaText.detail, paper.centred]}>{t('rides.rating.tapAnywhereClose')}</Text>}
      {rated && relationshipResult !== null && (
        <Text accessibilityLiveRegion="polite" style={[orvaText.accent, paper.centred]}>
          {t(relationshipResult)}
        </Text>
      )}
      {asksForStars && (
        <>
          <Stars rating={rating} state={state} small={transferMode} />
          <TrustPanel rating={rating} state={state} />
        </>
      )}
      {error && (
        <Text role="alert" accessibilityLiveRegion="assertive" style={[paper.failure, paper.centred]}>
          {error(t)}
        </Text>
      )}
      {asksForStars && (
        <OrvaButton
          label={t('rides.rating.submit')}
          busy={state.submitting}
          disabled={!canSubmit(state) && !state.submitting}
          onPress={rating.submit}
          style={unseen}
        />
      )}
      {cashGate && <Text style={[paper.warning, paper.centred]}>{t('rides.rating.passengerExitReminder')}</Text>}
      {!cashGate && !rated && <OrvaButton tone="quiet" label={t('rides.rating.viewReceipt')} onPress={openReceipt} />}
      {offersWayHome(state) && (
        <OrvaButton tone="quiet" label={t('phoneTransfer.continueHome')} onPress={rating.goHome} />
      )}
    </OrvaPanel>
  );

  return (
    <OrvaScreen>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.page}>
        {closesOnTap ? (
          <Pressable role="button" onPress={rating.goHome} style={[orvaPageContent, styles.middle]}>
            {card}
          </Pressable>
        ) : (
          <View style={[orvaPageContent, !transferMode && styles.middle]}>{card}</View>
        )}
      </ScrollView>
    </OrvaScreen>
  );
}

function Titles({ state }: { state: RatingState }) {
  const { t } = useLanguagePreference();
  const { cancelled } = rideStage(state);
  const whenCompleted = state.rated ? 'rides.rating.thanksTitle' : 'rides.rating.title';
  return (
    <>
      <Text role="heading" accessibilityLiveRegion="polite" style={[paper.heading, paper.centred]}>
        {t(cancelled ? 'rides.rating.rideCancelled' : whenCompleted)}
      </Text>
      {(cancelled || !state.rated) && (
        <Text style={[orvaText.detail, paper.centred]}>
          {t(cancelled ? 'rides.rating.cancelledSubtitle' : 'rides.rating.subtitle')}
        </Text>
      )}
    </>
  );
}

function TransferPart({ transfer, onOpenDetails }: { transfer: ShownTransfer; onOpenDetails: () => void }) {
  const { t } = useLanguagePreference();
  const { settlement, submitting, errorCode, loading } = transfer;
  // What comes moves the page's buttons.
  useSplashCover(loading && !settlement);
  if (settlement) {
    return (
      <PassengerPhoneTransferSettlementCard
        compact
        settlement={settlement}
        submitting={submitting}
        errorCode={errorCode}
        onReportSent={transfer.reportSent}
        onRefresh={transfer.refresh}
      />
    );
  }
  if (!loading && !errorCode) return null;
  return (
    <SettlementRoom>
      <Text style={[paper.warning, paper.centred]}>{t('phoneTransfer.unresolvedRatingReminder')}</Text>
      <OrvaButton tone="quiet" label={t('phoneTransfer.openDetails')} onPress={onOpenDetails} />
    </SettlementRoom>
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1 },
  middle: { flexGrow: 1, justifyContent: 'center' },
  card: { padding: 18, gap: 12 },
  tight: { padding: 10, gap: 8 },
});
