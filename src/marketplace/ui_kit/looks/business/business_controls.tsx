/*
 * Gives the bare controls the words and styles of the business look. Each component takes `look`
 * for its language, words its texts through the business copy, and passes the result with its
 * styles to a bare counterpart, which does the drawing and the behaviour. Status is the exception
 * and draws its own text. Texts marked `userText` go through `businessName` instead of
 * `businessLabel`, and that choice is made in one place, `wording`.
 */
import { useContext } from 'react';
import { StyleSheet } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { BusinessMenuContext } from '../../../../visual_kit/shop/looks';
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
import { businessStyles } from './business_styles';

/** A shop that is called "work" or "OWNER" keeps its name. */
const wording = (userText: boolean | undefined) => (userText ? businessName : businessLabel);

/**
 * Bare strings and numbers among the children are worded and wrapped, because React Native can't
 * draw text outside a text element. Elements pass through untouched. A missing or empty title
 * gives a null label, and so no heading.
 */
export function BusinessCard({ title, userText, children, look: { language } }: InBusiness<CardProps>) {
  return (
    <BareCard
      label={title ? wording(userText)(title, language) : null}
      box={businessStyles.card}
      heading={businessStyles.heading}
    >
      {mapTexts(children, (text) => (
        <OrvaText style={kitStyles.text}>{businessLabel(text, language)}</OrvaText>
      ))}
    </BareCard>
  );
}

/**
 * Inside a BusinessMenu the context makes the button flatter and its text smaller; the menu styles
 * stand last to win over the look's. The worded label is not used for a `literal` button, as
 * BareButton then shows the title itself.
 */
export function BusinessButton({ look, ...button }: InBusiness<ButtonProps>) {
  const inMenu = useContext(BusinessMenuContext);
  return (
    <BareButton
      {...button}
      label={wording(button.userText)(button.title, look.language)}
      box={[
        businessStyles.button,
        isSecondary(button) && businessStyles.secondary,
        button.disabled && businessStyles.disabled,
        inMenu && styles.menuButton,
      ]}
      type={[businessStyles.buttonText, inMenu && styles.menuText]}
    />
  );
}

export function BusinessNotice({ text, ticks, look }: InBusiness<NoticeProps>) {
  return <BareNotice text={businessLabel(text, look.language)} ticks={ticks} type={businessStyles.notice} />;
}

/**
 * The wording is handed over as a function, so `statusText` decides which texts go through it.
 */
export function BusinessStatus({ value, t, look }: InBusiness<StatusProps>) {
  return (
    <OrvaText style={[kitStyles.notice, businessStyles.status]}>
      {statusText(value, t, (text) => businessLabel(text, look.language))}
    </OrvaText>
  );
}

/**
 * `title` stands after the spread so that the worded one replaces the raw one.
 */
export function BusinessToggle({ look, ...toggle }: InBusiness<ToggleProps>) {
  return (
    <BareToggle
      {...toggle}
      title={businessLabel(toggle.title, look.language)}
      box={styles.toggle}
      type={businessStyles.choiceText}
      tint={{ on: orvaColors.text, off: orvaColors.border, thumbOn: orvaColors.accent }}
    />
  );
}

/**
 * The cases rank: `zone` first, then `reason`, then `userText`. A zone gets the raw value. The
 * others get `valueText`, so a null value reaches them as MISSING.
 */
function shownValue({ value, zone, reason, userText }: ValueProps, language: AppLanguage): string {
  if (zone) return businessZoneLabel(value, language);
  return (reason ? businessReason : wording(userText))(valueText(value), language);
}

/**
 * `shownValue` reads the raw props, while the title is replaced only in what goes on to BareValue.
 */
export function BusinessValue({ look: { language }, ...props }: InBusiness<ValueProps>) {
  return (
    <BareValue
      {...props}
      title={businessLabel(props.title, language)}
      shown={shownValue(props, language)}
      layout={{
        box: businessStyles.value,
        title: [businessStyles.label, businessStyles.valueTitle],
        text: businessStyles.valueText,
      }}
    />
  );
}

const styles = StyleSheet.create({
  menuButton: { marginVertical: 0 },
  menuText: { fontSize: 14, lineHeight: 20 },
  toggle: { minHeight: 56, justifyContent: 'space-between', columnGap: 16 },
});
