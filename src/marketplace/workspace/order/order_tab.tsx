import { useContext, useLayoutEffect, useState } from 'react';
import { useJustChanged } from '../../../toolkit/screen/just_changed';
import { isPickup } from '../../buyer/order/order_decisions';
import { CommerceMap } from '../../discovery/map/commerce_map';
import { Button } from '../../ui_kit/controls/button';
import { ButtonsUnseen } from '../../ui_kit/controls/buttons_unseen';
import { VisibleActions } from '../../ui_kit/controls/visible_actions';
import { completionText } from '../../ui_kit/copy/completion_text';
import { orderStage } from '../../ui_kit/format/order_presentation';
import { FrameScrollContext } from '../../ui_kit/frame/frame_scroll';
import { AimContext, DueContext } from '../../ui_kit/frame/landmark';
import { BuyerOrderSurfaceContext, useBuyerOrderSurface } from '../../ui_kit/frame/order_surface';
import { ResolutionPage } from '../problems/resolution_page';
import { isBlocked, isBusy, projectionOf, readOf, recoveryOf } from '../store/buyer_state';
import { openTab } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import type { OrderFamily } from './order_family';
import { OrderPage } from './order_page';
import { orderDestination, surfaceIdentity } from './order_tab_read';
import { type OrderView, surfaceOwners } from './order_view';
import { buyerTurns, isInDetails, type PanelFacts, type Turn } from './turns/buyer_turns';
import { useNextTurn, useReceiptInSight } from './turns/next_turn';
import { othersTurn } from './turns/others_turn';
import { useReportedPayment } from './turns/reported_payment';

const hasScope = ({ pickups = {} }: PanelFacts) => Object.values(pickups).some(({ scope }) => Boolean(scope));

export function OrderTab() {
  const family = useBuyerState((state) => readOf(state).orderFamily);
  return family ? <OpenOrder key={family.order.id} family={family} /> : null;
}

function OpenOrder({ family }: { family: OrderFamily }) {
  const { workspace, language, t, openBuyerProfile } = useWorkspace();
  const state = useBuyerState((whole) => whole);
  const { session, details } = state;
  const { order } = family;
  const personProfile = readOf(state).personProfile ?? null;
  const [destination, setDestination] = useState(() =>
    orderDestination(order, personProfile, state.choices.destination),
  );

  const { context, presentation } = useBuyerOrderSurface(
    surfaceIdentity(session, order),
    surfaceOwners(family),
    session.active,
  );
  useLayoutEffect(() => {
    workspace.set({ orderPresentation: presentation });
    return () => workspace.set({ orderPresentation: null });
  }, [workspace, presentation]);

  const [panels, tell] = useState<PanelFacts>({});
  const facts = { family, panels, language, t };
  const known = buyerTurns(facts);
  // They would ask anew for what was just done, a transfer as well. The buyer's place on the page still goes by them, or
  // it would be lost when they come back.
  const reported = useReportedPayment(workspace.owner.api, panels);
  const turns = projectionOf(state)?.isOutdated ? [] : buyerTurns({ ...facts, reported });
  const [shownTurn, setShownTurn] = useState<string | null>(null);
  const openTurn = ({ place }: Turn, opensDetails = isInDetails(place)) => {
    setShownTurn(place);
    workspace.set({ aim: place, details: details || opensDetails });
  };
  // Its card may be the place of a later turn, too.
  if (shownTurn !== null && !known.some(({ place }) => place === shownTurn)) setShownTurn(null);
  const hasNewTurn = details && turns[0] !== undefined && turns[0].place !== shownTurn;
  const run = useNextTurn(known, openTurn);
  // Who presses again because the answer is late would agree to what the answer brings under the finger.
  const isUnseen = useJustChanged(JSON.stringify([known, state.tab, details, shownTurn]), true);
  useReceiptInSight(family);
  const scrollToTop = useContext(FrameScrollContext);

  const open: OrderView['open'] = (page) => {
    if (page === 'goods')
      openTab(workspace, 'basket', { readOnlyOrder: order, viewedBasketId: order.basket_id ?? null });
    else if (page === 'orders') openTab(workspace, 'orders', { offset: 0, details: false });
    else if (page === 'basket') openTab(workspace, 'basket');
    else openTab(workspace, 'resolution', { details: false });
  };
  const view: OrderView = {
    ...family,
    api: workspace.owner.api,
    watchProtocol: workspace.owner.watchProtocol,
    MapComponent: CommerceMap,
    language,
    t,
    session,
    busy: isBusy(state),
    pending: state.pending,
    stale: state.stale,
    recoveryKind: recoveryOf(state)?.kind ?? null,
    readEpoch: projectionOf(state)?.readEpoch ?? 0,
    personProfile,
    destination,
    setDestination,
    openProfile: openBuyerProfile,
    details,
    hasNewTurn,
    run,
    refresh: workspace.refresh,
    toggleDetails: () => {
      const [next] = turns;
      if (next && (details ? hasNewTurn : isInDetails(next.place))) return openTurn(next);
      // Its card stands on the page itself, above the details.
      if (next) setShownTurn(next.place);
      workspace.set({ details: !details });
      if (details) scrollToTop();
    },
    openSettlement: () => (turns[0] ? openTurn(turns[0], true) : workspace.set({ details: true, aim: 'payments' })),
    isAtPickup: isPickup(order) && (orderStage(order) >= 2 || hasScope(panels)),
    turns,
    others: othersTurn(facts),
    collected: panels.collected,
    openTurn,
    tell,
    open,
    actions: (
      <VisibleActions>
        <Button
          compact
          secondary
          title={completionText(language, 'expenses')}
          onPress={() => openTab(workspace, 'orderExpenses')}
        />
        <Button compact secondary title={completionText(language, 'problems')} onPress={() => open('problems')} />
      </VisibleActions>
    ),
  };
  return (
    <BuyerOrderSurfaceContext value={context}>
      <AimContext value={state.aim}>
        <DueContext value={(turn) => turns.some(({ kind, place }) => turn === kind || turn === place)}>
          <ButtonsUnseen value={isUnseen}>
            {state.tab === 'resolution' ? <ResolutionPage view={view} /> : <OrderPage view={view} />}
          </ButtonsUnseen>
        </DueContext>
      </AimContext>
    </BuyerOrderSurfaceContext>
  );
}

export function OrderButton() {
  const action = useBuyerState((state) => state.orderPresentation?.action);
  const isOff = useBuyerState(isBlocked);
  return action ? (
    <Button
      presentation="primary"
      secondary={action.secondary}
      title={action.title}
      disabled={action.disabled || isOff}
      onPress={action.onPress}
    />
  ) : null;
}
