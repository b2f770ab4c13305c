/*
 * Draws a one-row search field: a magnifier button, a text input and, while there is text to
 * clear, a cross. The text belongs to the caller: typing goes out through `onChange` and shows
 * only once it comes back as `value`. The magnifier and the keyboard's search key both end in
 * `onSearch`, which gets no argument, so the caller searches with the text it already holds.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import type { OrvaIconName } from '../../../../visual_kit/shop/icon_paths';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaTextInput } from '../../../../visual_kit/shop/orva_text';
import { businessStyles } from './business_styles';

export function BusinessSearch({
  label,
  value,
  onChange,
  onSearch,
  disabled = false,
  placeholder,
  onClear,
  clearLabel,
}: {
  label: string;
  value: string;
  onChange: (text: string) => void;
  onSearch: () => void;
  disabled?: boolean;
  placeholder?: string;
  onClear?: () => void;
  /**
   * Needed along with `onClear`, since it is the cross's spoken name: without it no cross is
   * drawn.
   */
  clearLabel?: string;
}) {
  // Both buttons read the input's `disabled`, so one flag stops typing, searching and clearing
  // together. The arrow around `onPress` keeps the press event from reaching the handler.
  const button = (icon: OrvaIconName, name: string, onPress: () => void, color?: string) => (
    <Pressable
      role="button"
      aria-label={name}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => onPress()}
      style={[businessStyles.icon, disabled && businessStyles.disabled]}
    >
      <OrvaIcon name={icon} size={20} color={color} />
    </Pressable>
  );
  return (
    <View style={styles.row}>
      {button('search', label, onSearch, orvaColors.muted)}
      <OrvaTextInput
        aria-label={label}
        placeholder={placeholder || label}
        placeholderTextColor={orvaColors.muted}
        value={value}
        editable={!disabled}
        onChangeText={onChange}
        returnKeyType="search"
        onSubmitEditing={disabled ? undefined : () => onSearch()}
        style={[businessStyles.filling, businessStyles.choiceText, styles.input]}
      />
      {value && onClear && clearLabel ? button('x', clearLabel, onClear) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    marginVertical: 5,
    borderWidth: 1,
    borderColor: orvaColors.border,
    borderRadius: 12,
    backgroundColor: orvaColors.surface,
  },
  input: { minHeight: 44, paddingLeft: 0, paddingRight: 12, paddingVertical: 8, color: orvaColors.text },
});
