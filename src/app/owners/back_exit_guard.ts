import { useEffect, useEffectEvent } from 'react';
import { isKelvoBuyer } from '../../core_api/edition_profile';
import { useLanguagePreference } from '../../localisation/language_preference';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { onBackButton } from '../../platform/back_button';
import { showAlert } from '../../platform/dialogs';
import { phoneSystem } from '../../platform/system';

/**
 * Asks before the back button closes the app. The newest listener hears a press first, so this one is drawn before any
 * screen and never listens anew: a screen with a sheet to close must get there before it.
 */
export function PassengerAndroidBackExitGuard({ enabled }: { enabled: boolean }) {
  const { t } = useLanguagePreference();
  const askBeforeExit = useEffectEvent(() => {
    if (!passengerNavigationRef.isReady() || passengerNavigationRef.canGoBack() || isKelvoBuyer()) return false;
    showAlert(t('home.exitConfirm.title'), t('home.exitConfirm.message'), [
      { text: t('home.exitConfirm.stay'), style: 'cancel' },
      { text: t('home.exitConfirm.exit'), style: 'destructive', onPress: phoneSystem.exitApp },
    ]);
    return true;
  });
  useEffect(() => (enabled ? onBackButton(() => askBeforeExit()) : undefined), [enabled]);
  return null;
}
