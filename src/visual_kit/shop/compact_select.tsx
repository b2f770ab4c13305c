import { useId, useState } from 'react';
import { Pressable, type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { onFirstTap } from '../../platform/double_tap';
import { orvaColors } from './design_tokens';
import { kitStyles } from './kit_styles';
import { useShoppingLanguage } from './looks';
import { OrvaIcon } from './orva_icon';
import { OrvaText } from './orva_text';

const OPTIONS_AT_ONCE = 30;

/** A button with the current choice; a press unfolds the others below it. */
export function CompactSelect<Value extends string | number>({
  title,
  value,
  options,
  onChange,
  placeholder,
  identity,
  enabled = true,
  style,
  textStyle,
}: {
  title: string;
  value: Value | '' | null | undefined;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
  placeholder: string;
  /** What the choice belongs to: another one closes the list. */
  identity?: unknown;
  enabled?: boolean;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
}) {
  const isBuyer = useShoppingLanguage() !== null;
  const [list, setList] = useState({ identity, value, listed: 0 });
  if (!Object.is(list.identity, identity) || !Object.is(list.value, value)) setList({ identity, value, listed: 0 });
  const listId = useId();
  const { listed } = list;
  const show = (count: number) => setList({ identity, value, listed: count });
  const expanded = listed > 0;
  const shown = options.find((option) => option.value === value)?.label || placeholder;
  // Numbers need no language, and the select is given none.
  const nextRange = `${listed + 1}–${Math.min(options.length, listed + OPTIONS_AT_ONCE)} / ${options.length}`;
  return (
    <>
      <Pressable
        role="combobox"
        aria-label={`${title}: ${shown}`}
        aria-expanded={expanded}
        aria-controls={expanded ? listId : undefined}
        aria-disabled={!enabled}
        disabled={!enabled}
        onPress={onFirstTap(() => show(expanded ? 0 : OPTIONS_AT_ONCE))}
        style={[kitStyles.button, kitStyles.secondary, isBuyer && styles.buyerSelect, styles.select, style]}
      >
        <OrvaText style={[kitStyles.buttonText, styles.shown, textStyle]}>{shown}</OrvaText>
        <OrvaIcon name="chevron-down" size={18} style={expanded && styles.turned} />
      </Pressable>
      {expanded && (
        <View id={listId} role="radiogroup" aria-label={title}>
          {options.slice(0, listed).map((option) => (
            <Pressable
              key={option.value}
              role="radio"
              aria-label={option.label}
              aria-checked={option.value === value}
              aria-disabled={!enabled}
              disabled={!enabled}
              onPress={() => {
                show(0);
                onChange(option.value);
              }}
              style={[kitStyles.button, option.value !== value && kitStyles.secondary, isBuyer && styles.buyerOption]}
            >
              <OrvaText style={kitStyles.buttonText}>{option.label}</OrvaText>
            </Pressable>
          ))}
        </View>
      )}
      {expanded && options.length > listed && (
        <Pressable
          role="button"
          aria-label={`${title}: ${nextRange}`}
          aria-disabled={!enabled}
          disabled={!enabled}
          onPress={() => show(listed + OPTIONS_AT_ONCE)}
          style={[kitStyles.button, kitStyles.secondary, isBuyer && styles.buyerOption, styles.more]}
        >
          <OrvaText style={kitStyles.buttonText}>{nextRange}</OrvaText>
          <OrvaIcon name="chevron-down" size={18} />
        </Pressable>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  select: { flexDirection: 'row', justifyContent: 'space-between', gap: 8 },
  buyerSelect: { minHeight: 44, marginVertical: 0, paddingHorizontal: 8, paddingVertical: 6 },
  buyerOption: { minHeight: 44, borderColor: orvaColors.border },
  more: { flexDirection: 'row', gap: 8 },
  shown: { flexShrink: 1, textAlign: 'left' },
  turned: { transform: [{ rotate: '180deg' }] },
});
