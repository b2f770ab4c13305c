import { ProcurementAgreement } from '../../buyer/lists/procurement_agreement';
import { ProcurementLists } from '../../buyer/lists/procurement_lists';
import { isAtReceipt, isPickup, planBlockers } from '../../buyer/order/order_decisions';
import { BuyerCurrentOrder } from '../../buyer/order/summary/current_order';
import { BuyerOrderSummaryFold } from '../../buyer/order/summary/summary_fold';
import { OrderCommerceProgress } from '../../buyer/tracking/order_commerce_progress';
import { OrderPeopleWorkspace } from '../../collection/people/order_people_workspace';
import { BuyerZemraFeedback, BuyerZemraGroups } from '../../collection/shoppers/zemra_groups';
import { orderBucket, orderTimezone } from '../../ui_kit/format/order_presentation';
import { GoodsRecovery, Pickups, Receipt } from './handover_panels';
import { OrderDetails } from './order_details';
import { orderNames } from './order_names';
import { isTrusted, isUnsettled, type OrderView, scopeOf } from './order_view';
import type { PanelFacts } from './turns/buyer_turns';
import { WhoseTurn } from './turns/turn_cards';

const isAboutShoppers = (place: string) => /^(purchase|collection):/.test(place);

const withSearch = (before: PanelFacts, part: string, phase: string): PanelFacts => ({
  ...before,
  searches: { ...before.searches, [part]: phase },
});

const AT_WORK = ['ACCEPTED', 'CONSOLIDATED_READY', 'HANDED_TO_COURIER'];

export function OrderPage({ view }: { view: OrderView }) {
  const { api, order, language, t, session, details } = view;
  const { actor, generation } = session;
  const pickup = isPickup(order);
  const atReceipt = isAtReceipt(order, view.delivery);
  const isCancelled = orderBucket(order) === 'cancelled';
  const hasShoppers = isCancelled ? order.zemra_groups.length > 0 : pickup || !atReceipt;
  const isDelivered = !pickup && orderBucket(order) === 'completed';
  const hasPeople =
    Boolean(order.assignment_reference) ||
    order.zemra_groups.some(({ id, state }) => id && AT_WORK.includes(state ?? ''));
  const shoppersKey = JSON.stringify([actor, generation, order.id]);
  const shoppers = {
    ...{ api, order, language, t },
    enabled: session.active,
    disabled: isUnsettled(view),
    refreshVersion: view.readEpoch,
    run: view.run,
  };
  return (
    <>
      <WhoseTurn view={view} />
      {pickup && <Pickups view={view} />}
      {atReceipt ? (
        <Receipt asPage view={view} />
      ) : (
        // Not anew for each revision: a purchase list may be half typed inside.
        <BuyerOrderSummaryFold key={order.id} compact={view.isAtPickup} language={language}>
          <BuyerCurrentOrder
            showIdentity={false}
            api={api}
            order={order}
            expense={view.expenses}
            blockers={planBlockers(view.plan)}
            language={language}
            t={t}
            scope={scopeOf(view)}
            enabled={session.active}
            turns={view.turns.map(({ kind }) => kind)}
            details={details}
            hasNewTurn={view.hasNewTurn}
            onDetails={view.toggleDetails}
            onGoods={() => view.open('goods')}
            actions={view.actions}
          >
            <ProcurementAgreement
              accepted={order.data.procurement_agreement}
              language={language}
              timeZone={orderTimezone(order)}
            />
            <ProcurementLists
              api={api}
              actor={actor}
              generation={generation}
              enabled={session.active}
              disabled={isUnsettled(view)}
              order={order}
              language={language}
              t={t}
              run={view.run}
              onCreated={() => view.open('basket')}
            />
          </BuyerCurrentOrder>
        </BuyerOrderSummaryFold>
      )}
      {!pickup && !atReceipt && !isCancelled && (
        <OrderCommerceProgress
          MapComponent={view.MapComponent}
          venueNames={orderNames(order, language).venueNames}
          order={order}
          api={api}
          scope={scopeOf(view)}
          enabled={actor !== null && session.active && isTrusted(view)}
          language={language}
          t={t}
          details={details}
          compact={!details}
          isBuyersTurn={view.turns.length > 0}
          onCollected={(collected) => view.tell((before) => ({ ...before, collected }))}
        />
      )}
      {hasShoppers && (
        <BuyerOrderSummaryFold compact={view.isAtPickup} title="Kelvo Boy" holds={isAboutShoppers} language={language}>
          <BuyerZemraGroups
            key={shoppersKey}
            {...shoppers}
            collected={view.collected}
            onSearch={(part, phase) => view.tell((before) => withSearch(before, part, phase))}
          />
        </BuyerOrderSummaryFold>
      )}
      {isDelivered && <BuyerZemraFeedback key={shoppersKey} {...shoppers} />}
      {hasPeople && (
        <OrderPeopleWorkspace
          compact
          api={api}
          order={order.id}
          expectedOrderRevision={order.current_revision}
          actor={actor}
          generation={generation}
          enabled={isTrusted(view)}
          readAllowed={session.active && !view.stale}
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
