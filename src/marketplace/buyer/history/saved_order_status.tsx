/*
 * Draws the page that tells a buyer their order is paused, with the money already recorded for it
 * and a button to open it. Figures come from three places: goods from the order's totals, shopper
 * work from the expense, and delivery and the agreed maximum from the order's services. Each
 * amount is shown as recorded; nothing is added up here. Only the goods row is drawn in every
 * case, the others appear when their value is there.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { MoneyRow } from '../../ui_kit/controls/money_row';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { buyerAmount } from '../../ui_kit/format/amounts';
import { orderServices } from '../../ui_kit/format/order_presentation';
import { costTitle } from '../../ui_kit/format/status_text';
import { checkoutStyles } from '../checkout/checkout_styles';
import { orderCopy } from '../checkout/order_copy';
import type { BuyerOrder } from '../checkout/order_record';
import { expenseOf, type ReadExpense } from './expense_record';
import { historyText } from './history_copy';

type Props = {
  order: BuyerOrder;
  expense?: ReadExpense;
  language: AppLanguage;
  t: Translate;
  onOpen: () => void;
  showAction?: boolean;
};

/** Stands in for an order's stages while changed payment conditions hold its delivery up. */
export function BuyerSavedOrderStatus({ order, expense, language, t, onOpen, showAction = true }: Props) {
  // An order without totals leaves both values undefined, and the goods row is still drawn from
  // whatever `buyerAmount` gives for them.
  const { goods_subtotal, currency_code } = order.data.totals ?? {};
  // Every amount on the page is written in the currency of the order's totals, also those that
  // come from the expense and the services.
  const money = (value: unknown) => buyerAmount(value, currency_code, language);
  const services = orderServices(order);
  // Without an expense this is undefined and no work row is drawn. Two components of this kind
  // give two rows, each with its own title and amount.
  const shopperWork = expenseOf(order, expense)?.components.filter(({ kind }) => kind === 'ZEMRA_WORK');
  return (
    <View style={checkoutStyles.page}>
      <View style={[checkoutStyles.icon, styles.warning]}>
        <OrvaIcon name="triangle-alert" color={orvaColors.warning} />
      </View>
      <OrvaText role="heading" style={kitStyles.title}>
        {historyText(language, 'paused')}
      </OrvaText>
      <OrvaText style={checkoutStyles.body}>
        {[historyText(language, 'changed'), historyText(language, 'saved')].join('\n')}
      </OrvaText>
      <View style={styles.money}>
        <MoneyRow title={orderCopy(language, 'goods')} value={money(goods_subtotal)} />
        {shopperWork?.map((work) => (
          <MoneyRow key={work.id} title={costTitle(t, work)} value={money(work.amount)} />
        ))}
        {services?.delivery ? (
          <MoneyRow title={historyText(language, 'oldDelivery')} value={money(services.delivery)} />
        ) : null}
        {services?.maximum ? (
          <MoneyRow strong title={historyText(language, 'agreed')} value={money(services.maximum)} />
        ) : null}
      </View>
      <Notice text={historyText(language, 'unavailable')} />
      {showAction && <Button secondary title={historyText(language, 'open')} onPress={onOpen} />}
    </View>
  );
}

/**
 * The rules above and below the amounts set them apart from the explanation and the notice.
 */
const styles = StyleSheet.create({
  warning: { width: 56, height: 56, backgroundColor: orvaColors.soft },
  money: { gap: 10, paddingVertical: 16, borderTopWidth: 1, borderBottomWidth: 1, borderColor: orvaColors.border },
});
