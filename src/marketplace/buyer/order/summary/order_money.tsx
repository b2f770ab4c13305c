/*
 * Renders the money card of an order in one of two forms. When `expenseOf` returns an expense for
 * the order, `Breakdown` lists its components with a final or an estimated total; otherwise
 * `Estimate` works from the totals and services read from the order itself. Each form has its own
 * `money`, bound to the currency of its own source. Both leave out the "not final" note once the
 * order is cancelled.
 */
import { View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { translate } from '../../../../localisation/translate';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { MoneyRow } from '../../../ui_kit/controls/money_row';
import { pickupText } from '../../../ui_kit/copy/pickup_copy';
import { buyerAmount } from '../../../ui_kit/format/amounts';
import { orderBucket, orderServices, orderTotals } from '../../../ui_kit/format/order_presentation';
import { costTitle, estimateTitle, isMaximum } from '../../../ui_kit/format/status_text';
import { orderCopy, refineCopy } from '../../checkout/order_copy';
import type { BuyerOrder } from '../../checkout/order_record';
import { expenseOf, type OrderExpense, type ReadExpense } from '../../history/expense_record';
import { isPickup } from '../order_decisions';
import { orderStyles } from './order_styles';

type Props = { order: BuyerOrder; expense?: ReadExpense; language: AppLanguage; showMaximum?: boolean };

export function BuyerOrderMoney(props: Props) {
  const matched = expenseOf(props.order, props.expense);
  return (
    <View style={orderStyles.card}>
      {matched ? <Breakdown {...props} expense={matched} /> : <Estimate {...props} />}
    </View>
  );
}

const Note = ({ text }: { text: string }) => <OrvaText style={orderStyles.muted}>{text}</OrvaText>;

function Estimate({ order, language }: Props) {
  const totals = orderTotals(order);
  const services = orderServices(order);
  // A delivery price of 0 in the services counts as known, since `??` moves on to the fee in the
  // totals only for null or undefined. If both are missing, the row below says that the services
  // are pending, or disappears for a cancelled order.
  const delivery = services?.delivery ?? totals.delivery_fee;
  const money = (value: unknown) => buyerAmount(value, totals.currency_code, language);
  const isCancelled = orderBucket(order) === 'cancelled';
  return (
    <>
      <MoneyRow title={orderCopy(language, 'goods')} value={money(totals.goods_subtotal)} />
      <MoneyRow
        strong
        title={translate(language, 'kelvo.expense.limit.GOODS')}
        value={money(totals.maximum_goods_exposure)}
      />
      {isPickup(order) ? (
        <Note text={pickupText(language, 'noDelivery')} />
      ) : (
        <>
          {(delivery != null || !isCancelled) && (
            <MoneyRow
              title={translate(language, 'kelvo.expense.component.COURIER_DELIVERY')}
              value={delivery == null ? refineCopy(language, 'servicesPending') : money(delivery)}
            />
          )}
          {services?.stairs ? <MoneyRow title={orderCopy(language, 'stairs')} value={money(services.stairs)} /> : null}
        </>
      )}
      {!isCancelled && <Note text={translate(language, 'kelvo.expense.notFinal')} />}
    </>
  );
}

/**
 * For a cancelled order with an estimate of 40 and no final total, the component rows stay, but
 * the total, the pending row and the "not final" note are dropped. With a complete final total of
 * 40, the total row stays as well.
 */
function Breakdown({ order, expense, language, showMaximum = true }: Props & { expense: OrderExpense }) {
  const t = (key: string) => translate(language, key);
  const money = (value: unknown) => buyerAmount(value, expense.currency, language);
  // Both halves are needed: with `complete_total` true but `final_total` null, the estimate is
  // taken instead and keeps its title as an estimate.
  const isFinal = expense.complete_total === true && expense.final_total != null;
  const total = isFinal ? expense.final_total : expense.current_goods_and_services_estimate;
  // What was paid and is final stays.
  const isOpen = !isFinal && orderBucket(order) !== 'cancelled';
  // `Boolean` drops a null, an empty string and the number 0, but a string such as "0.00" still
  // gets a row.
  const hasLimit = (part: (typeof expense.components)[number]) =>
    part.kind === 'GOODS' && !isMaximum(part) && Boolean(part.maximum_amount);
  // A component can appear in both lists below. Its amount row and its limit row may share the id
  // as key, because each `map` result is a separate array of children.
  const limits = showMaximum ? expense.components.filter(hasLimit) : [];
  return (
    <>
      {expense.components.map((part) => (
        <MoneyRow key={part.id} title={costTitle(t, part)} value={money(part.amount)} />
      ))}
      {limits.map(({ id, maximum_amount }) => (
        <MoneyRow key={id} title={t('kelvo.expense.limit.GOODS')} value={money(maximum_amount)} />
      ))}
      {total != null && (isFinal || isOpen) && (
        <MoneyRow
          strong
          title={isFinal ? t('kelvo.expense.final') : estimateTitle(t, expense.components)}
          value={money(total)}
        />
      )}
      {total == null && isOpen && !isPickup(order) && (
        <MoneyRow title={orderCopy(language, 'servicesPending')} value={refineCopy(language, 'servicesPending')} />
      )}
      {isOpen && <Note text={t('kelvo.expense.notFinal')} />}
      {isPickup(order) && <Note text={pickupText(language, 'noDelivery')} />}
    </>
  );
}
