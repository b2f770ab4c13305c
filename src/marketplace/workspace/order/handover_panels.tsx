import { expensePresentationText } from '../../buyer/history/history_copy';
import { BuyerPickupWorkspace } from '../../buyer/pickup/buyer_pickup_workspace';
import { FinalReceiptWorkspace } from '../../collection/receipt/final_receipt_workspace';
import { GoodsRecoveryWorkspace } from '../../protocol/recovery/goods_recovery_workspace';
import { orderBucket } from '../../ui_kit/format/order_presentation';
import { goodsName, orderNames } from './order_names';
import { isUnsettled, type OrderView } from './order_view';

type Props = { view: OrderView };

const sharedProps = ({ api, language, t, watchProtocol, session: { actor, generation } }: OrderView) => ({
  api,
  language,
  t,
  watchProtocol,
  actor,
  generation,
});

export function Pickups({ view }: Props) {
  const { order, session } = view;
  const names = orderNames(order, view.language);
  return order.zemra_groups.map(({ id, assignment_generation, revision }, at) =>
    id ? (
      <BuyerPickupWorkspace
        key={[session.actor, session.generation, id, assignment_generation, revision, order.current_revision].join(':')}
        {...sharedProps(view)}
        order={order.id}
        task={id}
        lineNames={names.lineNames}
        placeNames={names.placeNames}
        enabled={session.actor !== null && session.active}
        disabled={isUnsettled(view)}
        run={view.run}
        isToldElsewhere={at > 0 || orderBucket(order) === 'cancelled'}
        onTask={(task) => view.tell((before) => ({ ...before, pickups: { ...before.pickups, [id]: task } }))}
      />
    ) : null,
  );
}

/** The whole page from the handoff on; before it, a card among the details. */
export function Receipt({ view, asPage = false }: Props & { asPage?: boolean }) {
  const { order } = view;
  if (!order.assignment_reference || order.context_generation == null) return null;
  return (
    <FinalReceiptWorkspace
      {...sharedProps(view)}
      assignment={order.assignment_reference.id}
      context={order.context_generation}
      participant="BUYER"
      enabled={view.session.active}
      blocked={isUnsettled(view)}
      onChanged={view.refresh}
      order={asPage ? order : null}
      expense={view.expenses}
      onOrders={() => view.open('orders')}
      onProblems={() => view.open('problems')}
      settlement={{ title: expensePresentationText(view.language, 'openSettlement'), onOpen: view.openSettlement }}
    />
  );
}

/** Shows by itself when something is wrong with the goods. `expanded`, it also offers to ask for a cancellation. */
export function GoodsRecovery({ view, expanded = false }: Props & { expanded?: boolean }) {
  const mustCancel = view.turns.some(({ kind }) => kind === 'recipientRefused');
  return (
    <GoodsRecoveryWorkspace
      {...sharedProps(view)}
      order={view.order}
      audience="BUYER"
      expanded={expanded || mustCancel}
      mustCancel={mustCancel}
      enabled={view.session.active}
      disabled={isUnsettled(view)}
      refreshVersion={view.readEpoch}
      nameOf={(sent) => goodsName(view.order, sent, view.language)}
      onChanged={view.refresh}
      onList={(goods) => view.tell((before) => ({ ...before, goods }))}
    />
  );
}
