/*
 * Offers a buyer the account security page and the sign-out. Signing out asks first, then runs as
 * an owned mutation whose `busy` disables both buttons and changes the label of one. Success
 * resets the stack to `Login`; a failure stays on the page and shows a notice.
 */
import { useState } from 'react';
import { logout } from '../../core_api/session/mobile_session';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import { useOwnedMutation } from '../../marketplace/runtime/pages/owned_mutation';
import { Button } from '../../marketplace/ui_kit/controls/button';
import { Notice } from '../../marketplace/ui_kit/controls/notice';
import { Frame } from '../../marketplace/ui_kit/frame/frame';
import type { PassengerScreenProps } from '../../navigation/routes';
import { showAlert } from '../../platform/dialogs';

export default function BuyerAccountSettingsScreen({ navigation }: PassengerScreenProps<'Settings'>) {
  const { t } = useLanguagePreference();
  const { busy, run } = useOwnedMutation('settings');
  const [failed, setFailed] = useState(false);

  async function signOut() {
    // Takes away the notice of an earlier failure before trying again.
    setFailed(false);
    try {
      // Awaited before the reset: if it throws, the stack stays as it is and the buyer can try
      // again from here.
      await logout();
      navigation.reset({ index: 0, routes: [{ name: 'Login' }] });
    } catch {
      setFailed(true);
    }
  }

  // One text for the button, the alert's choice and the name filled into its message, so the three
  // can't drift apart.
  const section = t('kelvo.business.accountSecurity');
  const openSecurity = () => navigation.navigate('AccountAccess', { mode: 'manage' });
  const askToSignOut = () =>
    showAlert(t('settings.signOut'), fillText(t('settings.signOutPassword'), { section }), [
      { text: t('map.offlineGate.cancel'), style: 'cancel' },
      { text: section, onPress: openSecurity },
      { text: t('settings.signOut'), style: 'destructive', onPress: () => run(signOut) },
    ]);

  return (
    <Frame t={t} title={t('settings.title')} back={navigation.goBack}>
      <Button title={section} secondary disabled={busy} onPress={openSecurity} />
      <Button
        title={t(busy ? 'settings.signingOut' : 'settings.signOut')}
        secondary
        disabled={busy}
        onPress={askToSignOut}
      />
      {failed && <Notice text={t('settings.signOutFailedTitle')} />}
    </Frame>
  );
}
