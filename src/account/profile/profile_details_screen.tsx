/*
 * Shows the passenger's full profile: identity, email, verification state, a table of values, any
 * restriction and the way to support. One read on focus fetches the summary and the user account
 * together, and the refresh button and both retry notices repeat that same read. The email editor
 * is held by the screen and follows each loaded profile, while profile_rules supplies the texts
 * for the identity card and the rows.
 */
import { StyleSheet, Text, View } from 'react-native';
import { communicationMediaUrl } from '../../core_api/addresses';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { usersAPI } from '../../core_api/endpoints/users_api';
import type { PassengerProfileSummary } from '../../core_api/passenger_summary';
import { knownText } from '../../localisation/known_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { useServerRead } from '../../toolkit/screen/use_server_read';
import { OrvaButton, OrvaSignButton } from '../../visual_kit/button';
import { OrvaHeader } from '../../visual_kit/header';
import { OrvaLoading, OrvaPage } from '../../visual_kit/page';
import { OrvaReadOutcome } from '../../visual_kit/read_outcome';
import { OrvaPanel, OrvaRow, OrvaValueRow } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { AvatarLetters, PassengerAvatarImage } from '../passenger_avatar_image';
import { useLoadOnFocus } from '../use_load_on_focus';
import { EmailCard, useEmailEditor } from './email_card';
import { dateValue, identityTexts, profileRows } from './profile_rules';

/**
 * The two requests run side by side but do not weigh the same. A failed summary rejects the whole
 * read and shows the failure notice, whereas a failed user request becomes null, and the page
 * still opens with what the summary holds.
 */
async function readProfile() {
  const [summary, user] = await Promise.all([
    ridesAPI.getPassengerProfileSummary(),
    usersAPI.getMe().catch(() => null),
  ]);
  return { summary, user };
}

export function PassengerProfileDetailsScreen({ navigation }: PassengerScreenProps<'PassengerProfileDetailsScreen'>) {
  const { t, language } = useLanguagePreference();
  const { value: profile, loading, failure, load } = useServerRead(readProfile);
  // Called here without conditions, as hooks must be, though EmailCard is drawn only when a user
  // is there. Each read returns a new object, which is how the editor notices a reload.
  const email = useEmailEditor(profile);
  useLoadOnFocus(load);

  // False during a load, so the sections give way to the loading sign even when an earlier profile
  // is still at hand.
  const summary = !loading && profile?.summary;
  // The || covers an empty status as well as a missing one. The status becomes the end of a text
  // key, and one that knownText finds no text for leaves the subtitle empty, so a status new to
  // the app does not show up as a raw key.
  const status = profile?.summary?.passenger_verification_status || 'NOT_STARTED';
  // When the user is missing, an empty object passed as the failure puts a retry notice where the
  // email card would be. That way the passenger cannot mistake an address that was not read for
  // one that was never set, nor save over it.
  return (
    <OrvaPage>
      <OrvaHeader eyebrow={t('profile.account')} title={t('profile.title')} onBack={navigation.goBack}>
        <OrvaSignButton sign="↻" label={t('menu.refresh')} disabled={loading} onPress={load} />
      </OrvaHeader>
      {loading && <OrvaLoading />}
      <OrvaReadOutcome failure={failure} fallback={t('profile.complete.loadFailed')} onRetry={load} />
      {summary && (
        <>
          <IdentityCard summary={summary} />
          <OrvaReadOutcome failure={profile.user ? null : {}} title={t('profile.emailAddress')} onRetry={load} />
          {profile.user && <EmailCard {...email} />}
          <OrvaRow
            glyph={summary.passenger_verified ? '✓' : 'ID'}
            title={t('passengerVerification.title')}
            subtitle={knownText(t, `passengerVerification.status.${status}`) ?? ''}
            onPress={() => navigation.navigate('PassengerVerificationScreen')}
          >
            <Text style={orvaText.detail}>{t('profile.verificationSeparateBody')}</Text>
          </OrvaRow>
          <OrvaPanel style={styles.rows}>
            {profileRows(summary, profile.user, language).map(([labelKey, text]) => (
              <OrvaValueRow key={labelKey} label={t(labelKey)} value={text} />
            ))}
          </OrvaPanel>
          {summary.ban_reason ? (
            <OrvaPanel style={styles.restriction}>
              <Text style={[orvaText.title, styles.restrictionTitle]}>{t('profile.restrictionReason')}</Text>
              <Text style={orvaText.body}>{summary.ban_reason}</Text>
              {summary.ban_until ? <Text style={orvaText.detail}>{dateValue(summary.ban_until, language)}</Text> : null}
            </OrvaPanel>
          ) : null}
          <OrvaPanel>
            <Text style={orvaText.title}>{t('profile.changeTitle')}</Text>
            <Text style={orvaText.detail}>{t('profile.changeBody')}</Text>
            <OrvaButton
              tone="quiet"
              label={t('profile.requestSupport')}
              onPress={() => navigation.navigate('PassengerSupportScreen')}
            />
          </OrvaPanel>
        </>
      )}
    </OrvaPage>
  );
}

function IdentityCard({ summary }: { summary: PassengerProfileSummary }) {
  // Moves on to avatar_url only when profile_photo_url is null or undefined, since ?? lets an
  // empty string stand.
  const photo = communicationMediaUrl(summary.profile_photo_url ?? summary.avatar_url);
  const { name, phone } = identityTexts(summary);
  // Destructuring a string takes its first whole character, so one made of two UTF-16 units is not
  // cut in half: "ada" gives "a", drawn as "A". With no name, identityTexts has already put in a
  // dash, and that dash becomes the letter.
  const [letter = ''] = name;
  return (
    <OrvaPanel accent style={styles.identity}>
      {photo ? (
        <PassengerAvatarImage uri={photo} size={64} />
      ) : (
        <AvatarLetters letters={letter.toUpperCase()} size={64} />
      )}
      <View style={styles.names}>
        <Text numberOfLines={1} style={orvaText.section}>
          {name}
        </Text>
        <Text style={orvaText.detail}>{phone}</Text>
      </View>
    </OrvaPanel>
  );
}

const styles = StyleSheet.create({
  identity: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  names: { flex: 1, gap: 4 },
  rows: { gap: 12 },
  restriction: { borderColor: orvaTheme.danger },
  restrictionTitle: { color: orvaTheme.danger },
});
