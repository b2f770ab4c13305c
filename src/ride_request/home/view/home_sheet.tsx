/*
 * Shows the bottom sheet of the home screen, or the driver search card once a ride has been handed
 * over to the search. Selectors derive the sheet's values from the home store, and its presses go
 * to flows that work on that same home. The pilot order runs beside both views: its result is
 * written into the store, and the card inside the sheet reads it from there. While a request is
 * held, the values taken from it replace the current ones.
 */
import { useCallback, useLayoutEffect, useMemo } from 'react';
import { refreshInbox, useInboxUnreadStore } from '../../../communication/inbox/inbox_unread_store';
import { serverNow } from '../../../core_api/server_clock';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { PassengerDriverSearchWindowCard } from '../../cards/driver_search_window_card';
import { type PilotChoice, usePilotOrder } from '../../cards/pilot_order';
import { PilotOrderCard } from '../../cards/pilot_order_card';
import { HomeBottomSheet } from '../../sheets/home_bottom_sheet';
import { recordSheetHeight, recordSheetSnapStart } from '../flows/camera';
import { changePreviewDestination } from '../flows/destination';
import { recoverLocation } from '../flows/location';
import { requireCapability } from '../flows/notices';
import { continueWithoutBonus, retryBonusPreview, toggleBonusSplit } from '../flows/order/bonus';
import { confirmHomePrimaryAction } from '../flows/order/create';
import { cancelRequest, endSearchWindow, retryRideCreateRecovery } from '../flows/order/create_recovery';
import {
  applyReservationPickerChoice,
  pressTrustedDriver,
  selectReservationMode,
  selectRideType,
} from '../flows/order/options';
import { loadPaymentMethodCatalog, selectPaymentMethod } from '../flows/order/payment';
import { reopenPickup } from '../flows/pickup';
import { retryRoute } from '../flows/route_preview';
import { cancelStop, startAddStop } from '../flows/stop';
import type { Home } from '../home';
import { buildReservationPickerOptions, reservationPickerValue } from '../rules/reservation_time';
import {
  isCreateInteractionLocked,
  isPreview,
  offersToContinueWithoutBonus,
  routeIdentity,
  searchHandoffVisible,
  summaryOf,
} from '../selectors';
import { heldRequest, heldRequestValues, pilotOf, sheetValues } from '../sheet_values';
import { useHome, useHomeValue } from './home_context';

/**
 * Binds the flows to one home. Choices that alter the order go through a lock check, while
 * navigation, height reports, cancelling and recovery don't.
 */
function sheetControls(home: Home) {
  const { navigate } = home.navigation;
  // Read when the controls are built, so the wallet and the reservations screen get the same id.
  const { passengerId } = home.get();
  /** Asked at the press itself, which may come before the sheet was drawn locked. */
  const unlessLocked =
    <Choice extends unknown[]>(act: (home: Home, ...choice: Choice) => unknown) =>
    (...choice: Choice) =>
      !isCreateInteractionLocked(home.get()) && act(home, ...choice);
  // Drops whatever the press passes in, such as its event, so that it can't land in a flow's
  // parameters, and drops the result too.
  const press = (act: (home: Home) => unknown) => () => void unlessLocked(act)();
  return {
    onConfirm: () => confirmHomePrimaryAction(home),
    onEditPickup: () => reopenPickup(home),
    onLocationRecoveryPress: () => void recoverLocation(home),
    onMenuPress: () => navigate('Menu'),
    onWalletPress: () => navigate('WalletScreen', { passengerId }),
    // The refresh isn't awaited: the inbox opens at once while it goes on.
    onInboxPress() {
      void refreshInbox();
      navigate('PassengerInboxScreen');
    },
    // Without a summary the screen opens unasked; with one, requireCapability must agree first.
    onReservationsPress() {
      // That screen says itself what it couldn't read.
      if (!summaryOf(home.get()) || requireCapability(home, 'reservation'))
        navigate('MyReservationsScreen', { passengerId });
    },
    onAddStopPress: press(startAddStop),
    onCancelStopPress: press(cancelStop),
    onChangeDestinationPress: press(changePreviewDestination),
    onSelectRideType: unlessLocked(selectRideType),
    onSelectPaymentMethod: unlessLocked(selectPaymentMethod),
    onRefreshPaymentMethodCatalog: press(loadPaymentMethodCatalog),
    onToggleBonusSplit: press(toggleBonusSplit),
    onContinueWithoutBonus: press(continueWithoutBonus),
    onRefreshBonusPreview: press(retryBonusPreview),
    onTrustedDriverPress: press(pressTrustedDriver),
    onSelectReservationMode: unlessLocked(selectReservationMode),
    onSelectReservationPickerValue: unlessLocked(applyReservationPickerChoice),
    onRetryRoute: press(retryRoute),
    // Outside the lock, so that cancelling and recovering can still be started while the order's
    // choices are locked.
    onReset: () => void cancelRequest(home),
    onRideCreateRecoveryPress: () => void retryRideCreateRecovery(home),
    onHeightChange: (height: number) => recordSheetHeight(home, height),
    onSnapWillChange: (height: number) => recordSheetSnapStart(home, height),
    onSnapHeightChange: (height: number) => recordSheetHeight(home, height),
  };
}

