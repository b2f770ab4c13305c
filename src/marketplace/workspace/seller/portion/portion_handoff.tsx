/*
 * Draws the payments for a portion and the handing over of its packages to a courier or to
 * shoppers. Payments that wait for the seller stand first, in a view that the pickup panels can
 * scroll back to. The courier's panel depends on an assignment, while shoppers get one part for
 * each task named in the handoffs. Both use the same pickup panel and differ in role, in work id
 * and in the function that performs the hand-over.
 */
import { useContext, useRef } from 'react';
import { View } from 'react-native';
import { AttemptCard } from '../../../buyer/payment/attempt_card';
import { awaitsSeller } from '../../../buyer/payment/attempt_rules';
import { sellerPickupText } from '../../../protocol/codes/seller_pickup_text';
import type { SellerPickupInputs } from '../../../protocol/seller_pickup/pickup_controls';
import { currentSellerFreshness } from '../../../protocol/seller_pickup/pickup_freshness';
import { SellerPickupWorkspace } from '../../../protocol/seller_pickup/seller_pickup_workspace';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import { businessRefinementText } from '../../../ui_kit/copy/business/business_review_copy';
import { AutomaticRead } from '../../../ui_kit/frame/automatic_read';
import { FrameRevealContext } from '../../../ui_kit/frame/frame_scroll';
import { BusinessAdvanced } from '../../../ui_kit/looks/business_page/business_options';
import { useSeller, useSellerState } from '../seller_context';
import { usePanelInputs } from './panel_inputs';
import { confirmReceipt, handOverToCourier, handOverToShopper, photographPackage } from './portion_flows';
import type { OpenPortion } from './portion_read';
import { isBusy, portionProjection, portionScope, showsRecovery } from './portion_state';

type Props = { open: OpenPortion };

/** The assignment under which a courier collects, once there is something to show of it. */
const courierWork = ({ portion, pickup }: OpenPortion) =>
  pickup?.packages.length || portion.cashier_only ? portion.assignment_reference?.id : undefined;

function CourierPackages({ open }: Props) {
  const { workspace, t } = useSeller();
  if (!open.pickup?.packages.length) return null;
  // The camera is offered only between the two events, after the package was handed over and
  // before the courier has collected it.
  return (
    <Card title={t('kelvo.sellerHandoff')}>
      {open.pickup.packages.map((one) => (
        <View key={one.package_id}>
          <Value userText title={t('kelvo.package')} value={one.binding?.package_label} />
          <Status value={one.pickup_outcome} t={t} />
          <Notice text={t(one.collected ? 'kelvo.courierAccepted' : 'kelvo.custodyNotYet')} />
          {one.handed_over && !one.collected && (
            <Button secondary title={t('kelvo.camera')} onPress={() => photographPackage(workspace, open, one)} />
          )}
        </View>
      ))}
    </Card>
  );
}

/**
 * Fills the gap when a portion is ready and nobody who collects it can be shown yet. It reads
 * again by itself while it is drawn, so that the next step appears without a press.
 */
function RecipientPending({ open }: Props) {
  const { workspace, language } = useSeller();
  const { status, ready_blockers, delivery_review, source_handoffs } = open.portion;
  const busy = useSellerState(isBusy);
  // Stale facts, a pending write or a recovery each hide the card, since those states have
  // something more urgent to tell.
  const isCalm = useSellerState(
    (state) => state.session.active && !(state.stale || state.pending || showsRecovery(state)),
  );
  const hasMoreToSay = ready_blockers.length > 0 || delivery_review || source_handoffs.length > 0 || courierWork(open);
  // One blocker, a delivery review, a handoff or a courier's assignment is enough to leave the
  // card out.
  if (!workspace.hasBusinessLook || status !== 'READY' || !isCalm || hasMoreToSay) return null;
  return (
    <Card title={businessRefinementText(language, 'receiverPending')}>
      <Notice text={businessRefinementText(language, 'receiverPendingHelp')} />
      <AutomaticRead onRead={workspace.refresh} blocked={busy} />
    </Card>
  );
}

