// Each takes one of the kit's buttons, which outside the business look stays what it is.
import type { ReactElement } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { useBusinessVisual } from '../../../../visual_kit/shop/looks';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { useBuyerOrderPresentation } from '../../frame/order_surface';
import { businessStyles } from '../business/business_styles';
import type { ButtonProps } from '../control_props';

export const BUSINESS_PRIMARY = 'business-primary';

type OneButton = { children: ReactElement<ButtonProps> };

type PrimaryProps = OneButton & {
  active?: boolean;
  title?: string;
  /** The facts that the action rests on: a press on a button drawn for other facts does nothing. */
  intent?: string;
  /** Stands as the page's title while the action is at the bottom. */
  heading?: string;
};

/** Hands its button to the bottom of a managed frame. Of several, the frame shows the one that came last. */
export function BusinessPrimaryAction({ active = true, title, intent, heading, children }: PrimaryProps) {
  const look = useBusinessVisual();
  const { disabled, onPress } = children.props;
  const label = title ?? children.props.title ?? '';
  const action = active && look && onPress && label.trim() ? { title: label, intent, disabled, onPress } : undefined;
  return useBuyerOrderPresentation(action ? BUSINESS_PRIMARY : 'business-inactive', heading, action) ? null : children;
}

export function BusinessInlineAction({ children }: OneButton) {
  const { title, disabled = false, onPress } = children.props;
  if (!useBusinessVisual()) return children;
  return (
    <Pressable
      role="button"
      aria-label={title ?? ''}
      disabled={disabled}
      onPress={() => onPress?.()}
      style={[styles.inline, disabled && businessStyles.disabled]}
    >
      <OrvaText style={styles.inlineText}>{title}</OrvaText>
    </Pressable>
  );
}

export function BusinessPill({ children }: OneButton) {
  const { title, disabled = false, onPress, checked, secondary } = children.props;
  if (!useBusinessVisual()) return children;
  const selected = checked ?? secondary === false;
  return (
    <Pressable
      role="radio"
      aria-label={title ?? ''}
      aria-checked={selected}
      disabled={disabled}
      onPress={() => onPress?.()}
      style={[styles.pill, selected && styles.selected, disabled && businessStyles.disabled]}
    >
      <OrvaText style={[styles.pillText, selected && styles.selectedText]}>{title}</OrvaText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  inline: { minWidth: 44, minHeight: 44, justifyContent: 'center' },
  inlineText: { fontSize: 15, lineHeight: 21, fontWeight: '600', textDecorationLine: 'underline' },
  pill: {
    minWidth: 44,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderWidth: 1,
    borderColor: orvaColors.border,
    borderRadius: 22,
    backgroundColor: orvaColors.surface,
  },
  selected: { borderColor: orvaColors.text, backgroundColor: orvaColors.text },
  pillText: { fontSize: 14, lineHeight: 20, fontWeight: '600' },
  selectedText: { color: orvaColors.surface },
});
