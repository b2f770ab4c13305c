import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { OrvaIconName } from '../../../visual_kit/shop/icon_paths';
import { buyerColors } from '../../../visual_kit/shop/looks';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { cp } from './checkout_styles';

type ActionProps = {
  icon: OrvaIconName;
  title: string;
  detail: string;
  actionLabel: string;
  onPress?: () => void;
  children?: ReactNode;
};

export function CheckoutAction({ icon, title, detail, actionLabel, onPress, children }: ActionProps) {
  const facts = (
    <>
      <View style={cp.icon}>
        <OrvaIcon name={icon} />
      </View>
      <View style={cp.fill}>
        <OrvaText style={cp.heading}>{title}</OrvaText>
        <OrvaText style={cp.muted}>{detail}</OrvaText>
      </View>
    </>
  );
  return (
    <View>
      {onPress ? (
        <Pressable
          role="button"
          aria-label={actionLabel}
          accessibilityHint={`${title}: ${detail}`}
          onPress={onPress}
          style={cp.action}
        >
          {facts}
          <OrvaIcon name="chevron-right" color={buyerColors.muted} />
        </Pressable>
      ) : (
        <View style={cp.action}>{facts}</View>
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
      style={[cp.pill, selected && styles.selected, disabled && cp.dimmed]}
    >
      <OrvaText style={[cp.pillText, selected && styles.selectedText]}>{label}</OrvaText>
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

export function ConsentBox({ label, text = label, checked, disabled = false, onChange }: ConsentProps) {
  return (
    <Pressable
      role="checkbox"
      aria-label={label}
      accessibilityHint={text === label ? undefined : text}
      aria-checked={checked}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => onChange(!checked)}
      style={[cp.consent, disabled && cp.dimmed]}
    >
      <View style={[cp.checkbox, checked && styles.ticked]}>{checked && <OrvaIcon name="check" size={18} />}</View>
      <OrvaText style={[cp.body, cp.fill]}>{text}</OrvaText>
    </Pressable>
  );
}

type LinkProps = { text: string; label?: string; icon?: OrvaIconName; expanded?: boolean; onPress: () => void };

export function TextLink({ text, label = text, icon, expanded, onPress }: LinkProps) {
  const pointer = expanded === false ? 'chevron-down' : 'chevron-right';
  return (
    <Pressable role="button" aria-label={label} aria-expanded={expanded} onPress={onPress} style={cp.link}>
      <OrvaText style={[cp.body, styles.link]}>{text}</OrvaText>
      <View style={expanded && !icon && styles.upwards}>
        <OrvaIcon name={icon ?? pointer} size={18} color={buyerColors.muted} />
      </View>
    </Pressable>
  );
}

export function NoticeBox({ icon, title, text }: { icon: OrvaIconName; title: string; text: string }) {
  return (
    <View style={cp.notice}>
      <OrvaIcon name={icon} />
      <View style={cp.fill}>
        <OrvaText style={cp.heading}>{title}</OrvaText>
        <OrvaText style={cp.body}>{text}</OrvaText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  selected: { backgroundColor: buyerColors.text, borderColor: buyerColors.text },
  selectedText: { color: buyerColors.surface },
  ticked: { backgroundColor: buyerColors.accent, borderColor: buyerColors.accent },
  link: { flexShrink: 1, fontWeight: '600' },
  upwards: { transform: [{ rotate: '-90deg' }] },
});
