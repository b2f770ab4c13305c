import { useContext, useEffect, useEffectEvent, useRef } from 'react';
import { clock } from '../../../../platform/clock';
import { isAtReceipt } from '../../../buyer/order/order_decisions';
import { FrameScrollContext } from '../../../ui_kit/frame/frame_scroll';
import type { Run } from '../../engine/page_engine';
import type { BuyerState } from '../../store/buyer_state';
import { outdate } from '../../store/settled_write';
import { useBuyerState, useWorkspace } from '../../workspace_context';
import type { OrderFamily } from '../order_family';
import type { Turn } from './buyer_turns';

/** The panels' own reads may follow a step by this much. */
const FOLLOWS_WITHIN_MS = 3000;

/** The page's runner. After a step that ends the buyer's turn it brings the next one into sight, or who waits now. */
export function useNextTurn(turns: readonly Turn[], openTurn: (turn: Turn) => void): Run {
  const { workspace } = useWorkspace();
  const { details, aim } = useBuyerState((state) => ({ details: state.details, aim: state.aim }));
  const scrollToTop = useContext(FrameScrollContext);
  const leadsUntil = useRef(0);
  const next = turns[0]?.place ?? null;
  const lead = useEffectEvent(() => {
    if (clock.monotonic() >= leadsUntil.current) return;
    // With the details folded, the card of the next turn is at the top.
    if (details && turns[0]) openTurn(turns[0]);
    else scrollToTop();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it leads on when another place is next.
  useEffect(() => lead(), [next]);

  // The landmarks below have heard of it: their effects ran first.
  useEffect(() => {
    if (aim) workspace.set({ aim: null });
  }, [workspace, aim]);

  return async (write, ...how) => {
    leadsUntil.current = Number.POSITIVE_INFINITY;
    const { orderID } = workspace.get();
    let before: BuyerState['projection'] = null;
    const send = async () => {
      const reply = await write();
      // Another order that was opened meanwhile keeps its turns.
      if (workspace.get().orderID === orderID) before = workspace.get().projection;
      return reply;
    };
    const isDone = await workspace.run(send, ...how);
    // The read after it was lost, or broken off with the app.
    if (isDone && workspace.get().projection === before) outdate(workspace);
    leadsUntil.current = isDone ? clock.monotonic() + FOLLOWS_WITHIN_MS : 0;
    return isDone;
  };
}

/** The receipt takes the place of the order's summary, and changes with the delivery: the page shows it from its top. */
export function useReceiptInSight({ order, delivery }: OrderFamily): void {
  const scrollToTop = useEffectEvent(useContext(FrameScrollContext));
  const state = isAtReceipt(order, delivery) ? delivery?.physical_delivery_state : null;
  const shown = useRef(state);
  useEffect(() => {
    // Not as the order opens, which may lead to its payments.
    if (state && state !== shown.current) scrollToTop();
    shown.current = state;
  }, [state]);
}
