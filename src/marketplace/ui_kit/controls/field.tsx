import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { s } from '../../../visual_kit/shop/kit_styles';
import { colors, useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { OrvaText, OrvaTextInput } from '../../../visual_kit/shop/orva_text';

export type FieldProps = {
  title: string;
  value: string | number | null | undefined;
  /** Gets the text as typed; an amount goes through `withDecimalPoint` before it is checked or sent. */
  onChange: (text: string) => void;
  number?: boolean;
  multiline?: boolean;
  secret?: boolean;
  /** "date" for a day, true for a day and a time. With `zone` and `timeZone` only the business look reads it. */
  date?: boolean | 'date';
  zone?: boolean;
  timeZone?: string | null;
  compact?: boolean;
  compactLabel?: string;
  /** Shown in place of the value while the field hasn't the focus. */
  displayValue?: string;
  placeholder?: string;
};

export function Field({
  title,
  value,
  onChange,
  number = false,
  multiline = false,
  secret = false,
  compact = false,
  compactLabel,
  displayValue,
  placeholder,
}: FieldProps) {
  const shopping = useShoppingLanguage();
  const [focused, setFocused] = useState(false);
  const label = compactLabel || title;
  const typed = String(value ?? '');
  return (
    <View style={[s.field, compact && styles.compact]}>
      <OrvaText style={s.muted}>{label}</OrvaText>
      <OrvaTextInput
        aria-label={label}
        value={focused ? typed : (displayValue ?? typed)}
        onChangeText={onChange}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        placeholder={placeholder}
        placeholderTextColor={colors.muted}
        keyboardType={number ? 'decimal-pad' : 'default'}
        multiline={multiline}
        secureTextEntry={secret}
        style={[s.input, shopping && styles.buyerInput, compact && styles.compactInput]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  compact: { marginVertical: 0, gap: 10 },
  buyerInput: { minHeight: 44, borderRadius: 13 },
  compactInput: { minHeight: 48, borderRadius: 12 },
});
