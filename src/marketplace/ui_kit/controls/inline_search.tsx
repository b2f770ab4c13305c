/*
 * Draws a search box: a text input and a search button in one bordered row. The text belongs to
 * the caller, which receives edits through onChange and has to hand them back as value. Submitting
 * from the keyboard and pressing the button run the same function.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { orvaColors, orvaInk } from '../../../visual_kit/shop/design_tokens';
import { OrvaMaterialIcons } from '../../../visual_kit/shop/orva_material_icons';
import { OrvaTextInput } from '../../../visual_kit/shop/orva_text';

export function InlineSearch({
  label,
  value,
  onChange,
  onSearch,
  disabled = false,
}: {
  label: string;
  value: string;
  onChange: (text: string) => void;
  onSearch: () => void;
  disabled?: boolean;
}) {
  // The check stands here so that a keyboard submit is held back as well as a press. onSearch gets
  // no text, so the caller searches for the value it already holds.
  const search = () => {
    if (!disabled) onSearch();
  };
  // The button shows just an icon, so label names it for screen readers, besides naming the input
  // and serving as its placeholder.
  return (
    <View style={styles.row}>
      <OrvaTextInput
        aria-label={label}
        placeholder={label}
        placeholderTextColor={orvaColors.muted}
        value={value}
        editable={!disabled}
        onChangeText={onChange}
        returnKeyType="search"
        onSubmitEditing={search}
        style={styles.input}
      />
      <Pressable
        role="button"
        aria-label={label}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={search}
        style={[styles.button, disabled && styles.disabled]}
      >
        <OrvaMaterialIcons name="search" size={22} color={orvaInk} />
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    marginVertical: 5,
    borderWidth: 1,
    borderColor: '#E5E7EB',
    borderRadius: 12,
    backgroundColor: orvaColors.surface,
  },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    paddingHorizontal: 12,
    paddingVertical: 8,
    fontSize: 15,
    color: orvaInk,
  },
  button: { minWidth: 44, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  disabled: { opacity: 0.4 },
});
