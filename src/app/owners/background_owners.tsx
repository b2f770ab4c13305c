/*
 * Mounts the components that work for the passenger independently of the screen shown, and joins
 * the verification popup to its store. They sit side by side and pass nothing to each other here;
 * each is told through `enabled` whether to run.
 */
import { useStore } from 'zustand';
import { isKelvoBuyer } from '../../core_api/edition_profile';
import { navigateSoon, passengerNavigationRef } from '../../navigation/passenger_navigation';
import { PassengerAuthorizationBenefitsPopup } from '../popups/authorization_benefits_popup';
import type { BenefitsCheck } from '../start/benefits_check';
import { PassengerActiveRidePrewarmOwner } from './active_ride_prewarm';
import { PassengerActiveRidePriorityGuard } from './active_ride_priority_guard';
import { PassengerAgentNotice } from './agent_notice_owner';
import { PassengerPushRuntimeOwner } from './push_runtime';
import { PassengerReservationRealtimeListener } from './reservation_listener';

/** What watches over the passenger across all screens. Each draws nothing but its own window. */
export function BackgroundOwners({ benefits }: { benefits: BenefitsCheck }) {
  // Outside the passenger edition four of the owners are switched off, while the ride priority
  // guard runs in both.
  const isPassengerEdition = !isKelvoBuyer();
  // Both values come from one state of the store, so the popup never shows the keys of another
  // moment than its visibility.
  const { visible, lockedKeys } = useStore(benefits.popup);

  // The popup is dismissed first, so that it doesn't stay over the verification screen.
  function openPassengerVerification(): void {
    benefits.dismissVerificationBenefits();
    navigateSoon(() => passengerNavigationRef.navigate('PassengerVerificationScreen'));
  }

  return (
    <>
      <PassengerActiveRidePrewarmOwner enabled={isPassengerEdition} />
      <PassengerPushRuntimeOwner enabled={isPassengerEdition} />
      <PassengerReservationRealtimeListener enabled={isPassengerEdition} />
      <PassengerActiveRidePriorityGuard enabled />
      <PassengerAgentNotice enabled={isPassengerEdition} />
      <PassengerAuthorizationBenefitsPopup
        visible={visible}
        capabilityKeys={lockedKeys}
        onDismiss={() => benefits.dismissVerificationBenefits()}
        onVerify={openPassengerVerification}
      />
    </>
  );
}