/**
 * PilotOrder stands outside the switch, so changing between the sheet and the search card doesn't
 * remount it and lose what its hook keeps.
 */
export function HomeSheet() {
  const home = useHome();
  // Null both before the handoff and when there is no ride for it; either way the sheet is shown.
  const searchedRide = useHomeValue((s) => (searchHandoffVisible(s) ? s.searchWindowRide : null));
  const end = useCallback(() => void endSearchWindow(home), [home]);
  return (
    <>
      <PilotOrder />
      {searchedRide ? <PassengerDriverSearchWindowCard ride={searchedRide} onDeadlineElapsed={end} /> : <Sheet />}
    </>
  );
}

function Sheet() {
  const home = useHome();
  const { t } = useLanguagePreference();
  const values = useHomeValue(sheetValues);
  const held = useHomeValue(heldRequest);
  const reader = useHomeValue(({ language, context }) => ({ language, context }));
  const pickerValue = useHomeValue((s) => reservationPickerValue(s.reservationScheduledAt, serverNow()));
  const offersToGoOn = useHomeValue(offersToContinueWithoutBonus);
  const inboxUnreadCount = useInboxUnreadStore((inbox) => inbox.totalUnread);
  // The handlers are built once per home, so the sheet is given the same functions at each render.
  const controls = useMemo(() => sheetControls(home), [home]);
  const pickerOptions = useMemo(() => buildReservationPickerOptions(t), [t]);
  // The order of the props matters: what heldRequestValues returns comes last and wins over live
  // values of the same name. onContinueWithoutBonus has to follow the controls for the same
  // reason, or undefined couldn't take the handler away.
  return (
    <HomeBottomSheet
      {...controls}
      {...values}
      inboxUnreadCount={inboxUnreadCount}
      onContinueWithoutBonus={offersToGoOn ? controls.onContinueWithoutBonus : undefined}
      reservationPickerOptions={pickerOptions}
      reservationPickerValue={pickerValue}
      pilotContent={<PilotCard />}
      {...(held && heldRequestValues(reader, held))}
    />
  );
}

/** Draws nothing: it keeps the store's copy of the pilot order up to date. */
function PilotOrder() {
  const home = useHome();
  // The place joins country and city, so a change of either gives a new one; country MX without a
  // known city gives "MX:".
  const { identity, rideType, paymentMethod, place, isActive, choice } = useHomeValue((s) => ({
    identity: routeIdentity(s),
    rideType: s.rideType,
    paymentMethod: s.paymentMethod,
    place: `${s.screenCountryCode}:${s.context?.city_id ?? ''}`,
    isActive: isPreview(s),
    choice: s.pilotChoice,
  }));
  // A choice made while the order is locked is dropped, not kept for later.
  const keep = (pilotChoice: PilotChoice) => !isCreateInteractionLocked(home.get()) && home.set({ pilotChoice });
  const pilot = usePilotOrder(identity, rideType, paymentMethod, place, isActive, { choice, keep });
  // A layout effect runs before the paint, so the store has the new pilot by the time the frame is
  // shown.
  useLayoutEffect(() => home.set({ pilot }), [home, pilot]);
  return null;
}

/**
 * pilotOf settles between the held request and the store's current pilot. Both are read first,
 * whichever it picks, because hooks must run in the same order at each render.
 */
function PilotCard() {
  const isLocked = useHomeValue(isCreateInteractionLocked);
  const pilot = pilotOf(
    useHomeValue(heldRequest),
    useHomeValue((s) => s.pilot),
  );
  return pilot && <PilotOrderCard state={pilot} disabled={isLocked} />;
}
