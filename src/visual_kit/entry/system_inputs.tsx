/*
 * Two single-line-high text fields, one led by a short text and one by an icon with an optional
 * fixed prefix. With a kelvo profile both become the `Input` of `buyer_kit`. Otherwise both put
 * their leading part into `InputShell`, which owns the border, the focus state and the real
 * `TextInput`, and passes the remaining props through to it.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react';
import { Pressable, StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';
import { kelvoProfile } from '../../core_api/edition_profile';
import { AUTH_GLOW, LARGEST_TEXT, ORVA_AUTH_COLORS } from './auth_colors';
import { Input } from './buyer_kit';
import type { MaterialIconName } from './system_controls';

/**
 * `ref` is named here because these components take it as an ordinary prop and hand it down with
 * the rest.
 */
type FieldProps = TextInputProps & { ref?: Ref<TextInput> };

/** A text field with a short text before it. @public */
export function OrvaSystemInput({ lead, ...input }: FieldProps & { lead?: string }) {
  if (kelvoProfile()) return <Input lead={lead} {...input} />;
  return (
    <InputShell {...input}>
      {lead && (
        <Text maxFontSizeMultiplier={LARGEST_TEXT} style={[styles.prefix, styles.lead]}>
          {lead}
        </Text>
      )}
    </InputShell>
  );
}

/** A text field with an icon. The locked prefix is shown only; it is no part of the value. */
export function OrvaIconInput({
  icon,
  lockedPrefix,
  ...input
}: FieldProps & { icon: MaterialIconName; lockedPrefix?: string }) {
  if (kelvoProfile()) return <Input icon={icon} lockedPrefix={lockedPrefix} {...input} />;
  return (
    <InputShell {...input}>
      <MaterialIcons name={icon} size={21} color={ORVA_AUTH_COLORS.emerald} aria-hidden />
      {lockedPrefix && <Text style={[styles.prefix, styles.lockedPrefix]}>{lockedPrefix}</Text>}
    </InputShell>
  );
}

/** A press on what stands before the text writes in the field too. */
function InputShell({ children, style, onFocus, onBlur, ref, ...input }: FieldProps & { children: ReactNode }) {
  // The shell needs a ref of its own to focus the field from the leading part, while the caller
  // may want one too. The handle gives the caller the same `TextInput`; React fills `field` before
  // it runs.
  const field = useRef<TextInput>(null);
  useImperativeHandle(ref, () => field.current as TextInput, []);
  const [focused, setFocused] = useState(false);
  // `style`, `onFocus` and `onBlur` are taken out of `input` so that the spread can't replace the
  // shell's own. The colours and text limit before the spread are defaults a caller may override.
  // Only an explicit `editable={false}` dims the shell; leaving it out counts as editable.
  return (
    <View style={[styles.shell, focused && styles.focused, input.editable === false && styles.locked]}>
      <Pressable accessible={false} tabIndex={-1} style={styles.leading} onPress={() => field.current?.focus()}>
        {children}
      </Pressable>
      <TextInput
        ref={field}
        placeholderTextColor="rgba(231, 236, 234, 0.58)"
        selectionColor={ORVA_AUTH_COLORS.emerald}
        maxFontSizeMultiplier={LARGEST_TEXT}
        {...input}
        style={[styles.input, style]}
        onFocus={(event) => {
          // The border changes first, then the caller's handler runs with the same event.
          setFocused(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setFocused(false);
          onBlur?.(event);
        }}
      />
    </View>
  );
}

/**
 * `stretch` makes the leading part and the input as tall as the shell, so a press needn't hit the
 * text itself.
 */
const styles = StyleSheet.create({
  shell: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'stretch',
    gap: 8,
    paddingHorizontal: 8,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: ORVA_AUTH_COLORS.fieldBorder,
    backgroundColor: ORVA_AUTH_COLORS.panelStrong,
    ...AUTH_GLOW,
  },
  focused: { borderColor: ORVA_AUTH_COLORS.emerald },
  locked: { opacity: 0.58 },
  leading: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  prefix: { color: ORVA_AUTH_COLORS.emeraldBright, fontSize: 14, lineHeight: 18, fontWeight: '900' },
  lead: { width: 24, textAlign: 'center' },
  lockedPrefix: { paddingRight: 8, borderRightWidth: 1, borderRightColor: ORVA_AUTH_COLORS.brightBorder },
  input: {
    flex: 1,
    minWidth: 0,
    paddingVertical: 0,
    color: ORVA_AUTH_COLORS.white,
    fontSize: 14,
    fontWeight: '700',
    // The shell shows the focus, not the browser's ring.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
});
