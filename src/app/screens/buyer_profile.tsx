/*
 * Shows the buyer's profile in the marketplace's onboarding workspace and ties it to the app's
 * navigation. Leaving by the workspace's back, the footer or the phone's back button ends in the
 * same reset to `Home`. Settled writes come back through `onSettled`, where a placed order is
 * remembered in the owner's runtime.
 */
import { useEffectEvent, useLayoutEffect, useState } from 'react';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { useLanguagePreference } from '../../localisation/language_preference';
import { BuyerAddressMapPicker } from '../../marketplace/discovery/map/address_map_picker';
import { registrationLocationBinding } from '../../marketplace/discovery/map/registration_location';
import { OnboardingWorkspace } from '../../marketplace/onboarding/onboarding_workspace';
import { customerKelvo } from '../../marketplace/runtime/owner';
import { ShoppingFooter } from '../../marketplace/workspace/chrome/shopping_footer';
import { placedOrder } from '../../marketplace/workspace/store/settled_write';
import type { PassengerScreenProps } from '../../navigation/routes';
import { onBackButton } from '../../platform/back_button';

export default function BuyerProfileScreen({ navigation }: PassengerScreenProps<'PassengerProfileDetailsScreen'>) {
  const { language, t } = useLanguagePreference();
  // Passed as a function, so React calls it for the first render and the page keeps that one owner
  // afterwards.
  const [owner] = useState(customerKelvo);
  const here = registrationLocationBinding(useMobileAppContext());
  // A reset instead of a step back: the stack holds `Home` alone, whatever lay beneath the
  // profile.
  const toHome = () => navigation.reset({ index: 0, routes: [{ name: 'Home' }] });
  // An effect event sees the current `navigation` although the listener is registered once.
  // Returning false while another screen has the focus leaves the press to that one.
  const back = useEffectEvent(() => {
    if (!navigation.isFocused()) return false;
    toHome();
    return true;
  });
  // Ahead of the profile's own listener, which must hear a press first.
  useLayoutEffect(() => onBackButton(() => back()), []);
  return (
    <OnboardingWorkspace
      owner={owner}
      context="BUYER"
      language={language}
      t={t}
      AddressMapPicker={BuyerAddressMapPicker}
      buyerLocation={here?.location}
      onSettled={(write) => {
        // Without an order id there is nothing to remember. A failed `remember` is swallowed,
        // since the order itself is already placed.
        const id = placedOrder(write);
        if (id) owner.runtime.remember({ id, context: 'BUYER' }).catch(() => undefined);
      }}
      onAccess={() => navigation.navigate('Settings')}
      accessLabel={t('settings.title')}
      buyerNavigationFooter={<ShoppingFooter language={language} active="profile" onHome={toHome} />}
      onBack={toHome}
    />
  );
}
