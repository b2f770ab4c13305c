import { View } from 'react-native';
import { checkoutStyles } from '../../buyer/checkout/checkout_styles';
import { ExpenseBreakdown } from '../../buyer/history/expense_breakdown';
import { expensePresentationText } from '../../buyer/history/history_copy';
import { BuyerOrderHistory } from '../../buyer/history/order_history';
import { ProcurementLists } from '../../buyer/lists/procurement_lists';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { orderNames } from '../order/order_names';
import { isBlocked, isBusy, readOf, recoveryOf } from '../store/buyer_state';
import { openOrder, openTab } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import { ExpenseHistoryView } from './expense_history_view';

export function OrdersPage() {
  const { workspace, language, t } = useWorkspace();
  const { actor, generation, active } = useBuyerState((state) => state.session);
  const { orders = [], historyMore = false } = useBuyerState(readOf);
  const disabled = useBuyerState(isBlocked);
  const page = useBuyerState((state) => ({
    filter: state.historyFilter,
    offset: state.offset,
    loading: state.loading,
    unavailable: recoveryOf(state) !== null,
  }));
  const shared = { api: workspace.owner.api, language, t, enabled: active };
  return (
    <View style={checkoutStyles.summary}>
      <BuyerOrderHistory
        {...shared}
        {...page}
        orders={orders}
        hasMore={historyMore}
        scope={JSON.stringify([actor, generation, 'history', page.offset])}
        onFilter={(historyFilter) => workspace.set({ historyFilter })}
        onPage={(offset) => workspace.set({ offset })}
        onOpen={(id) => openOrder(workspace, id)}
        onExpenses={() => openTab(workspace, 'expenses', { offset: 0 })}
      />
      <ProcurementLists
        {...shared}
        actor={actor}
        generation={generation}
        disabled={disabled}
        run={workspace.run}
        onCreated={() => openTab(workspace, 'basket')}
      />
    </View>
  );
}

export function ExpensesPage() {
  const { workspace, language, t } = useWorkspace();
  const { expenseHistory, expenseOrders } = useBuyerState(readOf);
  const page = useBuyerState((state) => ({ offset: state.offset, busy: isBusy(state) }));
  return (
    <ExpenseHistoryView
      {...page}
      history={expenseHistory}
      orderFacts={expenseOrders}
      language={language}
      t={t}
      onPage={(offset) => workspace.set({ offset })}
      onOpen={(id) => {
        openOrder(workspace, id);
        openTab(workspace, 'orderExpenses', { offset: 0 });
      }}
    />
  );
}

export function OrderExpensesPage() {
  const { language, t } = useWorkspace();
  const { orderFamily } = useBuyerState(readOf);
  if (!orderFamily?.expenses) return <Notice text={t('kelvo.expense.notFinal')} />;
  const { order, expenses } = orderFamily;
  const { venueNames, lineNames } = orderNames(order, language);
  return <ExpenseBreakdown page order={order} expense={expenses} venueNames={venueNames} lineNames={lineNames} t={t} />;
}

export function SettlementButton() {
  const { workspace, language } = useWorkspace();
  const disabled = useBuyerState((state) => isBlocked(state) || !readOf(state).orderFamily);
  return (
    <Button
      presentation="primary"
      secondary
      title={expensePresentationText(language, 'openSettlement')}
      disabled={disabled}
      onPress={() => openTab(workspace, 'order', { details: true, aim: 'payments' })}
    />
  );
}
