import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { Pressable, StyleSheet, type TextInputProps, View } from 'react-native';
import { useStore } from 'zustand';
import { kelvoProfile } from '../../core_api/edition_profile';
import { ORVA_AUTH_COLORS } from '../../visual_kit/entry/auth_colors';
import { type MaterialIconName, OrvaSystemButton, OrvaSystemText } from '../../visual_kit/entry/system_controls';
import { OrvaIconInput } from '../../visual_kit/entry/system_inputs';
import type { AccountAccessCopy } from './account_access_copy';
import type { AccountAccess } from './account_access_state';

type FieldProps = Omit<TextInputProps, 'value' | 'onChangeText' | 'editable'> & {
  access: AccountAccess;
  label: string;
};

export function PlainField({
  access,
  field,
  label,
  icon,
  ...input
}: FieldProps & { field: 'phone'; icon: MaterialIconName }) {
  const { [field]: value, busy } = useStore(access.state);
  return (
    <Labelled label={label}>
      <OrvaIconInput
        icon={icon}
        aria-label={label}
        value={value}
        onChangeText={(text) => access.state.setState({ [field]: text })}
        editable={!busy}
        maxLength={80}
        autoCapitalize="none"
        autoCorrect={false}
        {...input}
      />
    </Labelled>
  );
}

/** Masked until the person asks to see it. */
export function SecretField({
  access,
  copy,
  field,
  label,
  ...input
}: FieldProps & {
  copy: AccountAccessCopy;
  field: 'password' | 'currentPassword' | 'confirmation' | 'enteredCode';
}) {
  const { [field]: value, busy, showPasswords } = useStore(access.state);
  const showLabel = showPasswords ? copy.hide : copy.show;
  const turn = () => access.state.setState({ showPasswords: !showPasswords });
  // The marketplace's field has no room for the eye.
  const hasEye = !kelvoProfile();
  const eye = (
    <Pressable role="button" aria-label={showLabel} disabled={busy} onPress={turn} style={styles.eye}>
      <MaterialIcons
        name={showPasswords ? 'visibility' : 'visibility-off'}
        size={22}
        color={ORVA_AUTH_COLORS.silver}
        aria-hidden
      />
    </Pressable>
  );
  return (
    <>
      <Labelled label={label}>
        <OrvaIconInput
          icon="lock-outline"
          aria-label={label}
          value={value}
          onChangeText={(text) => access.state.setState({ [field]: text })}
          editable={!busy}
          maxLength={256}
          autoCapitalize="none"
          autoCorrect={false}
          secureTextEntry={!showPasswords}
          {...(hasEye ? { trailing: eye } : {})}
          {...input}
        />
      </Labelled>
      {!hasEye && <OrvaSystemButton label={showLabel} disabled={busy} onPress={turn} />}
    </>
  );
}

/** The field says its label itself; the one above it is for the eye. */
function Labelled({ label, children }: { label: string; children: React.ReactNode }) {
  return (
    <View style={styles.labelled}>
      <View aria-hidden importantForAccessibility="no-hide-descendants">
        <OrvaSystemText>{label}</OrvaSystemText>
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  labelled: { gap: 6 },
  eye: { minWidth: 48, alignItems: 'center', justifyContent: 'center' },
});
