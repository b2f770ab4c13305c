import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { onFirstTap } from '../../../platform/double_tap';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { venueName } from '../../discovery/places/commerce_search';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { orderSurfaceText } from '../../ui_kit/copy/order_surface_text';
import { pickupText } from '../../ui_kit/copy/pickup_copy';
import { buyerAmount } from '../../ui_kit/format/amounts';
import {
  type OrderBucket,
  orderBucket,
  orderDate,
  orderReference,
  orderServices,
  orderTimezone,
} from '../../ui_kit/format/order_presentation';
import { isMaximum } from '../../ui_kit/format/status_text';
import { recoveryText } from '../../ui_kit/recovery/recovery_copy';
import type { BasketLine } from '../basket/basket_records';
import { LineThumbnail } from '../basket/line_thumbnail';
import { CheckoutPill, TextLink } from '../checkout/checkout_controls';
import { checkoutStyles } from '../checkout/checkout_styles';
import { orderCopy } from '../checkout/order_copy';
import { badge } from '../order/summary/order_standing';
import { expenseTotal, type HistoryOrder, historyExpense, ORDERS_PAGE } from './expense_record';
import { expensePresentationText, historyText } from './history_copy';

const BUCKETS = ['active', 'completed', 'cancelled'] as const;

type RowProps = {
  api: KelvoAPI;
  language: AppLanguage;
  t: Translate;
  scope: string;
  enabled: boolean;
  onOpen: (orderId: string) => void;
};

type Props = RowProps & {
  orders: readonly HistoryOrder[];
  filter: OrderBucket;
  onFilter: (bucket: OrderBucket) => void;
  offset: number;
  onPage: (offset: number) => void;
  hasMore: boolean;
  loading: boolean;
  onExpenses: () => void;
  /** The read failed, and the frame says so. */
  unavailable?: boolean;
};

export function BuyerOrderHistory({
  orders,
  filter,
  onFilter,
  offset,
  onPage,
  hasMore,
  loading,
  onExpenses,
  unavailable = false,
  ...row
}: Props) {
  const { language, t } = row;
  const shown = orders.filter((order) => orderBucket(order) === filter);
  const isPaged = offset > 0 || hasMore;
  const nothing = isPaged ? recoveryText(language, 'nothingOnPage') : orderCopy(language, 'noOrders');
  return (
    <View style={checkoutStyles.summary}>
      <View style={checkoutStyles.row}>
        {BUCKETS.map((bucket) => (
          <CheckoutPill
            key={bucket}
            label={orderCopy(language, bucket)}
            selected={bucket === filter}
            onPress={() => onFilter(bucket)}
          />
        ))}
      </View>
      {shown.map((order) => (
        <BuyerHistoryRow key={order.id} order={order} {...row} />
      ))}
      {shown.length === 0 && !unavailable && <Notice text={loading ? orderCopy(language, 'refreshing') : nothing} />}
      {isPaged && (
        <View style={styles.pager}>
          <View style={checkoutStyles.fill}>
            <Button
              compact
              secondary
              literal
              title={`‹ ${orderCopy(language, 'previousPage')}`}
              disabled={loading || offset === 0}
              onPress={() => onPage(Math.max(0, offset - ORDERS_PAGE))}
            />
          </View>
          <View style={checkoutStyles.fill}>
            <Button
              compact
              secondary
              literal
              title={`${orderCopy(language, 'nextPage')} ›`}
              disabled={loading || !hasMore}
              onPress={() => onPage(offset + ORDERS_PAGE)}
            />
          </View>
        </View>
      )}
      <Button compact secondary title={t('kelvo.expense.history')} onPress={onExpenses} />
    </View>
  );
}

/** The first line's venue, in the buyer's language where the order names it so. */
function historyVenueName({ data: { lines, venue_groups } }: HistoryOrder, language: AppLanguage) {
  const first = lines[0]?.snapshot;
  const own = venue_groups.find(({ venue_id }) => venue_id === first?.market_id)?.venue;
  return venueName(own, language) || first?.market_name || venueName(venue_groups[0]?.venue, language);
}

