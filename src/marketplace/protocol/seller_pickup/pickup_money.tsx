/*
 * Draws the money card of a pickup and offers the step that the view's money fields call for.
 * While money is open, the collector reports a payment, the seller then states what was counted,
 * and once there is a challenge the cashier shows a code that the collector enters. Each step
 * sends through pickup.press or pickup.act, and the next one appears when a later view carries a
 * new attempt_id or challenge. The one state kept here is what the seller has typed.
 */
import { useState } from 'react';
import { formatExactDecimalAmount } from '../../../localisation/exact_money';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { buyerAmount, withDecimalPoint } from '../../ui_kit/format/amounts';
import { handoffText } from '../codes/handoff_text';
import { PurposeCodeEntry } from '../codes/purpose_code_entry';
import { pickupPaymentWait, sellerPickupText } from '../codes/seller_pickup_text';
import type { PickupPartProps } from './pickup_controls';
import { PickupPortrait } from './pickup_people';
import type { SellerPickupView } from './pickup_view';

type Props = PickupPartProps & { money: NonNullable<SellerPickupView['money']> };

function moneyNotices({ pickup: { language, isSeller }, money }: Props): string[] {
  const hasAttempt = Boolean(money.attempt_id);
  const notices = [
    money.buyer_payment_pending ? sellerPickupText(language, 'buyerPending') : '',
    money.recorded_money_reconciliation ? sellerPickupText(language, 'recordedMoney') : '',
    money.prior_purchase_reconciliation ? sellerPickupText(language, 'priorPurchase') : '',
  ].filter(Boolean);
  // This comes before the ready check: with nothing required and no receipt pending, the card says
  // prepaid even if ready is set.
  if (!money.required && !money.receipt_pending) return [...notices, sellerPickupText(language, 'prepaid')];
  if (money.ready) return [...notices, handoffText(language, 'complete')];
  // The waiting text is for the side whose turn it isn't. Without an attempt the collector must
  // act, so the seller waits (false !== true); with one the collector waits (true !== false).
  const waitsForOther = money.required && !money.challenge && hasAttempt !== isSeller;
  // A pending payment or a reconciliation already explains the delay, so the general waiting text
  // gives way to it.
  return waitsForOther && notices.length === 0 ? [pickupPaymentWait(language, hasAttempt)] : notices;
}

function CollectorPays({ pickup, money }: Props) {
  const { language, disabled } = pickup;
  const isPrior = money.prior_purchase_reconciliation;
  // The two flags default differently: an ordinary payment is held back by an explicit false
  // alone, while reconciling an earlier purchase needs a flag that is set.
  const isAllowed = isPrior ? money.can_reconcile_prior : money.payment_allowed !== false;
  // The report carries the amount and currency that the collector had on screen.
  const agreed = { amount: money.amount, currency: money.currency };
  return (
    <>
      {!money.attempt_id && (
        <Button
          literal
          title={sellerPickupText(language, isPrior ? 'reconcilePrior' : 'sent')}
          disabled={disabled || !isAllowed}
          onPress={() => pickup.press(isPrior ? 'MONEY_RECONCILE_PRIOR' : 'MONEY_SENT', agreed)}
        />
      )}
      {money.challenge && (
        <PurposeCodeEntry
          draftActive
          purpose="MONEY_RECEIPT"
          challenge={money.challenge}
          language={language}
          disabled={disabled}
          onVerify={(proof) => pickup.act('MONEY_VERIFY', proof)}
        />
      )}
    </>
  );
}

/** The fields start empty on purpose: the cashier states what was counted, not what was agreed. */
function SellerReceives({ pickup, view, money }: Props) {
  const { language, disabled, t } = pickup;
  const [amount, setAmount] = useState('');
  const [currency, setCurrency] = useState('');
  if (money.challenge) {
    // The code belongs to the cashier named in the view, so a colleague on the seller's side gets
    // no button.
    if (money.cashier?.user_id !== pickup.actor) return null;
    return (
      <Button
        literal
        title={sellerPickupText(language, 'cashShow')}
        disabled={disabled}
        onPress={() => pickup.show('MONEY_RECEIPT')}
      />
    );
  }
  if (!money.attempt_id || !view.can_confirm_money) return null;
  const counted = { amount: withDecimalPoint(amount), currency };
  // Both amounts go through the same formatter before they are compared, while the currency has to
  // match letter for letter.
  const isAgreed =
    formatExactDecimalAmount(counted.amount) === formatExactDecimalAmount(money.amount) && currency === money.currency;
  // A difference doesn't block the button. With 16.90 agreed and 15 typed, 15 is still sent, and
  // this text goes along with the press to explain a refusal.
  const difference = isAgreed ? undefined : t('kelvo.transfer.problem.AMOUNT_MISMATCH');
  return (
    <>
      <Field number title={sellerPickupText(language, 'amount')} value={amount} onChange={setAmount} />
      <Field
        title={sellerPickupText(language, 'currency')}
        value={currency}
        onChange={(typed) => setCurrency(typed.toUpperCase().slice(0, 3))}
      />
      <Button
        literal
        title={sellerPickupText(language, 'received')}
        disabled={disabled || !amount || !currency}
        onPress={() => pickup.press('MONEY_CLAIM', counted, difference)}
      />
    </>
  );
}

export function PickupMoney({ pickup, view }: PickupPartProps) {
  const { language, t } = pickup;
  // A view without money is treated as an empty one: the card then says prepaid and isOpen stays
  // false.
  const money = view.money ?? {};
  const props = { pickup, view, money };
  // ready outranks both flags, so the controls of either side go away once it is set.
  const isOpen = Boolean(money.required || money.receipt_pending) && !money.ready;
  const cashierName = money.cashier?.display_name || t('kelvo.seller');
  return (
    <Card title={sellerPickupText(language, 'money')}>
      <Value literal title={t('kelvo.amount')} value={buyerAmount(money.amount, money.currency, language)} />
      {moneyNotices(props).map((text) => (
        <Notice key={text} text={text} />
      ))}
      {pickup.isSeller && money.buyer_payment_pending && pickup.onOpenPayment && (
        <Button title={t('kelvo.payment')} onPress={pickup.onOpenPayment} />
      )}
      {money.cashier && (
        <Card userText title={cashierName}>
          <PickupPortrait uri={pickup.portraitOf(money.cashier)} name={cashierName} />
        </Card>
      )}
      {isOpen && (pickup.isSeller ? <SellerReceives {...props} /> : <CollectorPays {...props} />)}
    </Card>
  );
}
