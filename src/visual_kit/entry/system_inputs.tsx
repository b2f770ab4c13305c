import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react';
import { Pressable, StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';
import { kelvoProfile } from '../../core_api/edition_profile';
import { ORVA_AUTH_COLORS } from './auth_colors';
import { Input } from './buyer_kit';
import type { MaterialIconName } from './system_controls';

type FieldProps = TextInputProps & {
  ref?: Ref<TextInput>;
  /** A control behind the text. */
  trailing?: ReactNode;
};

/** A text field with a short text before it. @public */
export function OrvaSystemInput({ lead, ...input }: FieldProps & { lead?: string }) {
  if (kelvoProfile()) return <Input lead={lead} {...input} />;
  return <InputShell {...input}>{lead && <Text style={styles.prefix}>{lead}</Text>}</InputShell>;
}

/** A text field with an icon. The locked prefix is shown only; it is no part of the value. */
export function OrvaIconInput({
  icon,
  lockedPrefix,
  ...input
}: FieldProps & { icon: MaterialIconName; lockedPrefix?: string }) {
  if (kelvoProfile()) return <Input lead={lockedPrefix} {...input} />;
  return (
    <InputShell {...input}>
      <MaterialIcons name={icon} size={22} color={ORVA_AUTH_COLORS.emerald} aria-hidden />
      {lockedPrefix && <Text style={[styles.prefix, styles.lockedPrefix]}>{lockedPrefix}</Text>}
    </InputShell>
  );
}

/** A press on what stands before the text writes in the field too. */
function InputShell({
  children,
  trailing,
  style,
  onFocus,
  onBlur,
  ref,
  ...input
}: FieldProps & { children: ReactNode }) {
  const field = useRef<TextInput>(null);
  useImperativeHandle(ref, () => field.current as TextInput, []);
  const [focused, setFocused] = useState(false);
  return (
    <View style={[styles.shell, focused && styles.focused, input.editable === false && styles.locked]}>
      <Pressable accessible={false} tabIndex={-1} style={styles.leading} onPress={() => field.current?.focus()}>
        {children}
      </Pressable>
      <TextInput
        ref={field}
        placeholderTextColor={ORVA_AUTH_COLORS.muted}
        selectionColor={ORVA_AUTH_COLORS.emerald}
        {...input}
        style={[styles.input, style]}
        onFocus={(event) => {
          setFocused(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setFocused(false);
          onBlur?.(event);
        }}
      />
      {trailing}
    </View>
  );
}

const styles = StyleSheet.create({
  shell: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'stretch',
    borderRadius: 14,
    borderWidth: 1,
    borderColor: 'rgba(145, 160, 178, 0.4)',
    backgroundColor: ORVA_AUTH_COLORS.panelStrong,
  },
  focused: { borderColor: ORVA_AUTH_COLORS.emerald, boxShadow: '0px 0px 12px rgba(85, 232, 58, 0.2)' },
  locked: { opacity: 0.58 },
  leading: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingLeft: 14 },
  prefix: { color: ORVA_AUTH_COLORS.emeraldBright, fontSize: 17, lineHeight: 22, fontWeight: '700' },
  lockedPrefix: { paddingRight: 10, borderRightWidth: 1, borderRightColor: 'rgba(168, 255, 62, 0.34)' },
  input: {
    flex: 1,
    minWidth: 0,
    paddingHorizontal: 10,
    paddingVertical: 8,
    color: ORVA_AUTH_COLORS.white,
    fontSize: 17,
    fontWeight: '600',
    // The shell shows the focus, not the browser's ring.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
});
