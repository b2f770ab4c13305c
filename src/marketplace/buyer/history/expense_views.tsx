import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { venueName } from '../../discovery/places/commerce_search';
import { MoneyRow } from '../../ui_kit/controls/money_row';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { buyerAmount, quantityText } from '../../ui_kit/format/amounts';
import { dotted } from '../../ui_kit/format/dotted';
import { orderBucket, orderDate, orderTimezone } from '../../ui_kit/format/order_presentation';
import { costTitle, estimateTitle, isMaximum } from '../../ui_kit/format/status_text';
import { NoticeBox, TextLink } from '../checkout/checkout_controls';
import { checkoutStyles } from '../checkout/checkout_styles';
import { orderCopy } from '../checkout/order_copy';
import type { BuyerOrder } from '../checkout/order_record';
import { expenseTotal, type OrderExpense } from './expense_record';
import { expensePresentationText } from './history_copy';

export type NamesById = Readonly<Record<string, string | undefined>>;

/** Nothing is expected of anybody for it any more. */
export const isCancelled = (order: BuyerOrder | null | undefined): boolean => orderBucket(order) === 'cancelled';

const dateOf = (order: BuyerOrder | null | undefined, language: AppLanguage) =>
  order && orderDate(order.created_at, language, orderTimezone(order));

function CostRow({ title, notes, cost }: { title: string; notes: string[]; cost: string }) {
  return (
    <View style={styles.row}>
      <MoneyRow title={title} value={cost} />
      {notes.map((note) => (
        <OrvaText key={note} style={checkoutStyles.muted}>
          {note}
        </OrvaText>
      ))}
    </View>
  );
}

type HistoryProps = {
  orders: readonly OrderExpense[];
  orderFacts?: Readonly<Record<string, BuyerOrder | undefined>>;
  language: AppLanguage;
  t: Translate;
  onOpen: (orderId: string) => void;
};

export function BuyerExpenseHistory({ orders, orderFacts = {}, language, t, onOpen }: HistoryProps) {
  return (
    <View style={checkoutStyles.summary}>
      <View style={checkoutStyles.row}>
        <View style={[checkoutStyles.pill, styles.chosen]}>
          <OrvaText style={[checkoutStyles.pillText, styles.chosenText]}>
            {expensePresentationText(language, 'orders')}
          </OrvaText>
        </View>
        <View style={checkoutStyles.pill}>
          <OrvaText style={checkoutStyles.pillText}>{expensePresentationText(language, 'history')}</OrvaText>
        </View>
      </View>
      {orders.map((expense) => {
        const order = orderFacts[expense.order_id];
        const date = dateOf(order, language);
        const venues = expense.venue_goods_totals.map(
          ({ venue_id, venue_name }) =>
            venueName(order?.data.venue_groups.find((group) => group.venue_id === venue_id)?.venue, language) ||
            venue_name,
        );
        const title = dotted(...venues) || t('kelvo.order');
        const cost = buyerAmount(expenseTotal(expense), expense.currency, language);
        const isOpen = !expense.complete_total && !isCancelled(order);
        const notes = [
          isOpen ? t('kelvo.expense.limit') : expensePresentationText(language, 'goodsAndServices'),
          ...(isOpen ? [t('kelvo.expense.notFinal')] : []),
          // Without a word the estimate would pass for money that was spent.
          ...(isCancelled(order) ? [orderCopy(language, 'orderCancelled')] : []),
        ];
        return (
          <View key={expense.order_id}>
            {date ? <OrvaText style={checkoutStyles.muted}>{date}</OrvaText> : null}
            <Pressable
              role="button"
              aria-label={`${t('kelvo.order')} ${expense.order_id}`}
              accessibilityHint={dotted(title, cost)}
              onPress={() => onOpen(expense.order_id)}
            >
              <CostRow title={title} notes={notes} cost={cost} />
            </Pressable>
          </View>
        );
      })}
      <OrvaText style={checkoutStyles.muted}>{expensePresentationText(language, 'openOrder')}</OrvaText>
      <OrvaText style={checkoutStyles.muted}>{t('kelvo.expense.currencySeparate')}</OrvaText>
    </View>
  );
}

type SummaryProps = {
  expense: OrderExpense;
  language: AppLanguage;
  t: Translate;
  order?: BuyerOrder | null;
  venueNames: NamesById;
  lineNames: NamesById;
  onDetails: () => void;
};

export const expenseVenueName = (expense: OrderExpense, names: NamesById, id: string | null | undefined) =>
  names[id ?? ''] || expense.venue_goods_totals.find(({ venue_id }) => venue_id === id)?.venue_name;

export const expenseGoodsName = (goods: OrderExpense['goods'][number], names: NamesById, t: Translate): string =>
  names[goods.basket_line_id ?? ''] || goods.title || t('kelvo.product');

export function BuyerExpenseSummary({ expense, language, t, order, venueNames, lineNames, onDetails }: SummaryProps) {
  const money = (value: unknown) => buyerAmount(value, expense.currency, language);
  const venues = expense.venue_goods_totals.map(({ venue_id }) => expenseVenueName(expense, venueNames, venue_id));
  return (
    <View style={checkoutStyles.summary}>
      <OrvaText style={checkoutStyles.muted}>
        {dotted(...venues, dateOf(order, language), isCancelled(order) && orderCopy(language, 'orderCancelled'))}
      </OrvaText>
      {expense.components.map((part) => (
        <MoneyRow key={part.id} title={costTitle(t, part)} value={money(part.amount)} />
      ))}
      {(expense.final_total != null || !isCancelled(order)) && (
        <View style={styles.row}>
          <MoneyRow
            strong
            title={
              expense.final_total == null
                ? estimateTitle(t, expense.components)
                : expensePresentationText(language, 'orderCost')
            }
            value={money(expenseTotal(expense))}
          />
        </View>
      )}
      {!expense.complete_total && !isCancelled(order) && (
        <OrvaText style={checkoutStyles.muted}>{t('kelvo.expense.notFinal')}</OrvaText>
      )}
      <OrvaText role="heading" style={checkoutStyles.heading}>
        {expensePresentationText(language, 'goodsDetails')}
      </OrvaText>
      {expense.goods.map((goods) => {
        const line = order?.data.lines.find(({ id }) => id === goods.basket_line_id);
        const count = line?.quantity.requested_quantity;
        const quantity = count && quantityText(count, line?.snapshot.unit, language);
        const seller = line?.snapshot.seller_name || expenseVenueName(expense, venueNames, goods.venue_id);
        return (
          <CostRow
            key={goods.line_id}
            title={seller || t('kelvo.seller')}
            notes={[
              dotted(expenseGoodsName(goods, lineNames, t), quantity),
              ...(isMaximum(goods) ? [t('kelvo.expense.limit.GOODS')] : []),
            ]}
            cost={money(goods.amount)}
          />
        );
      })}
      <NoticeBox
        icon="wallet"
        title={expensePresentationText(language, 'settlementApart')}
        text={expensePresentationText(language, 'receivingIsNoPayment')}
      />
      <TextLink text={expensePresentationText(language, 'expenseDetails')} onPress={onDetails} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { gap: 2, paddingVertical: 10, borderBottomWidth: 1, borderBottomColor: orvaColors.border },
  chosen: { backgroundColor: orvaColors.text, borderColor: orvaColors.text },
  chosenText: { color: orvaColors.surface },
});
