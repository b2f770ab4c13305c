/*
 * Chooses between reporting a problem with an order and following one already reported. Without a
 * case the buyer gets a draft form that keeps its step in the workspace; with one, the cases and
 * the goods recovery are drawn. Order details, when asked for, take the place of the cases.
 */
import { BuyerIssueDraft } from '../../buyer/problems/issue_draft';
import { BuyerProblemIntro } from '../../buyer/problems/problem_cards';
import { openCasesOf } from '../../buyer/problems/refusal_records';
import { GoodsRecovery } from '../order/handover_panels';
import { OrderDetails } from '../order/order_details';
import { type OrderView, scopeOf } from '../order/order_view';
import { openTab, rootBack } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import { RefusalCases } from './refusal_cases';

export function ResolutionPage({ view }: { view: OrderView }) {
  const { workspace } = useWorkspace();
  const step = useBuyerState((state) => state.step);
  const { api, order, language, t } = view;
  // A partial order counts as a case even when no refusal case is open.
  const hasCase = view.partial || openCasesOf(view.refusal).length > 0;
  const searchAnyway = () => openTab(workspace, 'replace', { shopping: null, replacement: null });
  // The draft's key holds the order's revision, so a move from revision 3 to 4 remounts the form
  // and drops its local state.
  return (
    <>
      {!hasCase && (
        <BuyerIssueDraft
          key={`${order.id}:${order.current_revision}`}
          api={api}
          lines={order.data.lines}
          scope={scopeOf(view)}
          enabled={view.session.active}
          language={language}
          t={t}
          step={step}
          onStepChange={(next) => workspace.set({ step: next })}
          onClose={() => rootBack(workspace)}
          more={<GoodsRecovery expanded view={view} />}
        >
          <BuyerProblemIntro language={language} cases={[]} onReplacement={searchAnyway} />
        </BuyerIssueDraft>
      )}
      {view.details ? <OrderDetails view={view} /> : <RefusalCases view={view} />}
      {hasCase && <GoodsRecovery expanded view={view} />}
    </>
  );
}
