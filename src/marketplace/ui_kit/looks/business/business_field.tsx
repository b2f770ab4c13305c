/*
 * Dresses the bare field for the business look and sends fields with a `date` through an editor of
 * their own. A plain field only gets its label and styles, plus a readable name if it holds a time
 * zone. The date editor keeps the text being typed in its own state, passes each change to the
 * page, and on blur passes the normalised value if the text could be read. Both end in BareField,
 * which draws the input.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { businessCopy, businessLabel } from '../../copy/business_copy';
import { businessDateEdit, businessDateInput, businessZoneLabel } from '../../format/business_dates';
import { BareField, type BareFieldProps } from '../bare_controls';
import type { InBusiness } from '../by_look';
import type { FieldProps } from '../control_props';
import { businessStyles } from './business_styles';

/**
 * `dressed` is shared by both branches. The multiline height goes in as `topInput`, so a compact
 * field can't shrink it.
 */
export function BusinessField({ look, ...field }: InBusiness<FieldProps>) {
  const dressed: BareFieldProps = {
    ...field,
    label: businessLabel(field.title, look.language),
    box: businessStyles.field,
    input: businessStyles.input,
    topInput: field.multiline && styles.multiline,
  };
  // The title goes on with the form of a date that this look doesn't ask for.
  if (field.date) return <DateField {...dressed} label={dressed.label.split(' · ')[0] ?? ''} look={look} />;
  // An empty zone field gets no name and falls back to the field's own `displayValue`. BareField
  // shows the name only at rest; on focus the raw value appears.
  const zoneName = field.zone && field.value ? businessZoneLabel(field.value, look.language) : undefined;
  return <BareField {...dressed} displayValue={zoneName ?? field.displayValue} />;
}

/**
 * A bare date has the shortest hint. A date with time is hinted as an instant if no zone is given,
 * and otherwise as a local time with the zone named.
 */
function dateHint({ date, timeZone }: FieldProps, language: AppLanguage): string {
  if (date === 'date') return businessCopy(language, 'dateInput');
  if (!timeZone) return businessCopy(language, 'instantInput');
  return `${businessCopy(language, 'dateInput')} HH:mm · ${businessZoneLabel(timeZone, language)}`;
}

/** The page gets each text as it is typed, and the server's form of it when the person leaves the field. */
function DateField({ look: { identity: business, language }, ...field }: InBusiness<BareFieldProps>) {
  const { date, timeZone, value, compact, onChange } = field;
  // What was typed for one business or zone must not be read as a time of another.
  const identity = JSON.stringify([business, date, timeZone]);
  // Null means no edit is going on. `typed: null` means the field has focus but nothing was typed
  // yet, so the page's value is still shown.
  const [started, setStarted] = useState<{ identity: string; typed: string | null } | null>(null);
  const typed = started?.identity === identity ? started.typed : null;
  const read = (text: string) => businessDateEdit(text, date === 'date', timeZone);

  // The early return keeps a mere visit from rewriting the value: focus and blur without typing
  // never call `onChange`. A text with an issue is left as the page has it, so the person can
  // correct it, and a text already in its final form isn't sent twice.
  function endEdit() {
    setStarted(null);
    if (typed === null) return;
    const edit = read(typed);
    if (!edit.issue && edit.value !== typed) onChange(edit.value);
  }

  const label = field.compactLabel || field.label;
  // A compact field shows the hint only during an edit, joined to the label; otherwise it has its
  // own line.
  const hint = dateHint(field, language);
  // Judged on the page's value, not on `typed`. As each keystroke goes to the page, the message
  // follows the typing once the page hands the text back.
  const { issue } = read(String(value ?? ''));
  return (
    <BareField
      {...field}
      value={typed ?? businessDateInput(value)}
      onFocus={() => setStarted({ identity, typed: null })}
      onChange={(text) => {
        setStarted({ identity, typed: text });
        onChange(text);
      }}
      onBlur={endEdit}
      caption={
        <>
          <OrvaText style={businessStyles.label}>{compact && started ? `${label} · ${hint}` : label}</OrvaText>
          {!compact && <OrvaText style={businessStyles.label}>{hint}</OrvaText>}
        </>
      }
      below={
        issue && (
          <OrvaText accessibilityLiveRegion="polite" style={kitStyles.error}>
            {businessCopy(language, issue)}
          </OrvaText>
        )
      }
    />
  );
}

const styles = StyleSheet.create({ multiline: { minHeight: 88, textAlignVertical: 'top' } });