type ProductsProps = Omit<RowProps, 'onOpen'> & { lines: readonly BasketLine[] };

/** The photos of an order's first lines. */
export function BuyerOrderProducts({ lines, scope, ...reads }: ProductsProps) {
  return (
    <View style={styles.pager}>
      {lines.slice(0, 3).map((line) => (
        <LineThumbnail key={line.id} {...reads} line={line} scopeKey={`${scope}:${line.id}`} size={40} />
      ))}
    </View>
  );
}

function BuyerHistoryRow({ order, onOpen, scope, ...reads }: RowProps & { order: HistoryOrder }) {
  const { language, t } = reads;
  const [open, setOpen] = useState(false);
  const { lines, totals } = order.data;
  const reference = orderReference(order.id);
  const isPickup = order.data.receipt_method === 'BUYER_PICKUP';
  const expense = historyExpense(order);
  const total = expense && expenseTotal(expense);
  const services = orderServices(order);
  const money = (value: unknown) => buyerAmount(value, totals?.currency_code, language);
  const title = `${historyVenueName(order, language) || orderCopy(language, 'order')} #${reference}`;
  const standing = `${isPickup ? pickupText(language, 'pickup') : orderSurfaceText(language, 'delivery')} · ${badge(order, language)}`;
  const cost = money(total ?? totals?.goods_subtotal);
  const isLimit =
    expense?.final_total == null && orderBucket(order) !== 'cancelled' && expense?.components.some(isMaximum);
  const coverage = isPickup
    ? historyText(language, 'collected')
    : expensePresentationText(language, 'goodsAndServices');
  const facts = [
    lines.length > 0 ? `${orderCopy(language, 'items')} · ${lines.length}` : orderCopy(language, 'detailsWaiting'),
    ...(services?.delivery ? [`${orderCopy(language, 'servicesPending')} · ${money(services.delivery)}`] : []),
    ...(services?.stairs ? [`${orderCopy(language, 'stairs')} · ${money(services.stairs)}`] : []),
  ];
  return (
    <View style={styles.order}>
      <OrvaText style={checkoutStyles.muted}>{orderDate(order.created_at, language, orderTimezone(order))}</OrvaText>
      <Pressable
        role="button"
        aria-label={`${orderCopy(language, 'order')} · ${reference}`}
        accessibilityHint={[title, standing, cost].join(', ')}
        onPress={() => onOpen(order.id)}
        style={styles.main}
      >
        <View style={checkoutStyles.icon}>
          <OrvaIcon name="package" />
        </View>
        <View style={checkoutStyles.fill}>
          <OrvaText style={checkoutStyles.heading}>{title}</OrvaText>
          <OrvaText style={checkoutStyles.muted}>{standing}</OrvaText>
        </View>
        <OrvaText style={[checkoutStyles.body, styles.cost]}>{cost}</OrvaText>
      </Pressable>
      <OrvaText style={[checkoutStyles.muted, total !== null && !isLimit && styles.covered]}>
        {total === null ? orderCopy(language, 'goods') : isLimit ? t('kelvo.expense.limit') : coverage}
      </OrvaText>
      <TextLink
        text={orderCopy(language, open ? 'hideDetails' : 'details')}
        label={`${orderCopy(language, 'details')} · ${reference}`}
        expanded={open}
        onPress={onFirstTap(() => setOpen(!open))}
      />
      <View aria-hidden={!open} style={open ? styles.details : styles.hidden}>
        <BuyerOrderProducts {...reads} lines={lines} scope={scope} />
        {facts.map((fact) => (
          <OrvaText key={fact} style={checkoutStyles.muted}>
            {fact}
          </OrvaText>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  pager: { flexDirection: 'row', gap: 8 },
  order: { paddingTop: 8, borderBottomWidth: 1, borderBottomColor: orvaColors.border },
  main: { minHeight: 60, flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 6 },
  cost: { maxWidth: '35%', fontWeight: '700', textAlign: 'right' },
  covered: { color: orvaColors.success },
  details: { gap: 4, paddingBottom: 12 },
  hidden: { display: 'none' },
});
