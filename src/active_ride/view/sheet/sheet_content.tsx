import { Text, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { useScreenValue } from '../../../toolkit/screen/screen_context';
import { useRideValue } from '../../ride_context';
import { navigationPhaseActive, rideCancelled } from '../../selectors';
import { fallbackDispatchTimeoutShown } from '../../truth/continuation';
import { driverInfo, isTrustedAssignment } from '../driver/driver_info';
import { DriverInfoCard } from '../driver/driver_info_card';
import { rideLook } from '../ride_look';
import { TripPlannerCard } from '../trip/trip_planner_card';
import { ContinuationPanel, useCustomPrice } from './continuation_panel';
import { CancelRideButton, ContactRow, PassengerExitButton, RideActionsRow, RideDetailsButton } from './sheet_actions';
import { SheetPayment } from './sheet_payment';
import { makeRoomForAction, type RideSheet } from './sheet_position';

export function SheetContent({ sheet }: { sheet: RideSheet }) {
  const { t } = useLanguagePreference();
  const { phase, isCancelled, isLive, offersChoices } = useRideValue((s) => ({
    phase: s.phase,
    isCancelled: rideCancelled(s),
    isLive: navigationPhaseActive(s),
    offersChoices: s.phase === 'searching' && fallbackDispatchTimeoutShown(s),
  }));
  const customPrice = useCustomPrice();
  if (offersChoices) return <ContinuationPanel customPrice={customPrice} />;

  // Until its fee is known, the screen stays.
  if (isCancelled) {
    return (
      <Text role="heading" accessibilityLiveRegion="polite" style={rideLook.title}>
        {t('rides.rating.rideCancelled')}
      </Text>
    );
  }

  const makeRoom = () => makeRoomForAction(sheet);
  return (
    <>
      {isLive && <Driver sheet={sheet} />}
      <SheetPayment />
      {isLive && (
        <>
          <TripPlannerCard onAction={makeRoom} />
          <PassengerExitButton />
          <ContactRow />
          <RideActionsRow onAction={makeRoom} />
        </>
      )}
      {phase === 'completed' ? <RideDetailsButton /> : phase !== 'in_progress' && <CancelRideButton />}
    </>
  );
}

function Driver({ sheet }: { sheet: RideSheet }) {
  const bottomPanelHeightPx = useScreenValue(sheet, (s) => s.panelHeight);
  const driver = useRideValue(driverInfo);
  const marks = useRideValue((s) => ({
    highlightPlate: s.phase === 'waiting',
    isTrustedAssignment: isTrustedAssignment(s),
  }));
  return (
    <View onLayout={({ nativeEvent }) => sheet.set({ driverCardHeight: Math.ceil(nativeEvent.layout.height) })}>
      <DriverInfoCard driver={driver} bottomPanelHeightPx={bottomPanelHeightPx} {...marks} />
    </View>
  );
}
