/*
 * Shows one payment attempt with its amount, state and instruction, and lets a participant report
 * on it. A button needs two things: the page has passed its handler, and `awaitsPayer` or
 * `awaitsSeller` accepts the attempt. The card keeps no state of its own; a press hands the whole
 * attempt back to the handler.
 */
import { useContext } from 'react';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Status } from '../../ui_kit/controls/status';
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { amount } from '../../ui_kit/format/reads';
import { DueContext } from '../../ui_kit/frame/landmark';
import type { PaymentAttempt } from '../order/order_reads';
import { awaitsPayer, awaitsSeller } from './attempt_rules';
import { PaymentInstruction } from './payment_instruction';

/**
 * With neither handler given, the card is read-only.
 */
type Props = {
  attempt: PaymentAttempt;
  t: Translate;
  /** The reader only passes the details on. */
  recipientPays?: boolean;
  /** Given to the one who pays by transfer. */
  onSent?: (attempt: PaymentAttempt) => void;
  /** Given to the seller who is paid. */
  onReceived?: (attempt: PaymentAttempt) => void;
};

/** One transfer between two participants, as either of them sees it. */
export function AttemptCard({ attempt, t, recipientPays = false, onSent, onReceived }: Props) {
  // An attempt without `data` still renders: the instruction, sum and currency are then passed on
  // as undefined.
  const { instruction, amount: sum, currency } = attempt.data ?? {};
  // The context holds a function that is asked about this attempt's key. Its answer only makes the
  // "sent" button primary or secondary; it neither shows nor hides it.
  const isDue = useContext(DueContext)(`attempt:${attempt.attempt_id}`);
  return (
    <Card title={t('kelvo.payment')}>
      <Value title={t('kelvo.amount')} value={amount(sum, currency)} />
      <Status value={attempt.state} t={t} />
      {recipientPays && awaitsPayer(attempt) && <Notice text={t('kelvo.recipient.RECIPIENT')} />}
      <Notice text={t('kelvo.participantNotBank')} />
      <PaymentInstruction instruction={instruction} t={t} />
      {onSent && awaitsPayer(attempt) && (
        <Button secondary={!isDue} title={t('kelvo.markSent')} onPress={() => onSent(attempt)} />
      )}
      {onReceived && awaitsSeller(attempt) && (
        <>
          <Notice text={t('kelvo.actualReceiptConsent')} />
          <Button title={t('kelvo.confirmActualReceipt')} onPress={() => onReceived(attempt)} />
        </>
      )}
    </Card>
  );
}
