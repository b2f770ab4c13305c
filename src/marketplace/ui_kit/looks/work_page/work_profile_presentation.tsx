/*
 * Shows a worker's profile: rows that lead to the settings, the income of one task, and a primary
 * action that opens the income. The task comes in untyped and is taken apart level by level before
 * drawing. The component keeps no state; presses go to the parent's callbacks, and one `disabled`
 * flag holds back all of them.
 */
import { StyleSheet, View } from 'react-native';
import { formatCurrencyAmount } from '../../../../localisation/exact_money';
import type { AppLanguage } from '../../../../localisation/languages';
import { fieldsOf } from '../../../../toolkit/lenient_values';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { Button } from '../../controls/button';
import { workPresentationText } from '../../copy/work/work_page_texts';
import { workPageStyles } from '../work/work_styles';
import { WorkPrimaryAction } from './work_primary_action';
import { WorkListRow } from './work_rows';

/**
 * Icon, title key and detail key, in that order. `as const` keeps the keys literal, so `text` can
 * check them; the title key also serves as the React key and must stay unique.
 */
const SETTINGS = [
  ['shield-check', 'reserve', 'reserveHelp'],
  ['wallet', 'cash', 'cashHelp'],
  ['calendar-days', 'subscription', 'subscriptionHelp'],
] as const;

export function WorkProfilePresentation({
  language,
  task,
  onIncome,
  onSettings,
  onSecurity,
  disabled = false,
}: {
  language: AppLanguage;
  task?: unknown;
  onIncome: () => void;
  onSettings: () => void;
  /**
   * Without it the security row is left out, not disabled.
   */
  onSecurity?: () => void;
  disabled?: boolean;
}) {
  const text = (key: Parameters<typeof workPresentationText>[1]) => workPresentationText(language, key);
  // Two things are called `fee`: the object under `physical` and the amount inside it. For `{ fee:
  // { fee: '18.5', currency: 'TJS' } }` the amount is '18.5'. The outer one alone chooses between
  // 'pending' and 'unknown', whatever the amount holds.
  const { id, revision, physical } = fieldsOf(task);
  const { fee } = fieldsOf(physical);
  const { fee: amount, currency } = fieldsOf(fee);
  const toSettings = { onPress: onSettings, disabled };
  // The primary action's intent carries the task's id and revision, so a new revision makes a
  // button drawn for the old one inert. Without a task both are written as null.
  return (
    <>
      <WorkListRow icon="user-round" title={text('working')} detail={text('admission')} {...toSettings} />
      <OrvaText role="heading" style={workPageStyles.section}>
        {text('income')}
      </OrvaText>
      <View style={workPageStyles.value}>
        <OrvaText style={workPageStyles.detail}>{text('earned')}</OrvaText>
        <OrvaText style={[workPageStyles.rowTitle, styles.value]}>
          {formatCurrencyAmount(amount, currency, { language })}
        </OrvaText>
      </View>
      <View style={workPageStyles.value}>
        <OrvaText style={workPageStyles.detail}>{text('money')}</OrvaText>
        <OrvaText style={[workPageStyles.detail, styles.value]}>{text(fee ? 'pending' : 'unknown')}</OrvaText>
      </View>
      {SETTINGS.map(([icon, title, detail]) => (
        <WorkListRow key={title} icon={icon} title={text(title)} detail={text(detail)} {...toSettings} />
      ))}
      {onSecurity && (
        <WorkListRow
          icon="lock-keyhole"
          title={text('security')}
          detail={text('securityHelp')}
          onPress={onSecurity}
          disabled={disabled}
        />
      )}
      <WorkPrimaryAction intent={JSON.stringify(['income', id, revision])}>
        <Button title={text('moreIncome')} disabled={disabled} onPress={onIncome} />
      </WorkPrimaryAction>
    </>
  );
}

const styles = StyleSheet.create({ value: { flexShrink: 1, textAlign: 'right' } });
