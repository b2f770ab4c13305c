import { useContext } from 'react';
import { StyleSheet } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { s } from '../../../../visual_kit/shop/kit_styles';
import { BusinessMenuContext, businessColors } from '../../../../visual_kit/shop/looks';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { businessLabel, businessName, businessReason } from '../../copy/business_copy';
import { businessZoneLabel } from '../../format/business_dates';
import { statusText } from '../../format/status_text';
import {
  BareButton,
  BareCard,
  BareNotice,
  BareToggle,
  BareValue,
  isSecondary,
  mapTexts,
  valueText,
} from '../bare_controls';
import type { InBusiness } from '../by_look';
import type { ButtonProps, CardProps, NoticeProps, StatusProps, ToggleProps, ValueProps } from '../control_props';
import { b } from './business_styles';

/** A shop that is called "work" or "OWNER" keeps its name. */
const wording = (userText: boolean | undefined) => (userText ? businessName : businessLabel);

export function BusinessCard({ title, userText, children, look: { language } }: InBusiness<CardProps>) {
  return (
    <BareCard label={title ? wording(userText)(title, language) : null} box={b.card} heading={b.heading}>
      {mapTexts(children, (text) => (
        <OrvaText style={s.text}>{businessLabel(text, language)}</OrvaText>
      ))}
    </BareCard>
  );
}

export function BusinessButton({ look, ...button }: InBusiness<ButtonProps>) {
  const inMenu = useContext(BusinessMenuContext);
  return (
    <BareButton
      {...button}
      label={wording(button.userText)(button.title, look.language)}
      box={[b.button, isSecondary(button) && b.secondary, button.disabled && b.disabled, inMenu && styles.menuButton]}
      type={[b.buttonText, inMenu && styles.menuText]}
    />
  );
}

export function BusinessNotice({ text, look }: InBusiness<NoticeProps>) {
  return <BareNotice text={businessLabel(text, look.language)} type={b.notice} />;
}

export function BusinessStatus({ value, t, look }: InBusiness<StatusProps>) {
  return (
    <OrvaText style={[s.notice, b.status]}>
      {statusText(value, t, (text) => businessLabel(text, look.language))}
    </OrvaText>
  );
}

export function BusinessToggle({ look, ...toggle }: InBusiness<ToggleProps>) {
  return (
    <BareToggle
      {...toggle}
      title={businessLabel(toggle.title, look.language)}
      box={styles.toggle}
      type={b.choiceText}
      tint={{ on: businessColors.text, off: businessColors.border, thumbOn: businessColors.accent }}
    />
  );
}

function shownValue({ value, zone, reason, userText }: ValueProps, language: AppLanguage): string {
  if (zone) return businessZoneLabel(value, language);
  return (reason ? businessReason : wording(userText))(valueText(value), language);
}

export function BusinessValue({ look: { language }, ...props }: InBusiness<ValueProps>) {
  return (
    <BareValue
      {...props}
      title={businessLabel(props.title, language)}
      shown={shownValue(props, language)}
      layout={{ box: b.value, title: [b.label, b.valueTitle], text: b.valueText }}
    />
  );
}

const styles = StyleSheet.create({
  menuButton: { marginVertical: 0 },
  menuText: { fontSize: 14, lineHeight: 20 },
  toggle: { minHeight: 56, justifyContent: 'space-between', columnGap: 16 },
});
