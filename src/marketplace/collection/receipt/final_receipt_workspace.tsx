/*
 * Draws the last handoff for either side from one set of receipt controls. A buyer with an order
 * gets the full delivery receipt, while a courier, or a buyer whose order isn't given, gets a
 * plain card with the step that is open. The outer component keys everything by the receipt's
 * identity, and the inner one owns the controls and passes them down, so that buttons, troubles
 * and the shown code agree.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { handoffExtraText, handoffText } from '../../protocol/codes/handoff_text';
import { PrivateCodeWindow } from '../../protocol/codes/private_code';
import { isAwaiting, type PurposeCodeProof } from '../../protocol/codes/purpose_code';
import { PurposeCodeEntry } from '../../protocol/codes/purpose_code_entry';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { businessDate } from '../../ui_kit/format/business_dates';
import { BuyerDeliveryReceipt } from './buyer_delivery_receipt';
import { type FinalReceipt, isDelivered, mayIssue, type ReceiptExpense, type ReceiptOrder } from './final_receipt';
import { type ReceiptControls, type ReceiptInputs, receiptIdentity, useReceiptControls } from './receipt_controls';
import { CodeAdvice, ReceiptTrouble } from './receipt_notices';

type Props = ReceiptInputs & {
  language: AppLanguage;
  t: Translate;
  /** The courier's page sends the entered code. */
  onVerify?(proof: PurposeCodeProof): Promise<unknown>;
  order?: ReceiptOrder | null;
  expense?: ReceiptExpense | null;
  onOrders?(): void;
  onProblems?(): void;
  settlement?: { title: string; onOpen(): void };
};

/**
 * Chooses what can be done next: a confirmed receipt gives a notice to both sides, then the
 * courier gets the entry field and the buyer the code buttons.
 */
function ReceiptStep({
  receipt,
  value,
  participant,
  language,
  onVerify,
}: Props & { receipt: ReceiptControls; value: FinalReceipt }) {
  const { disabled } = receipt;
  // Comes before the role check, because a confirmation ends the code exchange for both. With an
  // id and a state other than DELIVERED the text says that the final step is pending.
  if (value.confirmation_id) {
    return (
      <Notice
        text={isDelivered(value) ? handoffText(language, 'complete') : handoffExtraText(language, 'pendingFinal')}
      />
    );
  }
  if (participant !== 'BUYER') {
    if (!onVerify) return null;
    // Going through `step` gives the courier's check the same guards as an issue: it is refused
    // while the panel is disabled, and a definite refusal reads the receipt again.
    const verify = (proof: PurposeCodeProof) => receipt.step(() => onVerify(proof));
    return (
      <PurposeCodeEntry
        draftActive
        purpose="FINAL_DELIVERY_RECEIPT"
        challenge={value.challenge}
        language={language}
        disabled={disabled}
        onVerify={verify}
      />
    );
  }
  // Showing needs a challenge that is still awaiting, issuing needs a pending handoff. For a
  // third-party recipient a notice stands in place of the show button.
  return (
    <>
      <Button
        secondary={!mayIssue(value)}
        title={handoffText(language, 'issueFinal')}
        disabled={disabled || !mayIssue(value)}
        onPress={receipt.issue}
      />
      {value.recipient_kind === 'THIRD_PARTY' ? (
        <Notice text={handoffText(language, 'third')} />
      ) : (
        <Button
          secondary
          title={handoffText(language, 'show')}
          disabled={disabled || !isAwaiting(value.challenge)}
          onPress={receipt.show}
        />
      )}
    </>
  );
}

function Receipt(props: Props) {
  const { language, t, order } = props;
  // Called before the early return below, since React needs the same hooks in each render. The
  // controls get `enabled` too, so the reading stops with the session and not just the drawing.
  const receipt = useReceiptControls(props);
  const { value, shown } = receipt;
  const isBuyer = props.participant === 'BUYER';
  if (!props.enabled) return null;
  return (
    <>
      {isBuyer && order ? (
        <BuyerDeliveryReceipt {...props} order={order} receipt={receipt} />
      ) : (
        <Card title={handoffText(language, 'final')}>
          <CodeAdvice language={language} />
          <ReceiptTrouble api={props.api} receipt={receipt} language={language} t={t} isBuyer={isBuyer} />
          {value && (
            <>
              <Value
                literal
                title={handoffText(language, 'asof')}
                value={value.server_as_of && businessDate(value.server_as_of, language)}
              />
              <Value title={t('kelvo.courier')} value={value.courier?.display_name} />
              <Value title={handoffText(language, 'packages')} value={value.packages?.length} />
              <ReceiptStep {...props} receipt={receipt} value={value} />
            </>
          )}
        </Card>
      )}
      {shown.secret && <PrivateCodeWindow value={shown.secret} language={language} onClose={shown.hide} />}
    </>
  );
}

/** The last handoff of a delivery: the buyer shows a code, and the courier enters it. */
export function FinalReceiptWorkspace(props: Props) {
  // A change of actor, generation, assignment, context or participant mounts the receipt anew, so
  // a failure, a refusal or a wish for a code can't pass from one person or delivery to another.
  return <Receipt key={receiptIdentity(props)} {...props} />;
}
