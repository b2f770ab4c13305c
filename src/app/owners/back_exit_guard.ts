import { useEffect } from 'react';
import { isKelvoBuyer } from '../../core_api/edition_profile';
import { useLanguagePreference } from '../../localisation/language_preference';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { onBackButton } from '../../platform/back_button';
import { showAlert } from '../../platform/dialogs';
import { phoneSystem } from '../../platform/system';

/** Asks before the back button closes the app. */
export function PassengerAndroidBackExitGuard({ enabled }: { enabled: boolean }) {
  const { t } = useLanguagePreference();
  useEffect(() => {
    if (!enabled) return;
    return onBackButton(() => {
      if (!passengerNavigationRef.isReady() || passengerNavigationRef.canGoBack() || isKelvoBuyer()) return false;
      showAlert(t('home.exitConfirm.title'), t('home.exitConfirm.message'), [
        { text: t('home.exitConfirm.stay'), style: 'cancel' },
        { text: t('home.exitConfirm.exit'), style: 'destructive', onPress: phoneSystem.exitApp },
      ]);
      return true;
    });
  }, [enabled, t]);
  return null;
}
