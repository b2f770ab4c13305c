import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { isPassengerCapabilityAllowed } from '../../core_api/capability_policy';
import type { RideClass } from '../../core_api/ride_create_result';
import { useLanguagePreference } from '../../localisation/language_preference';
import { FittingText } from '../../platform/fitting_text';
import { untouchable, useJustChanged } from '../../toolkit/screen/just_changed';
import { orvaTheme } from '../../visual_kit/theme';
import type { RidePriceTable, RideTypeAvailability } from '../records';
import { BonusSection } from './bonus_section';
import type { BonusSectionInputs } from './bonus_section_state';
import { type PaymentInputs, PaymentMethodSelector } from './payment_method_selector';
import { Reservation, type ReservationInputs } from './reservation';
import { RideClassCards } from './ride_class_cards';
import { SheetBody } from './sheet_body';
import { SheetButton, sheetCard } from './sheet_controls';
import { type TripInputs, TripPlanner } from './trip_planner';
import { TrustedDriverRouteEntry } from './trusted_driver_route_entry';

export type RoutePreviewInputs = PaymentInputs &
  BonusSectionInputs &
  ReservationInputs &
  TripInputs & {
    /** A ride is being created, or it isn't known whether one was. */
    interactionLocked?: boolean;
    /** The request can't be given up either. */
    resetLocked?: boolean;
    /** One line under the request button: why it is off, or how far the ride goes. */
    requestHint?: string | null;
    rideTypeAvailability?: RideTypeAvailability | null;
    selectedRideType?: RideClass;
    onSelectRideType?: (rideClass: RideClass) => void;
    /** A text to show. */
    rideCreateFailure?: string | null;
    rideCreateRecoveryBusy?: boolean;
    onRideCreateRecoveryPress?: () => void;
    /** A text to show. */
    routeError?: string | null;
    onRetryRoute?: () => void;
    pilotContent?: ReactNode;
    pilotSelected?: boolean;
    trustedDriverAvailable?: boolean;
    trustedDriverLoading?: boolean;
    trustedDriverSelected?: boolean;
    trustedDriverUnavailableHint?: string | null;
    onTrustedDriverPress?: () => void;
  };

