import { View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import type { BuyerOrder } from '../../buyer/checkout/order_record';
import { EXPENSES_PAGE, type ExpenseHistoryPage } from '../../buyer/history/expense_record';
import { BuyerExpenseHistory } from '../../buyer/history/expense_views';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';

type Props = {
  history: ExpenseHistoryPage | null | undefined;
  orderFacts?: Readonly<Record<string, BuyerOrder | undefined>>;
  offset: number;
  busy: boolean;
  language: AppLanguage;
  t: Translate;
  onPage: (offset: number) => void;
  onOpen: (orderId: string) => void;
};

export function ExpenseHistoryView({ history, offset, busy, onPage, ...list }: Props) {
  const { t } = list;
  const next = history?.next_offset ?? null;
  return (
    <>
      <BuyerExpenseHistory {...list} orders={history?.orders ?? []} />
      {history?.orders.length === 0 && !busy && <Notice text={t('kelvo.empty')} />}
      <View style={kitStyles.row}>
        <Button
          secondary
          title={t('kelvo.previous')}
          disabled={offset === 0}
          onPress={() => onPage(Math.max(0, offset - EXPENSES_PAGE))}
        />
        <Button
          secondary
          title={t('kelvo.more')}
          disabled={next === null}
          onPress={() => next !== null && onPage(next)}
        />
      </View>
    </>
  );
}
