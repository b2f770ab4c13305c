/*
 * Draws the step that settles who receives payment. What is typed goes into the step as proposed
 * values; the save button sends it through `configureRecipient`, which then ties the step to the
 * resulting instruction. If an instruction has already been read, it is shown below with a button
 * that ties the step to it as it stands. Either way the step holds an instruction id together with
 * a revision.
 */
import { Button } from '../../../ui_kit/controls/button';
import { Field } from '../../../ui_kit/controls/field';
import { Notice } from '../../../ui_kit/controls/notice';
import { Value } from '../../../ui_kit/controls/value';
import { isLocked, isRecipientComplete, recipientOf } from '../partner_state';
import type { StepView } from './step_view';

export function PaymentStep({ wizard, state, record, t }: StepView) {
  // Null until the step's read has answered, and also when the point has no instruction; the
  // preview is left out in both cases.
  const { instruction } = state;
  // The inputs show the same values that `configureRecipient` sends, since both take them from
  // `recipientOf`. The button uses the same completeness test as that method, so it is disabled
  // whenever a press would do nothing.
  const recipient = recipientOf(state);
  return (
    <>
      <Notice text={t('kelvo.partner.recipientIndependent')} />
      <Notice text={t('kelvo.partner.notBankVerified')} />
      <Field
        title={t('kelvo.partner.recipientName')}
        value={recipient.recipient_label}
        onChange={(text) => wizard.change({ proposed_recipient_label: text })}
      />
      <Field
        title={t('kelvo.partner.recipientPhone')}
        value={recipient.receiving_identifier}
        onChange={(text) => wizard.change({ proposed_receiving_identifier: text })}
      />
      <Value title={t('kelvo.currency')} value={record.requirements?.currency_code} />
      <Button
        title={t('kelvo.partner.saveRecipient')}
        disabled={isLocked(state) || !isRecipientComplete(state)}
        onPress={wizard.configureRecipient}
      />
      {instruction && (
        <>
          <Value title={t('kelvo.partner.buyerRecipientPreview')} value={instruction.data.recipient_label} literal />
          <Value title={t('kelvo.partner.recipientPhone')} value={instruction.data.receiving_identifier} literal />
          <Value title={t('kelvo.currency')} value={instruction.data.currency} />
          <Button
            secondary
            title={t('kelvo.partner.useCurrentRecipient')}
            onPress={() =>
              wizard.change({ instruction_id: instruction.id, instruction_revision: instruction.current_revision })
            }
          />
        </>
      )}
      <Notice text={t('kelvo.partner.prospectiveRecipient')} />
    </>
  );
}