/** Everything the passenger decides before requesting the ride. Each choice goes to the home screen, which may refuse. */
export function PassengerRoutePreviewSheet(
  inputs: RoutePreviewInputs & {
    primaryEnabled: boolean;
    primaryPressHandler?: () => void;
    pricingByRideType: RidePriceTable;
    loadingRow: string | null;
    bottomInset: number;
  },
) {
  const { t } = useLanguagePreference();
  const { interactionLocked: locked = false, selectedRideType = 'ECONOMY', pricingByRideType } = inputs;
  // The loading line stands at the end of the body, out of sight: the button shows that it only waits.
  const isWaiting = !inputs.primaryEnabled && (!!inputs.loadingRow || (locked && !inputs.rideCreateFailure));
  // Who presses on while it waits would order at a price that has only just come.
  const isUnseen = useJustChanged(String(isWaiting));
  return (
    <>
      <View style={styles.head}>
        <View>
          <SheetButton
            variant="primary"
            label={t(inputs.reservationMode === 'reservation' ? 'home.reserveAction' : 'home.requestAction')}
            disabled={!inputs.primaryEnabled}
            busy={isWaiting}
            onPress={inputs.primaryPressHandler}
            style={isUnseen && untouchable}
          />
          <RequestHint text={inputs.requestHint} />
        </View>
        {!!inputs.rideCreateFailure && (
          <FailureRow
            text={inputs.rideCreateFailure}
            action={t(inputs.rideCreateRecoveryBusy ? 'home.checking' : 'payments.retry')}
            busy={inputs.rideCreateRecoveryBusy}
            onPress={inputs.onRideCreateRecoveryPress}
          />
        )}
        {!!inputs.routeError && (
          <FailureRow
            text={inputs.routeError}
            action={t('home.retryRoute')}
            disabled={locked}
            onPress={inputs.onRetryRoute}
          />
        )}
      </View>
      <SheetBody bottomInset={inputs.bottomInset}>
        <TrustedDriverRouteEntry
          verified={!inputs.passengerSummary || isPassengerCapabilityAllowed(inputs.passengerSummary, 'trusted_driver')}
          available={inputs.trustedDriverAvailable}
          loading={inputs.trustedDriverLoading}
          selected={inputs.trustedDriverSelected ?? false}
          unavailableHint={inputs.trustedDriverUnavailableHint}
          onPress={() => {
            if (!locked) inputs.onTrustedDriverPress?.();
          }}
        />
        <RideClassCards
          prices={pricingByRideType}
          availability={inputs.rideTypeAvailability}
          selected={selectedRideType}
          locked={locked}
          onSelect={inputs.onSelectRideType}
        />
        <PaymentMethodSelector
          paymentMethod={inputs.paymentMethod}
          paymentMethodCatalog={inputs.paymentMethodCatalog}
          paymentMethodCatalogLoading={inputs.paymentMethodCatalogLoading}
          paymentMethodCatalogError={inputs.paymentMethodCatalogError}
          onSelectPaymentMethod={inputs.onSelectPaymentMethod}
          onRefreshPaymentMethodCatalog={inputs.onRefreshPaymentMethodCatalog}
          locked={locked}
        />
        {inputs.pilotContent}
        {!inputs.pilotSelected && (
          <BonusSection
            bonusPreview={inputs.bonusPreview}
            bonusPreviewLoading={inputs.bonusPreviewLoading}
            bonusPreviewError={inputs.bonusPreviewError}
            bonusAuthReady={inputs.bonusAuthReady}
            bonusAuthenticated={inputs.bonusAuthenticated}
            bonusSplitSelected={inputs.bonusSplitSelected}
            passengerSummary={inputs.passengerSummary}
            onToggleBonusSplit={inputs.onToggleBonusSplit}
            onContinueWithoutBonus={inputs.onContinueWithoutBonus}
            onRefreshBonusPreview={inputs.onRefreshBonusPreview}
            currency={pricingByRideType[selectedRideType]?.currency ?? ''}
            locked={locked}
          />
        )}
        <Reservation
          reservationMode={inputs.reservationMode}
          reservationScheduledLabel={inputs.reservationScheduledLabel}
          reservationPickerOptions={inputs.reservationPickerOptions}
          reservationPickerValue={inputs.reservationPickerValue}
          onSelectReservationMode={inputs.onSelectReservationMode}
          onSelectReservationPickerValue={inputs.onSelectReservationPickerValue}
          locked={locked}
        />
        <TripPlanner
          pickupText={inputs.pickupText}
          destinationText={inputs.destinationText}
          stopText={inputs.stopText}
          distanceText={inputs.distanceText}
          etaText={inputs.etaText}
          stopDistanceText={inputs.stopDistanceText}
          stopEtaText={inputs.stopEtaText}
          onAddStopPress={inputs.onAddStopPress}
          onCancelStopPress={inputs.onCancelStopPress}
          onChangeDestinationPress={inputs.onChangeDestinationPress}
          onReset={inputs.onReset}
          locked={locked}
          resetLocked={inputs.resetLocked ?? locked}
        />
        {inputs.loadingRow && (
          <View style={styles.loading} aria-live="polite" collapsable={false}>
            <ActivityIndicator size="small" color={orvaTheme.accent} aria-hidden />
            <Text style={styles.loadingText}>{inputs.loadingRow}</Text>
          </View>
        )}
      </SheetBody>
    </>
  );
}

/** Without a text a blank holds the line's height, at any size of letters. */
function RequestHint({ text }: { text?: string | null }) {
  return (
    <View aria-live="polite" collapsable={false}>
      <FittingText smallest={0.8} maxFontSizeMultiplier={1.3} accessible={!!text} style={styles.hint}>
        {text || '\u00A0'}
      </FittingText>
    </View>
  );
}

function FailureRow({
  text,
  action,
  busy = false,
  disabled = false,
  onPress,
}: {
  text: string;
  action: string;
  busy?: boolean;
  disabled?: boolean;
  onPress?: () => void;
}) {
  return (
    <View style={styles.failure}>
      <Text role="alert" accessibilityLiveRegion="assertive" style={styles.failureText}>
        {text}
      </Text>
      <SheetButton label={action} busy={busy} disabled={busy || disabled} onPress={onPress} />
    </View>
  );
}

const styles = StyleSheet.create({
  head: { gap: 6, paddingHorizontal: 16, paddingBottom: 6 },
  // Handle, button and this line fill what a collapsed sheet shows above the system's bar.
  hint: {
    marginTop: 4,
    color: orvaTheme.textSecondary,
    fontSize: 13,
    lineHeight: 17,
    fontWeight: '600',
    textAlign: 'center',
  },
  failure: {
    ...sheetCard,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 10,
    paddingLeft: 12,
    paddingRight: 8,
    paddingVertical: 8,
    borderColor: 'rgba(255, 107, 114, 0.6)',
  },
  // With large letters the button goes below the text.
  failureText: {
    flexGrow: 1,
    flexShrink: 1,
    flexBasis: 160,
    color: orvaTheme.text,
    fontSize: 14,
    lineHeight: 19,
    fontWeight: '600',
  },
  loading: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 10, paddingVertical: 6 },
  loadingText: { color: orvaTheme.textSecondary, fontSize: 14, lineHeight: 19 },
});
