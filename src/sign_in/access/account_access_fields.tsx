/*
 * Draws the inputs and the identity buttons of the account access screens. The fields keep no text
 * of their own: each reads its value from the store in `access`, writes every keystroke back under
 * its own name, and is locked while `busy` is set.
 */
import { StyleSheet, type TextInputProps, View } from 'react-native';
import { useStore } from 'zustand';
import { isKelvoBuyer, kelvoProfile } from '../../core_api/edition_profile';
import { useLanguagePreference } from '../../localisation/language_preference';
import { type MaterialIconName, OrvaSystemButton, OrvaSystemText } from '../../visual_kit/entry/system_controls';
import { OrvaIconInput } from '../../visual_kit/entry/system_inputs';
import type { AccountAccess } from './account_access_state';

/**
 * Value, change handler and editability are left out because the store decides them; a caller
 * can't override them.
 */
type FieldProps = Omit<TextInputProps, 'value' | 'onChangeText' | 'editable'> & {
  access: AccountAccess;
  label: string;
};

export function PlainField({ field, ...input }: FieldProps & { field: 'phone'; icon: MaterialIconName }) {
  return <Field field={field} maxLength={80} {...input} />;
}

/** Masked until the person asks to see what they typed. */
export function SecretField({
  field,
  ...input
}: FieldProps & { field: 'password' | 'currentPassword' | 'confirmation' | 'enteredCode' }) {
  const showPasswords = useStore(input.access.state, (state) => state.showPasswords);
  // A recovery code with its hyphens has 39 characters, so it fits. One `showPasswords` flag
  // unmasks all secret fields together.
  return <Field field={field} icon="lock-outline" maxLength={256} secureTextEntry={!showPasswords} {...input} />;
}

function Field({
  access,
  field,
  label,
  ...input
}: FieldProps & {
  field: 'phone' | 'password' | 'currentPassword' | 'confirmation' | 'enteredCode';
  icon: MaterialIconName;
}) {
  // `field` is both the key read here and the key written on change, so it must name a text entry
  // of the store.
  const { [field]: value, busy } = useStore(access.state);
  return (
    <View style={styles.labelled}>
      {/* The field says its label itself; the one above it is for the eye. */}
      <View aria-hidden importantForAccessibility="no-hide-descendants">
        <OrvaSystemText>{label}</OrvaSystemText>
      </View>
      <OrvaIconInput
        aria-label={label}
        value={value}
        onChangeText={(text) => access.state.setState({ [field]: text })}
        editable={!busy}
        autoCapitalize="none"
        autoCorrect={false}
        {...input}
      />
    </View>
  );
}

const identities = ['passenger', 'driver'] as const;

/** Whose account it is. The buyer's own pages ask that in their own way, and a passenger has one account only. */
export function IdentityChoice({ access }: { access: AccountAccess }) {
  const { t } = useLanguagePreference();
  const { role, busy } = useStore(access.state);
  // Stays below the hooks, which React needs to run in the same order on each render.
  if (!kelvoProfile() || isKelvoBuyer()) return null;
  return (
    <>
      <OrvaSystemText>{t('kelvo.business.identityHelp')}</OrvaSystemText>
      {identities.map((identity) => (
        <OrvaSystemButton
          key={identity}
          variant={identity === role ? 'secondary' : 'primary'}
          label={t(`kelvo.business.identity.${identity}`)}
          disabled={busy}
          onPress={() => access.chooseRole(identity)}
        />
      ))}
    </>
  );
}

const styles = StyleSheet.create({ labelled: { gap: 6 } });
