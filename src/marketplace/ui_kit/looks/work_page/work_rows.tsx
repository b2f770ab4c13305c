/*
 * Provides the rows, panels and inputs that work pages list their content and preferences with.
 * List rows and info panels share one block of words beside an icon, and differ in the frame
 * around it and in whether it can be pressed. The preference inputs are controlled: the value
 * comes from the parent and each change goes back to it, with nothing kept here.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import type { OrvaIconName } from '../../../../visual_kit/shop/icon_paths';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaText, OrvaTextInput } from '../../../../visual_kit/shop/orva_text';
import { BareToggle } from '../bare_controls';
import type { ToggleProps } from '../control_props';
import { workSwitchTint } from '../work/work_controls';
import { workPageStyles, workStyles } from '../work/work_styles';

type Entry = { icon?: OrvaIconName; title: string; detail?: string | null; children?: ReactNode };

/**
 * An empty `detail` is dropped like a missing one, so it leaves no blank line. `children` stand
 * below the text, in the same column.
 */
function Words({ title, detail, children }: Entry) {
  return (
    <View style={workStyles.filling}>
      <OrvaText style={workPageStyles.rowTitle}>{title}</OrvaText>
      {detail ? <OrvaText style={workPageStyles.detail}>{detail}</OrvaText> : null}
      {children}
    </View>
  );
}

export function WorkListRow({
  icon = 'chevron-right',
  media,
  onPress,
  disabled = false,
  ...words
}: Entry & { media?: ReactNode; onPress?: () => void; disabled?: boolean }) {
  // Any falsy `media` gives way to the icon. The box changes with it: 64 wide for media, a tinted
  // square of 40 for an icon.
  const content = (
    <>
      <View style={media ? styles.media : workPageStyles.rowIcon}>{media || <OrvaIcon name={icon} size={23} />}</View>
      <Words {...words} />
    </>
  );
  // Without `onPress` the row is plain content: no button role, no chevron, and `disabled` has no
  // effect.
  if (!onPress) return <View style={workPageStyles.row}>{content}</View>;
  return (
    <Pressable
      role="button"
      aria-label={words.title}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => onPress()}
      style={workPageStyles.row}
    >
      {content}
      <OrvaIcon name="chevron-right" size={20} />
    </Pressable>
  );
}

/**
 * The order of the styles matters: `accent` comes last so that its colours replace the panel's
 * border and background.
 */
export function WorkInfoPanel({ icon = 'shield-check', accent = false, ...words }: Entry & { accent?: boolean }) {
  return (
    <View style={[workPageStyles.panel, styles.panel, accent && workPageStyles.accent]}>
      <OrvaIcon name={icon} size={23} />
      <Words {...words} />
    </View>
  );
}

/** `label` is what the eye reads, `title` what a screen reader says. */
export function WorkPreferenceField({
  title,
  label,
  value,
  onChange,
  currency,
  placeholder,
  number = false,
}: {
  title: string;
  label: string;
  value: string;
  /**
   * Receives the text as typed. `number` only picks the decimal keyboard and neither parses nor
   * rejects anything, so the parent must check the value.
   */
  onChange: (text: string) => void;
  currency?: string | null;
  placeholder?: string;
  number?: boolean;
}) {
  return (
    <View style={styles.field}>
      <OrvaText style={workPageStyles.detail}>{label}</OrvaText>
      <View style={styles.inputBox}>
        <OrvaTextInput
          aria-label={title}
          value={value}
          onChangeText={onChange}
          placeholder={placeholder}
          placeholderTextColor={orvaColors.muted}
          keyboardType={number ? 'decimal-pad' : 'default'}
          style={[workStyles.filling, styles.input]}
        />
        {currency ? <OrvaText style={workPageStyles.detail}>{currency}</OrvaText> : null}
      </View>
    </View>
  );
}

/**
 * The look's own props follow the spread, so a caller can't replace the box, text style or tint.
 */
export function WorkPreferenceToggle(toggle: ToggleProps & { label: string }) {
  return <BareToggle {...toggle} box={styles.toggle} type={workPageStyles.rowTitle} tint={workSwitchTint} />;
}

/**
 * The input's 48 and the box's two borders of 1 add up to the box's minimum of 50, so an empty
 * field fits exactly.
 */
const styles = StyleSheet.create({
  media: { width: 64 },
  panel: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  field: { gap: 8, marginVertical: 8 },
  inputBox: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderColor: orvaColors.border,
    borderRadius: 12,
    backgroundColor: orvaColors.surface,
  },
  input: { minHeight: 48, padding: 0, fontSize: 16, lineHeight: 23, color: orvaColors.text },
  toggle: { minHeight: 50, columnGap: 12, paddingVertical: 6 },
});