function Pickup({
  open: { portion },
  onHandOver,
  ...collector
}: Props & Pick<SellerPickupInputs, 'role' | 'work' | 'onHandOver' | 'onOpenPayment'>) {
  const { hasBusinessLook } = useSeller().workspace;
  const panel = usePanelInputs();
  // Outside the business look the list is empty, as the page's own freshness part is drawn only in
  // that look.
  const parentFreshnessCodes = useSellerState((state) =>
    hasBusinessLook ? currentSellerFreshness(portionScope(state), portionProjection(state)) : [],
  );
  const page = useSellerState((state) => ({
    enabled: state.session.active && !state.stale,
    // Not off while a write is unsettled: it may be the panel's own, whose ways out stand there.
    blocked: isBusy(state) || state.pending,
    parentStatusVisible: showsRecovery(state),
  }));
  // The order of the spreads matters: the panel inputs also carry enabled, for an active session
  // alone, and the page's stricter value, which also asks for facts that are not stale, has to
  // replace it. For a cashier-only portion the hand-over is withheld.
  return (
    <SellerPickupWorkspace
      {...panel}
      {...page}
      {...collector}
      parentFreshnessCodes={parentFreshnessCodes}
      portion={portion.id}
      business={portion.business_id}
      onHandOver={portion.cashier_only ? undefined : onHandOver}
    />
  );
}

/**
 * These two values go to the pickup panel as the collector's role.
 */
const COURIER = 'COURIER';
const SHOPPER = 'ZEMRA';

function ShopperHandoff({
  open,
  task,
  onOpenPayment,
}: Props & Pick<SellerPickupInputs, 'onOpenPayment'> & { task: string }) {
  const { workspace, language, t } = useSeller();
  // Each part sees the handoffs of its own task. The tasks are taken from the same list, so there
  // is at least one.
  const handoffs = open.portion.source_handoffs.filter(({ task_id }) => task_id === task);
  // One package not yet accepted keeps the whole task in the working panel. With two packages, one
  // ACCEPTED and one not, the panel stays; when both are ACCEPTED the plain list below takes over.
  if (handoffs.some(({ state }) => state !== 'ACCEPTED')) {
    return (
      <Pickup
        open={open}
        role={SHOPPER}
        work={task}
        onOpenPayment={onOpenPayment}
        onHandOver={(packages) => handOverToShopper(workspace.owner.api, open.portion, task, packages)}
      />
    );
  }
  return (
    <Card title={sellerPickupText(language, 'packages')}>
      {handoffs.map(({ package_id, package_label, state }) => (
        <View key={package_id}>
          <Value userText title={t('kelvo.package')} value={package_label} />
          <Status value={state} t={t} />
        </View>
      ))}
    </Card>
  );
}

/** The money for the goods, and their way to whoever collects them. */
export function PortionHandoff({ open }: Props) {
  const { workspace, t } = useSeller();
  const { portion, participant } = open;
  const assignment = courierWork(open);
  // Points at the view around the awaited payments, which is mounted even when it is empty.
  const awaited = useRef<View>(null);
  const reveal = useContext(FrameRevealContext);
  const isAwaited = participant?.attempts.some(({ attempt }) => awaitsSeller(attempt));
  // Without an awaited payment the panels get no function at all, so they are not given a way to
  // an empty place.
  const onOpenPayment = isAwaited ? () => reveal(awaited.current) : undefined;
  // Several packages can share a task, so repeats are removed: T1, T1, T2 give two parts, and the
  // task can serve as a key.
  const tasks = [...new Set(portion.source_handoffs.map(({ task_id }) => task_id))];
  // Called once for each side, so an attempt is drawn either among the awaited ones or among the
  // rest. Without a participant it gives undefined, which draws nothing.
  const payments = (waiting: boolean) =>
    participant?.attempts
      .filter(({ attempt }) => awaitsSeller(attempt) === waiting)
      .map(({ attempt }) => (
        <AttemptCard
          key={attempt.attempt_id}
          attempt={attempt}
          t={t}
          onReceived={() => confirmReceipt(workspace, portion, attempt)}
        />
      ));
  // Awaited payments are kept outside the advanced part, and the others go inside it with the
  // courier's packages. A portion can have a courier's assignment and shopper tasks together, and
  // then both kinds of panel are drawn.
  return (
    <>
      <View ref={awaited} collapsable={false}>
        {payments(true)}
      </View>
      <BusinessAdvanced>
        {portion.status === 'READY' && <Notice text={t('kelvo.readyImmutable')} />}
        {payments(false)}
        <CourierPackages open={open} />
      </BusinessAdvanced>
      <RecipientPending open={open} />
      {assignment ? (
        <Pickup
          open={open}
          role={COURIER}
          work={assignment}
          onOpenPayment={onOpenPayment}
          onHandOver={(packages) => handOverToCourier(workspace.owner.api, open, packages)}
        />
      ) : null}
      {tasks.map((task) => (
        <ShopperHandoff key={task} open={open} task={task} onOpenPayment={onOpenPayment} />
      ))}
    </>
  );
}
