/*
 * Dresses the bare controls for the work look. Most of the components turn their texts into work
 * wording in the look's language and hand these, with styles, to a bare control that does the
 * drawing. The status is drawn directly as a text, and the toggle adds just its tint.
 */
import { StyleSheet } from 'react-native';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { workLabel, workNotice } from '../../copy/work/work_labels';
import { statusText } from '../../format/status_text';
import {
  BareButton,
  BareCard,
  BareField,
  BareNotice,
  BareToggle,
  BareValue,
  mapTexts,
  valueRow,
} from '../bare_controls';
import type { InWork } from '../by_look';
import type {
  ButtonProps,
  CardProps,
  FieldProps,
  NoticeProps,
  StatusProps,
  ToggleProps,
  ValueProps,
} from '../control_props';

export const workSwitchTint = { on: orvaColors.text, off: orvaColors.border, thumbOn: orvaColors.surface };

export function WorkCard({ title, children, look: { language } }: InWork<CardProps>) {
  // An empty title counts as none and gives null rather than an empty label.
  return (
    <BareCard label={title ? workLabel(title, language) : null}>
      {mapTexts(children, (text) => (
        <OrvaText style={kitStyles.text}>{workLabel(text, language)}</OrvaText>
      ))}
    </BareCard>
  );
}

/**
 * look is taken out so that it does not reach the bare button; label comes after the spread and so
 * wins over one in the props.
 */
export function WorkButton({ look, ...button }: InWork<ButtonProps>) {
  return (
    <BareButton
      {...button}
      label={workLabel(button.title, look.language)}
      box={styles.button}
      topType={styles.buttonText}
    />
  );
}

export function WorkNotice({ text, ticks, look }: InWork<NoticeProps>) {
  return <BareNotice text={workNotice(text, look.language)} ticks={ticks} type={styles.notice} />;
}

export function WorkField({ look, ...field }: InWork<FieldProps>) {
  return <BareField {...field} label={workLabel(field.title, look.language)} input={styles.input} />;
}

export function WorkStatus({ value, t, look }: InWork<StatusProps>) {
  // status follows the kit's notice style, so its size 13 and weight win over what that style
  // sets.
  return (
    <OrvaText style={[kitStyles.notice, styles.status]}>
      {statusText(value, t, (text) => workLabel(text, look.language))}
    </OrvaText>
  );
}

export function WorkToggle(toggle: InWork<ToggleProps>) {
  return <BareToggle {...toggle} tint={workSwitchTint} />;
}

/**
 * The translated value goes in as shown, while the raw one stays among the props as value.
 */
export function WorkValue({ look: { language }, ...props }: InWork<ValueProps>) {
  return (
    <BareValue
      {...props}
      title={workLabel(props.title, language)}
      shown={workLabel(props.value, language)}
      layout={valueRow}
    />
  );
}

const styles = StyleSheet.create({
  button: { minHeight: 48 },
  buttonText: { fontSize: 15, lineHeight: 20 },
  notice: { color: orvaColors.muted },
  input: { minHeight: 48, backgroundColor: orvaColors.canvas },
  status: {
    alignSelf: 'flex-start',
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 14,
    backgroundColor: orvaColors.soft,
    fontSize: 13,
    fontWeight: '600',
  },
});
