import { ProcurementAgreement } from '../../buyer/lists/procurement_agreement';
import { isAtReceipt, isPickup, planBlockers } from '../../buyer/order/order_decisions';
import { BuyerCurrentOrder } from '../../buyer/order/summary/current_order';
import { BuyerOrderSummaryFold } from '../../buyer/order/summary/summary_fold';
import { OrderCommerceProgress } from '../../buyer/tracking/order_commerce_progress';
import { OrderPeopleWorkspace } from '../../collection/people/order_people_workspace';
import { GoodsRecovery, Pickups, Receipt } from './handover_panels';
import { OrderDetails } from './order_details';
import { isTrusted, type OrderView, scopeOf } from './order_view';

const AT_WORK = ['ACCEPTED', 'CONSOLIDATED_READY', 'HANDED_TO_COURIER'];

export function OrderPage({ view }: { view: OrderView }) {
  const { api, order, language, t, session, details } = view;
  const { actor, generation } = session;
  const pickup = isPickup(order);
  const atReceipt = isAtReceipt(order, view.delivery);
  const hasPeople =
    Boolean(order.assignment_reference) ||
    order.zemra_groups.some(({ id, state }) => id && AT_WORK.includes(state ?? ''));
  return (
    <>
      {pickup && <Pickups view={view} />}
      {atReceipt ? (
        <Receipt asPage view={view} />
      ) : (
        <BuyerOrderSummaryFold key={`${order.id}:${order.current_revision}`} compact={pickup} language={language}>
          <BuyerCurrentOrder
            api={api}
            order={order}
            expense={view.expenses}
            blockers={planBlockers(view.plan)}
            language={language}
            t={t}
            scope={scopeOf(view)}
            enabled={session.active}
            details={details}
            onDetails={view.toggleDetails}
            onGoods={() => view.open('goods')}
            actions={view.actions}
          >
            <ProcurementAgreement accepted={order.data.procurement_agreement} language={language} />
          </BuyerCurrentOrder>
        </BuyerOrderSummaryFold>
      )}
      {!pickup && !atReceipt && (
        <OrderCommerceProgress
          MapComponent={view.MapComponent}
          order={order}
          api={api}
          scope={scopeOf(view)}
          enabled={actor !== null && view.focused && isTrusted(view)}
          language={language}
          t={t}
          details={details}
          compact={!details}
        />
      )}
      {hasPeople && (
        <OrderPeopleWorkspace
          compact
          api={api}
          order={order.id}
          expectedOrderRevision={order.current_revision}
          actor={actor}
          generation={generation}
          enabled={isTrusted(view)}
          readAllowed={!view.stale}
          watchProtocol={view.watchProtocol}
          refreshVersion={view.readEpoch}
          language={language}
          t={t}
        />
      )}
      {details && <OrderDetails view={view} />}
      <GoodsRecovery view={view} />
    </>
  );
}
