import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { s } from './kit_styles';
import { OrvaIcon } from './orva_icon';
import { OrvaText } from './orva_text';

const MOST_OPTIONS = 30;

/** A button with the current choice; a press unfolds the others below it. */
export function CompactSelect<Value extends string | number>({
  title,
  value,
  options,
  onChange,
  placeholder,
  identity,
  enabled = true,
}: {
  title: string;
  value: Value | '';
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
  placeholder: string;
  /** What the choice belongs to: another one closes the list. */
  identity: string;
  enabled?: boolean;
}) {
  const owner = JSON.stringify([identity, value]);
  const [expandedFor, setExpandedFor] = useState<string | null>(null);
  const expanded = expandedFor === owner;
  const shown = options.find((option) => option.value === value)?.label || placeholder;
  return (
    <>
      <Pressable
        role="combobox"
        aria-label={`${title}: ${shown}`}
        aria-expanded={expanded}
        aria-disabled={!enabled}
        disabled={!enabled}
        onPress={() => setExpandedFor(expanded ? null : owner)}
        style={[s.button, s.secondary, styles.select]}
      >
        <OrvaText style={[s.buttonText, styles.shown]}>{shown}</OrvaText>
        <OrvaIcon name="chevron-down" size={18} style={expanded && styles.turned} />
      </Pressable>
      {expanded &&
        options.slice(0, MOST_OPTIONS).map((option) => (
          <Pressable
            key={option.value}
            role="button"
            aria-label={option.label}
            aria-selected={option.value === value}
            aria-disabled={!enabled}
            disabled={!enabled}
            onPress={() => {
              setExpandedFor(null);
              onChange(option.value);
            }}
            style={[s.button, option.value !== value && s.secondary]}
          >
            <OrvaText style={s.buttonText}>{option.label}</OrvaText>
          </Pressable>
        ))}
    </>
  );
}

const styles = StyleSheet.create({
  select: { flexDirection: 'row', justifyContent: 'space-between' },
  shown: { flexShrink: 1, textAlign: 'left' },
  turned: { transform: [{ rotate: '180deg' }] },
});
