/*
 * Draws a rounded pill that is either a button or one choice of a radio group, and the wrapping
 * row in which such choices stand. The pill keeps no state: the parent passes `selected` and
 * changes it in answer to `onPress`. The group gives only the role, the spoken label and the
 * layout, and does not check that one choice at most is selected.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { shoppingStyles } from './shopping_styles';

/** With `selected` it is one of a group of choices, without it a plain button. */
export function BuyerCategoryPill({
  title,
  label,
  selected,
  compact = false,
  disabled = false,
  onPress,
}: {
  title: string;
  label?: string;
  /**
   * False and undefined differ: false gives an unchecked radio, undefined a button. A choice in a
   * group must pass false rather than leave it out.
   */
  selected?: boolean;
  /** Five short ones fit a row on a narrow phone. */
  compact?: boolean;
  disabled?: boolean;
  /**
   * Called without the press event, so a handler with an optional parameter does not take the
   * event for it.
   */
  onPress: () => unknown;
}) {
  return (
    <Pressable
      role={selected === undefined ? 'button' : 'radio'}
      aria-label={label}
      aria-checked={selected}
      disabled={disabled}
      onPress={() => onPress()}
      style={[styles.pill, compact && styles.compact, selected && styles.selected, disabled && shoppingStyles.faded]}
    >
      <OrvaText style={[styles.title, selected && styles.selectedTitle]}>{title}</OrvaText>
    </Pressable>
  );
}

export function PillGroup({ label, children }: { label?: string; children: ReactNode }) {
  return (
    <View role="radiogroup" aria-label={label} style={shoppingStyles.pills}>
      {children}
    </View>
  );
}

/**
 * The radius of 22 is half the least height of 44, so a pill of one line has fully round ends.
 */
const styles = StyleSheet.create({
  pill: {
    minWidth: 44,
    minHeight: 44,
    maxWidth: '100%',
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 22,
    backgroundColor: orvaColors.pale,
  },
  compact: { paddingHorizontal: 6 },
  selected: { backgroundColor: orvaColors.text },
  title: { fontSize: 14, lineHeight: 20, fontWeight: '500' },
  selectedTitle: { color: orvaColors.surface },
});
