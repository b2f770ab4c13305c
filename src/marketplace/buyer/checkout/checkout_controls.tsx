/*
 * Draws the rows, pills, tick boxes, links and notices of the checkout. None of them keeps state:
 * what is selected, checked or expanded comes in as a prop, and a tap only calls back, so the
 * picture changes when the parent renders again with new props. Roles and aria values are set from
 * the same props as the styles, which keeps what is read aloud in step with what is shown.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { onFirstTap } from '../../../platform/double_tap';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import type { OrvaIconName } from '../../../visual_kit/shop/icon_paths';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { checkoutStyles } from './checkout_styles';

/**
 * Leaving out `onPress` makes the row plain text, and `actionLabel` then goes unused.
 */
type ActionProps = {
  icon: OrvaIconName;
  title: string;
  detail: string;
  actionLabel: string;
  onPress?: () => void;
  children?: ReactNode;
};

export function CheckoutAction({ icon, title, detail, actionLabel, onPress, children }: ActionProps) {
  // Shared by both forms of the row, so that the pressable and the plain one show the same
  // content.
  const facts = (
    <>
      <View style={checkoutStyles.icon}>
        <OrvaIcon name={icon} />
      </View>
      <View style={checkoutStyles.fill}>
        <OrvaText style={checkoutStyles.heading}>{title}</OrvaText>
        <OrvaText style={checkoutStyles.muted}>{detail}</OrvaText>
      </View>
    </>
  );
  // The children sit beside the pressable and not inside it, so controls placed there keep their
  // own taps and labels.
  return (
    <View>
      {onPress ? (
        <Pressable
          role="button"
          aria-label={actionLabel}
          accessibilityHint={`${title}: ${detail}`}
          onPress={onPress}
          style={checkoutStyles.action}
        >
          {facts}
          <OrvaIcon name="chevron-right" color={orvaColors.muted} />
        </Pressable>
      ) : (
        <View style={checkoutStyles.action}>{facts}</View>
      )}
      {children}
    </View>
  );
}

type PillProps = {
  label: string;
  accessibilityLabel?: string;
  selected: boolean;
  disabled?: boolean;
  onPress: () => void;
};

/**
 * Acts as one radio button of a group, but knows nothing of the others: the parent must see to it
 * that one is selected. A tap on a pill that is already selected still calls `onPress`.
 */
export function CheckoutPill({ label, accessibilityLabel = label, selected, disabled = false, onPress }: PillProps) {
  return (
    <Pressable
      role="radio"
      aria-label={accessibilityLabel}
      aria-checked={selected}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={5}
      onPress={onPress}
      style={[checkoutStyles.pill, selected && styles.selected, disabled && checkoutStyles.dimmed]}
    >
      <OrvaText style={[checkoutStyles.pillText, selected && styles.selectedText]}>{label}</OrvaText>
    </Pressable>
  );
}

type ConsentProps = {
  label: string;
  text?: string;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
};

/**
 * The text becomes a hint only where it differs from the label, or the same words would be given
 * twice. The new value is the opposite of `checked` as last rendered, so two taps before a render
 * would both ask for the same value.
 */
export function ConsentBox({ label, text = label, checked, disabled = false, onChange }: ConsentProps) {
  return (
    <Pressable
      role="checkbox"
      aria-label={label}
      accessibilityHint={text === label ? undefined : text}
      aria-checked={checked}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onFirstTap(() => onChange(!checked))}
      style={[checkoutStyles.consent, disabled && checkoutStyles.dimmed]}
    >
      <View style={[checkoutStyles.checkbox, checked && styles.ticked]}>
        {checked && <OrvaIcon name="check" size={18} />}
      </View>
      <OrvaText style={[checkoutStyles.body, checkoutStyles.fill]}>{text}</OrvaText>
    </Pressable>
  );
}

/**
 * Leave `expanded` undefined for a link that opens nothing in place; false and true mark a section
 * that is closed or open.
 */
type LinkProps = { text: string; label?: string; icon?: OrvaIconName; expanded?: boolean; onPress: () => void };

export function TextLink({ text, label = text, icon, expanded, onPress }: LinkProps) {
  // An open section gets the right chevron, which the `upwards` style turns by -90 degrees to
  // point up. A closed one points down and a plain link right. A given icon replaces the chevron
  // and isn't turned.
  const pointer = expanded === false ? 'chevron-down' : 'chevron-right';
  return (
    <Pressable role="button" aria-label={label} aria-expanded={expanded} onPress={onPress} style={checkoutStyles.link}>
      <OrvaText style={[checkoutStyles.body, styles.link]}>{text}</OrvaText>
      <View style={expanded && !icon && styles.upwards}>
        <OrvaIcon name={icon ?? pointer} size={18} color={orvaColors.muted} />
      </View>
    </Pressable>
  );
}

export function NoticeBox({ icon, title, text }: { icon: OrvaIconName; title: string; text: string }) {
  return (
    <View style={checkoutStyles.notice}>
      <OrvaIcon name={icon} />
      <View style={checkoutStyles.fill}>
        <OrvaText style={checkoutStyles.heading}>{title}</OrvaText>
        <OrvaText style={checkoutStyles.body}>{text}</OrvaText>
      </View>
    </View>
  );
}

/**
 * These come after the shared styles in each array, and the later entry wins, so the selected
 * colours replace the default ones.
 */
const styles = StyleSheet.create({
  selected: { backgroundColor: orvaColors.text, borderColor: orvaColors.text },
  selectedText: { color: orvaColors.surface },
  ticked: { backgroundColor: orvaColors.accent, borderColor: orvaColors.accent },
  link: { flexShrink: 1, fontWeight: '600' },
  upwards: { transform: [{ rotate: '-90deg' }] },
});
