/*
 * Draws the cards of passenger verification: status, photo, details form and capabilities. The
 * record comes in as a prop, while the form and the busy flags are read from the screen store.
 * Typing writes straight to that store, and the buttons pass it to `saveVerification` or
 * `uploadAvatar`, which check, send and write the outcome back. The cards keep no state of their
 * own, so what they show follows from the record and the store.
 */
import { StyleSheet, Text, type TextInputProps, View } from 'react-native';
import { communicationMediaUrl } from '../../core_api/addresses';
import { passengerCapabilityKeys } from '../../core_api/capability_policy';
import { knownText } from '../../localisation/known_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaField } from '../../visual_kit/field';
import { OrvaBadge, OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { AvatarLetters, PassengerAvatarImage } from '../passenger_avatar_image';
import { saveVerification, uploadAvatar, type Verification } from './verification_flows';
import {
  capabilityState,
  isFormValid,
  isUnderReview,
  type PassengerVerificationForm,
  type PassengerVerificationRecord,
} from './verification_rules';

type Shown = { record: PassengerVerificationRecord };
/**
 * Cards that change something need the store beside the record; those that only show take `Shown`.
 */
type Edited = Shown & { screen: Verification };

export function StatusCard({ record }: Shown) {
  const { t } = useLanguagePreference();
  const { passenger_verification_status: status, review_reason: comment } = record;
  // The key is built from the server's status, which may be one the app has no words for. The
  // explanation is then left out, and the heading below falls back to the general title.
  const explanation = knownText(t, `passengerVerification.statusBody.${status}`);
  return (
    <OrvaPanel accent={status === 'APPROVED'} style={isUnderReview(record) && styles.pending}>
      <Text style={orvaText.section}>
        {knownText(t, `passengerVerification.status.${status}`) ?? t('passengerVerification.title')}
      </Text>
      {explanation && <Text style={orvaText.detail}>{explanation}</Text>}
      {comment ? <Text style={orvaText.body}>{`${t('passengerVerification.adminComment')}: ${comment}`}</Text> : null}
    </OrvaPanel>
  );
}

export function AvatarCard({ record, screen }: Edited) {
  const { t } = useLanguagePreference();
  // Set before photo permission is asked for, so the button is blocked during the picker as well
  // as the request.
  const uploading = useScreenValue(screen, (s) => s.uploading);
  const avatar = communicationMediaUrl(record.avatar_url);
  // The button stays enabled before the details are first saved: `uploadAvatar` then reports that
  // they must be saved, without opening the photo library. During an upload the visible label is
  // only '…', so the accessibility label keeps the button's name.
  return (
    <OrvaPanel style={styles.roomy}>
      <View style={styles.line}>
        {avatar ? <PassengerAvatarImage uri={avatar} size={64} /> : <AvatarLetters letters="+" size={64} />}
        <View style={styles.wide}>
          <Text style={orvaText.title}>{t('passengerVerification.avatarTitle')}</Text>
          <Text style={orvaText.detail}>{t('passengerVerification.avatarBody')}</Text>
        </View>
      </View>
      <OrvaButton
        tone="quiet"
        label={uploading ? '…' : t('passengerVerification.chooseAvatar')}
        accessibilityLabel={t('passengerVerification.chooseAvatar')}
        disabled={uploading}
        onPress={() => uploadAvatar(screen)}
      />
    </OrvaPanel>
  );
}

/**
 * The order here is the order on the page. Each name serves as React key, as form property and as
 * the end of the label's text key, so a new field needs a form property and a text of the same
 * name.
 */
const fields: [name: keyof PassengerVerificationForm, input: TextInputProps][] = [
  ['firstName', { autoCapitalize: 'words' }],
  ['lastName', { autoCapitalize: 'words' }],
  ['address', { autoCapitalize: 'words', multiline: true }],
  ['phone', { autoCapitalize: 'none', inputMode: 'tel' }],
];

export function FormCard({ record, screen }: Edited) {
  const { t } = useLanguagePreference();
  const { form, saving } = useScreenValue(screen, (s) => ({ form: s.form, saving: s.saving }));
  // `saveVerification` makes the same test itself, so the lock doesn't rest on this card alone.
  const underReview = isUnderReview(record);
  // Holds back both buttons, so even a draft needs complete details: an address of three letters
  // is below the minimum of five and disables saving as well as sending.
  const waits = saving || !isFormValid(form);
  // `onChangeText` reads the form from the store at the moment of the change, not from this
  // render; otherwise two fields filled before the next render would undo each other. The fields
  // lock while saving because a successful write replaces the form with the server's values, and
  // text typed meanwhile would be lost. `saving` doesn't tell a draft from a submission, so the
  // send button shows the saving text for both.
  return (
    <OrvaPanel style={styles.roomy}>
      <Text style={orvaText.title}>{t('passengerVerification.formTitle')}</Text>
      {fields.map(([name, input]) => (
        <OrvaField
          key={name}
          {...input}
          label={t(`passengerVerification.${name}`)}
          value={form[name]}
          onChangeText={(text) => screen.set({ form: { ...screen.get().form, [name]: text } })}
          locked={underReview || saving}
        />
      ))}
      {underReview ? (
        <Text style={orvaText.detail}>{t('passengerVerification.underReviewLocked')}</Text>
      ) : (
        <>
          <OrvaButton
            tone="quiet"
            label={t('passengerVerification.saveDraft')}
            disabled={waits}
            onPress={() => saveVerification(screen, { send: false })}
          />
          <OrvaButton
            label={t(saving ? 'passengerVerification.saving' : 'passengerVerification.sendReview')}
            disabled={waits}
            onPress={() => saveVerification(screen, { send: true })}
          />
        </>
      )}
    </OrvaPanel>
  );
}

/**
 * The rows follow the app's list of keys, not the record's, so a capability the server leaves out
 * still gets a row, marked unavailable.
 */
export function CapabilitiesCard({ record }: Shown) {
  const { t } = useLanguagePreference();
  return (
    <OrvaPanel style={styles.roomy}>
      <View>
        <Text style={orvaText.title}>{t('passengerVerification.capabilitiesTitle')}</Text>
        <Text style={orvaText.detail}>{t('passengerVerification.capabilitiesBody')}</Text>
      </View>
      {passengerCapabilityKeys.map((key) => {
        // The state is also the end of a text key, so renaming one of its values in
        // `capabilityState` means renaming the text too.
        const state = capabilityState(record, key);
        return (
          <View key={key} style={styles.line}>
            <Text style={[orvaText.body, styles.wide]}>{t(`passengerVerification.capability.${key}`)}</Text>
            <View style={styles.state}>
              <OrvaBadge
                text={t(`passengerVerification.${state}`)}
                tone={state === 'available' ? 'success' : 'plain'}
              />
            </View>
          </View>
        );
      })}
    </OrvaPanel>
  );
}

/**
 * The limit on `state` keeps a long translated badge from crowding out the capability's name,
 * which takes the width that is left.
 */
const styles = StyleSheet.create({
  pending: { borderColor: orvaTheme.warning },
  roomy: { gap: 12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  wide: { flex: 1 },
  state: { maxWidth: '50%' },
});
