/*
 * Shows the account, app and privacy settings, of which the language and signing out are handled
 * here while other rows navigate or show a toast. Each of these two actions has its own busy flag,
 * raised before the first await and lowered in a finally block, so the controls come back after a
 * failure too. Signing out runs only from the dialog that the last row opens.
 */
import { useState } from 'react';
import { Text } from 'react-native';
import { usersAPI } from '../../core_api/endpoints/users_api';
import { failureText } from '../../localisation/failure_text';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { AppLanguage } from '../../localisation/languages';
import type { TextKey } from '../../localisation/text_keys';
import { getLanguageCopy, loadLanguageTexts } from '../../localisation/translate';
import type { PassengerScreenProps } from '../../navigation/routes';
import { showAlert } from '../../platform/dialogs';
import { mobileAccountAccessCopy } from '../../sign_in/access/account_access_copy';
import { LanguageSelector } from '../../visual_kit/entry/language_selector';
import { OrvaHeader } from '../../visual_kit/header';
import { OrvaPage } from '../../visual_kit/page';
import { OrvaRow } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { useToast } from '../toast';
import { signOut } from './sign_out';

export function SettingsScreen({ navigation }: PassengerScreenProps<'Settings'>) {
  const { t, language, setLanguagePreference } = useLanguagePreference();
  const toast = useToast();
  const [savingLanguage, setSavingLanguage] = useState(false);
  // Blocks the sign-out row and, together with savingLanguage, the language selector, so that no
  // language change starts while the session is being ended.
  const [signingOut, setSigningOut] = useState(false);

  async function changeLanguage(choice: AppLanguage): Promise<void> {
    setSavingLanguage(true);
    try {
      // From here on the language that the preference resolves with counts, not the one that was
      // pressed.
      const saved = await setLanguagePreference(choice);
      // The account update may fail without stopping the change, because its rejection is caught
      // here. Failing to load the texts does reach the catch below and shows the save error.
      await Promise.all([usersAPI.updateMe({ language: saved }).catch(() => {}), loadLanguageTexts(saved)]);
      // Looked up by the saved language, since t was captured by the render before the change.
      toast.show(getLanguageCopy(saved).saved);
    } catch {
      toast.show(t('language.saveError'));
    } finally {
      setSavingLanguage(false);
    }
  }

  // signOut resets the navigation only after the logout has succeeded, so on a rejection the
  // passenger is still on this page and sees the dialog over it.
  async function leave(): Promise<void> {
    setSigningOut(true);
    try {
      await signOut();
    } catch (error) {
      showAlert(t('settings.signOutFailedTitle'), failureText(error, t('settings.tryAgain'), language));
    } finally {
      setSigningOut(false);
    }
  }

  const access = mobileAccountAccessCopy[language];
  const openSecurity = () => navigation.navigate('AccountSecurity', { mode: 'manage' });
  // Registration sets no password: who leaves without one can't come back.
  const askToLeave = () => {
    // The sentence names the section with the same words as the dialog's second button and the row
    // that opens it, so the passenger can find it again.
    const needsPassword = fillText(t('settings.signOutPassword'), { section: access.manage });
    showAlert(t('settings.signOut'), `${t('settings.signOutMessage')} ${needsPassword}`, [
      { text: t('map.offlineGate.cancel'), style: 'cancel' },
      { text: access.manage, onPress: openSecurity },
      { text: t('settings.signOut'), style: 'destructive', onPress: leave },
    ]);
  };

  const heading = (key: TextKey) => (
    <Text role="heading" style={[orvaText.section, { marginTop: 6 }]}>
      {t(key)}
    </Text>
  );
  // These words are also parts of text keys: 'privacy' gives settings.privacy and
  // settings.privacySubtitle. A new word needs both texts.
  type Setting = 'appearance' | 'notifications' | 'privacy' | 'terms';
  // labelKey is separate from the row's title because it names the setting inside the toast's
  // sentence.
  const stillToCome = (glyph: string, setting: Setting, labelKey: TextKey) => (
    <OrvaRow
      glyph={glyph}
      title={t(`settings.${setting}`)}
      subtitle={t(`settings.${setting}Subtitle`)}
      onPress={() => toast.showComingSoon(labelKey)}
    />
  );

  return (
    <OrvaPage overlay={toast.bar}>
      <OrvaHeader title={t('settings.title')} subtitle={t('settings.subtitle')} onClose={navigation.goBack} />
      {heading('settings.account')}
      <OrvaRow glyph="⌘" title={access.manage} subtitle={access.intro} onPress={openSecurity} />
      {heading('settings.app')}
      <LanguageSelector
        value={language}
        onChange={changeLanguage}
        disabled={savingLanguage || signingOut}
        collapsible
      />
      <OrvaRow
        glyph="▣"
        tone="success"
        title={t('settings.offlineMaps')}
        subtitle={t('settings.offlineMapsSubtitle')}
        onPress={() => navigation.navigate('OfflineMapPackGateScreen')}
      />
      {stillToCome('◐', 'appearance', 'settings.appearanceSettings')}
      {stillToCome('!', 'notifications', 'settings.notificationSettings')}
      {heading('settings.privacyAccess')}
      {stillToCome('◌', 'privacy', 'settings.privacySettings')}
      {stillToCome('§', 'terms', 'settings.terms')}
      <OrvaRow
        glyph="↩"
        tone="danger"
        title={t(signingOut ? 'settings.signingOut' : 'settings.signOut')}
        subtitle={t('settings.clearSession')}
        disabled={signingOut}
        onPress={askToLeave}
      />
    </OrvaPage>
  );
}
