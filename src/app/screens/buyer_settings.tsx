import { useState } from 'react';
import { logout } from '../../core_api/session/mobile_session';
import { useLanguagePreference } from '../../localisation/language_preference';
import { useOwnedMutation } from '../../marketplace/runtime/pages/owned_mutation';
import { Button } from '../../marketplace/ui_kit/controls/button';
import { Notice } from '../../marketplace/ui_kit/controls/notice';
import { Frame } from '../../marketplace/ui_kit/frame/frame';
import type { PassengerScreenProps } from '../../navigation/routes';

export default function BuyerAccountSettingsScreen({ navigation }: PassengerScreenProps<'Settings'>) {
  const { t } = useLanguagePreference();
  const { busy, run } = useOwnedMutation('settings');
  const [failed, setFailed] = useState(false);

  async function signOut() {
    setFailed(false);
    try {
      await logout();
      navigation.reset({ index: 0, routes: [{ name: 'Login' }] });
    } catch {
      setFailed(true);
    }
  }

  return (
    <Frame t={t} title={t('settings.title')} back={navigation.goBack}>
      <Button
        title={t('kelvo.business.accountSecurity')}
        secondary
        disabled={busy}
        onPress={() => navigation.navigate('AccountAccess', { mode: 'manage' })}
      />
      <Button
        title={t(busy ? 'settings.signingOut' : 'settings.signOut')}
        secondary
        disabled={busy}
        onPress={() => run(signOut)}
      />
      {failed && <Notice text={t('settings.signOutFailedTitle')} />}
    </Frame>
  );
}
