/*
 * Draws a search field with a magnifier button in front of the input. The text belongs to the
 * parent: each edit goes out through `onChange` and comes back as `value`. The button and the
 * keyboard's search key both call `onSearch` with no text, so the parent searches for what it
 * holds itself.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaTextInput } from '../../../visual_kit/shop/orva_text';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';

export function ShoppingSearch({
  language,
  value,
  onChange,
  onSearch,
  label,
  disabled = false,
}: {
  language: AppLanguage;
  value: string;
  onChange: (text: string) => void;
  onSearch: () => void;
  /**
   * Serves as placeholder and as spoken name, so the field keeps its name when typed text hides
   * the placeholder.
   */
  label?: string;
  /**
   * Locks the button and the input together, so neither way to start a search stays open.
   */
  disabled?: boolean;
}) {
  const name = label ?? shoppingCopy(language, 'search');
  return (
    <View style={styles.field}>
      <Pressable
        role="button"
        aria-label={shoppingCopy(language, 'find')}
        disabled={disabled}
        onPress={() => onSearch()}
        style={styles.button}
      >
        <OrvaIcon name="search" size={20} color={orvaColors.muted} />
      </Pressable>
      <OrvaTextInput
        aria-label={name}
        placeholder={name}
        placeholderTextColor={orvaColors.muted}
        value={value}
        editable={!disabled}
        returnKeyType="search"
        onChangeText={onChange}
        onSubmitEditing={() => onSearch()}
        style={styles.input}
      />
    </View>
  );
}

/**
 * `minWidth: 0` lets the input shrink beside the button, which keeps its 48 points.
 */
const styles = StyleSheet.create({
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    borderWidth: 1,
    borderColor: orvaColors.border,
    borderRadius: 14,
    backgroundColor: orvaColors.surface,
  },
  button: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  input: { flex: 1, minWidth: 0, minHeight: 48, paddingRight: 12, fontSize: 15, color: orvaColors.text },
});
