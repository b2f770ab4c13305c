/*
 * Lets the passenger change or clear the email address of the account. useEmailEditor holds the
 * state and the save, and EmailCard only draws what the hook returns, so the two share one shape
 * through ReturnType. The stored address and the typed one are kept apart, and their difference
 * decides whether the button can be pressed.
 */
import { useEffect, useState } from 'react';
import { Text } from 'react-native';
import { phoneOnlyEmailDomain } from '../../core_api/build_settings';
import { type CurrentUser, usersAPI } from '../../core_api/endpoints/users_api';
import { settleWrite } from '../../core_api/settle_write';
import { failureText } from '../../localisation/failure_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaField } from '../../visual_kit/field';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { isSameEmail, isSavableEmail } from './profile_rules';

/** Held by the screen, since the card is away during a load. Each good load replaces what has been typed. */
export function useEmailEditor(loaded: { user: CurrentUser | null } | null) {
  const { t, language } = useLanguagePreference();
  const [stored, setStored] = useState('');
  const [entry, setEntry] = useState('');
  const [saving, setSaving] = useState(false);
  const [notice, setNotice] = useState<string | null>(null);

  // Runs for each new loaded object, even one with the same address inside. Null, or a missing
  // user, empties both fields.
  useEffect(() => {
    setStored(loaded?.user?.email ?? '');
    setEntry(loaded?.user?.email ?? '');
  }, [loaded]);

  async function save(): Promise<void> {
    const email = entry.trim();
    // An unsuitable address stops here, before saving is set and before anything is sent.
    if (!isSavableEmail(email, phoneOnlyEmailDomain())) return setNotice(t('profile.emailInvalid'));
    setSaving(true);
    setNotice(null);
    const outcome = await settleWrite(
      () => usersAPI.updateMe({ email }),
      async () => {
        const user = await usersAPI.getMe();
        // Tells settleWrite whether the server already holds the address that was sent: the user
        // if it does, null if not. The comparison ignores case, so an address the server has put
        // in lower case still counts as saved.
        return isSameEmail(user.email, email) ? user : null;
      },
    );
    setSaving(false);
    if (!outcome.isDone) {
      return setNotice(failureText(outcome.failure, t('profile.emailSaveFailedFallback'), language));
    }
    // Takes the server's spelling over the typed one, so that stored and entry agree again and the
    // button goes back to disabled.
    const saved = outcome.result.email ?? '';
    setStored(saved);
    setEntry(saved);
    // Here email is the trimmed entry, so a field of spaces alone is saved as empty and reported
    // as cleared.
    setNotice(t(email ? 'profile.emailSaved' : 'profile.emailCleared'));
  }

  return { entry, setEntry, isChanged: !isSameEmail(entry, stored), saving, notice, save };
}

export function EmailCard({ entry, setEntry, isChanged, saving, notice, save }: ReturnType<typeof useEmailEditor>) {
  const { t } = useLanguagePreference();
  return (
    <OrvaPanel>
      <OrvaField
        label={t('profile.emailAddress')}
        placeholder={t('profile.emailNotSet')}
        value={entry}
        onChangeText={setEntry}
        inputMode="email"
        autoCapitalize="none"
        autoCorrect={false}
        locked={saving}
      />
      <OrvaButton
        label={saving ? '…' : t('profile.saveEmail')}
        accessibilityLabel={t('profile.saveEmail')}
        disabled={saving || !isChanged}
        onPress={save}
      />
      {notice ? (
        <Text role="alert" accessibilityLiveRegion="polite" style={orvaText.body}>
          {notice}
        </Text>
      ) : null}
    </OrvaPanel>
  );
}
