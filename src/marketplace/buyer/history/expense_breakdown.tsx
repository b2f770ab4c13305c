import { useState } from 'react';
import { View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { onFirstTap } from '../../../platform/double_tap';
import { useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { executorOfferText } from '../../ui_kit/copy/executor_offer_text';
import { languageFromT, type Translate } from '../../ui_kit/copy/language_from_t';
import { pickupText } from '../../ui_kit/copy/pickup_copy';
import { buyerAmount } from '../../ui_kit/format/amounts';
import { costTitle, estimateTitle, expenseCodeText, isMaximum } from '../../ui_kit/format/status_text';
import type { BuyerOrder } from '../checkout/order_record';
import { expenseTotal, type OrderExpense } from './expense_record';
import { BuyerExpenseSummary, expenseGoodsName, expenseVenueName, isCancelled, type NamesById } from './expense_views';

type Props = {
  expense: OrderExpense;
  t: Translate;
  /** Starts folded, with a button to unfold it. */
  compact?: boolean;
  /** Starts with the summary. */
  page?: boolean;
  order?: BuyerOrder | null;
  venueNames?: NamesById;
  lineNames?: NamesById;
};

/** The rows and notes of a receipt, by their catalogue keys. */
function useReceipt({ expense, t, venueNames = {} }: Props) {
  const shopping = useShoppingLanguage();
  const language = shopping ?? languageFromT(t);
  const money = (value: unknown, currency = expense.currency) => buyerAmount(value, currency, language);
  const venueLabel = (id: string | null | undefined) =>
    expenseVenueName(expense, venueNames, id) || (shopping ? t('kelvo.market') : (id ?? ''));
  return {
    language,
    money,
    venueLabel,
    sum: (key: string, value: unknown, currency?: string | null) => (
      <Value title={t(key)} value={money(value, currency)} />
    ),
    venue: (id: string | null | undefined) =>
      id ? <Value title={t('kelvo.transfer.venue')} value={venueLabel(id)} /> : null,
    note: (key: string) => <Notice text={t(key)} />,
  };
}

function categoryTitle({ expense, t }: Props, language: AppLanguage, category: 'goods' | 'collection' | 'services') {
  const isGoods = category === 'goods';
  const isLimit = expense.components.some((part) => (part.kind === 'GOODS') === isGoods && isMaximum(part));
  return isLimit ? t(`kelvo.expense.limit.${isGoods ? 'GOODS' : 'SERVICES'}`) : executorOfferText(language, category);
}

export function ExpenseBreakdown(props: Props) {
  const { expense, t, compact = false, page = false, order, venueNames = {}, lineNames = {} } = props;
  const { language, money, sum, note } = useReceipt(props);
  const [expanded, setExpanded] = useState(!compact && !page);
  if (page && !expanded) {
    return (
      <BuyerExpenseSummary
        {...{ expense, language, t, order, venueNames, lineNames }}
        onDetails={() => setExpanded(true)}
      />
    );
  }
  const isFinal = expense.final_total != null;
  const isPickup = expense.receipt_method === 'BUYER_PICKUP';
  const categories = expense.expense_categories;
  const isOpen = !isCancelled(order);
  const payments = expense.payments.filter(({ state }) => isOpen || state !== 'NOT_YET_PAID');
  return (
    <Card title={t('kelvo.expense.title')}>
      {(isFinal || isOpen) && (
        <Value
          title={isFinal ? t('kelvo.expense.final') : estimateTitle(t, expense.components)}
          value={money(expenseTotal(expense))}
        />
      )}
      {isPickup && <Notice text={pickupText(language, 'noDelivery')} />}
      {categories && (
        <>
          <Value title={categoryTitle(props, language, 'goods')} value={money(categories.goods)} />
          <Value
            title={categoryTitle(props, language, isPickup ? 'collection' : 'services')}
            value={money(categories.collection_and_delivery)}
          />
        </>
      )}
      {isOpen && !(isFinal && expense.complete_total) && note('kelvo.expense.notFinal')}
      {sum('kelvo.expense.paid', expense.paid_participant_confirmed)}
      {sum('kelvo.expense.awaiting', expense.awaiting_confirmation)}
      {isOpen && sum('kelvo.expense.unpaid', expense.not_yet_paid)}
      {compact && !page && (
        <Button
          secondary
          title={t(expanded ? 'kelvo.expense.hide' : 'kelvo.expense.details')}
          onPress={onFirstTap(() => setExpanded(!expanded))}
        />
      )}
      {expanded && (
        <>
          {sum('kelvo.transfer.problemTotal', expense.problem_amount)}
          {isOpen && sum('kelvo.expense.remaining', expense.remaining_expense_receipt)}
          {sum('kelvo.expense.credit', expense.credit_pending)}
          <Value
            title={t('kelvo.expense.payer')}
            value={t(
              expense.payer_kind === 'RECIPIENT' ? 'kelvo.expense.recipientPayer' : 'kelvo.expense.ordererPayer',
            )}
          />
          <Costs {...props} />
          {sum('kelvo.expense.searchMaximum', expense.maximum_potential_search_reward_exposure)}
          <OutsideTheTotal {...props} />
          {(isOpen || payments.length > 0) && (
            <Card title={t('kelvo.expense.paymentProgress')}>
              {payments.map((payment) => (
                <View key={payment.attempt_id}>
                  <Value
                    title={expenseCodeText(t, 'beneficiary', payment.beneficiary)}
                    value={money(payment.amount, payment.currency)}
                  />
                  <Notice text={expenseCodeText(t, 'payment', payment.state)} />
                </View>
              ))}
              {payments.length === 0 && note('kelvo.expense.noInstructions')}
            </Card>
          )}
          {isOpen && <Blockers values={expense.blockers} t={t} />}
        </>
      )}
    </Card>
  );
}

function Costs(props: Props) {
  const { expense, t, lineNames = {} } = props;
  const { money, venueLabel, sum, venue, note } = useReceipt(props);
  const workReceipt = (caseId: string | null | undefined) => {
    const terms = expense.extra_work_terms.filter((term) => term.case_id === caseId);
    if (!terms.some((term) => term.execution_proved)) return null;
    const isConfirmed = terms.some((term) => term.participant_receipt_confirmed);
    return note(isConfirmed ? 'kelvo.replacement.workReceiptConfirmed' : 'kelvo.replacement.workReceiptPending');
  };
  return (
    <>
      {expense.components.map((part) => (
        <Card key={part.id} title={costTitle(t, part)}>
          {sum('kelvo.amount', part.amount)}
          {part.maximum_amount != null && !isMaximum(part) && sum('kelvo.maximumExposure', part.maximum_amount)}
          <Notice text={expenseCodeText(t, 'basis', part.basis)} />
          {part.kind === 'EXTRA_WORK' && workReceipt(part.case_id)}
          <Value title={t('kelvo.expense.beneficiary')} value={expenseCodeText(t, 'beneficiary', part.beneficiary)} />
          {venue(part.venue_id)}
        </Card>
      ))}
      <Card title={t('kelvo.expense.goodsByVenue')}>
        {expense.venue_goods_totals.map((total) => (
          <Value key={total.venue_id} title={venueLabel(total.venue_id)} value={money(total.amount)} />
        ))}
        {expense.goods.map((goods) => (
          <View key={goods.line_id}>
            <Value title={expenseGoodsName(goods, lineNames, t)} value={money(goods.amount)} />
            {venue(goods.venue_id)}
            <Notice text={expenseCodeText(t, 'basis', goods.basis)} />
          </View>
        ))}
      </Card>
    </>
  );
}

/** Amounts under review, proposed or earned, none of which adds to the total. */
function OutsideTheTotal(props: Props) {
  const { expense, t } = props;
  const { sum, venue, note } = useReceipt(props);
  return (
    <>
      {expense.resolution_financial_cases.map((change) => (
        <Card key={change.case_id} title={t('kelvo.expense.resolutionTitle')}>
          {venue(change.venue_id)}
          {change.replacement_goods_maximum != null &&
            sum('kelvo.replacementGoodsMaximum', change.replacement_goods_maximum, change.currency)}
          {change.original_financial_sources.map((source, position) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: sources have no id and hold no state.
            <View key={position}>
              {sum('kelvo.expense.originalSourceAmount', source.amount, source.currency)}
              <Notice text={expenseCodeText(t, 'resolutionReceipt', source.receipt_state)} />
            </View>
          ))}
          {note('kelvo.expense.resolutionAllocationUnknown')}
          {note('kelvo.replacementOldPaymentSeparate')}
          {note('kelvo.expense.resolutionNoDoubleCount')}
        </Card>
      ))}
      {expense.extra_work_terms
        .filter((term) => !term.included_in_estimate)
        .map((term) => (
          <Card key={`${term.case_id} ${term.state} ${term.amount}`} title={t('kelvo.expense.component.EXTRA_WORK')}>
            {sum('kelvo.amount', term.amount, term.currency)}
            <Notice text={expenseCodeText(t, 'extra', term.state)} />
            {note('kelvo.expense.extraNotIncluded')}
          </Card>
        ))}
      {expense.reward_eligibility.map((reward) => (
        <Card
          key={reward.id}
          title={t(
            reward.family === 'FIND_FOR_ME_SEARCH_REWARD'
              ? 'kelvo.expense.searchReward'
              : 'kelvo.expense.discoveryReward',
          )}
        >
          {sum('kelvo.amount', reward.amount, reward.currency)}
          {note('kelvo.expense.rewardNotPaid')}
          {reward.buyer_charge_scope !== 'CONSENTED_SEARCH_REWARD' && note('kelvo.expense.discoveryNotCharged')}
        </Card>
      ))}
    </>
  );
}
