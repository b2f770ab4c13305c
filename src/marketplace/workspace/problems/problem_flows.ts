import { type CaseInView, refusalCaseBinding } from '../../buyer/problems/refusal_decisions';
import {
  evidenceSchema,
  openCasesOf,
  quantityPreviewSchema,
  replacementOriginalLine,
} from '../../buyer/problems/refusal_records';
import {
  beginReplacement,
  previewSignature,
  type Replacement,
  replacementBody,
  requestedQuantity,
  withOffer,
} from '../../buyer/problems/replacement';
import { publicOfferSchema, type SourceItem } from '../../discovery/sources/public_offer';
import { CHANGED_MEANWHILE, type Reading } from '../engine/page_engine';
import type { OrderFamily } from '../order/order_family';
import { readOrderTab } from '../order/order_tab_read';
import type { BuyerRead } from '../store/buyer_state';
import type { BuyerStore, Workspace } from '../store/buyer_store';
import { openTab } from '../store/tabs';

/** When the last case is decided the order opens, also if the decision's reply was lost and found later. */
export async function readResolution(store: BuyerStore, reading: Reading): Promise<BuyerRead> {
  // After a restart a lost decision may be settled before its case could be read again.
  const lost = await store.owner.api.pending().catch(() => null);
  const isDecision = lost?.path.startsWith(`/orders/${store.get().orderID}/refusal-resolution/`);
  if (isDecision && reading.isCurrent()) store.set({ isDeciding: true });
  const read = await readOrderTab(store, reading);
  if (!reading.isCurrent()) return read;
  // The cases take the draft's place, and with it that of its second step.
  if (openCasesOf(read.orderFamily?.refusal).length > 0) store.set({ step: 0, isDeciding: true });
  else if (store.get().isDeciding) {
    const { failure } = store.get();
    openTab(store, 'order');
    // Its read forgets why the last press failed, and the order would open as after a yes.
    store.react();
    store.set({ failure });
  }
  return read;
}

export const viewEvidence = ({ owner, run, set }: Workspace, { order, problem }: CaseInView, id: string) =>
  run(
    async () => {
      const query = { context_generation: order.context_generation };
      return evidenceSchema.parse(await owner.api.refusalEvidence(order.id, problem.case_id, id, query));
    },
    ({ content_base64 }) =>
      set({ evidence: { caseId: problem.case_id, uri: `data:image/jpeg;base64,${content_base64}` } }),
  );

/**
 * Tells whether the decision was sent. One that waits for a read isn't when that brings no open case, and the order has
 * then opened as after a yes.
 */
async function decide(
  { run, get, set }: Workspace,
  write: () => Promise<unknown>,
  onWritten?: () => void,
): Promise<boolean> {
  const { tab } = get();
  let isSent = false;
  const send = () => {
    isSent = true;
    return write();
  };
  await run(send, onWritten);
  if (!isSent && tab === 'resolution' && get().tab === 'order') set({ failure: CHANGED_MEANWHILE });
  return isSent;
}

async function resolve(
  workspace: Workspace,
  { order, problem }: CaseInView,
  action: string,
  body: object,
): Promise<void> {
  const { owner, get, set } = workspace;
  const forgetTerms = () => {
    if (get().replacement?.caseId === problem.case_id) set({ replacement: null });
  };
  const send = () => owner.api.resolve(order.id, problem.case_id, action, body);
  const isSent = await decide(workspace, send, forgetTerms);
  // A lost reply may be a yes. The terms would then cover the check of it, and what the courier asks next.
  if (isSent && get().pending) forgetTerms();
}

export const acceptAsIs = (workspace: Workspace, shown: CaseInView) =>
  resolve(workspace, shown, 'accept-as-is', { ...refusalCaseBinding(shown), material_difference: false });

export const removeLine = (workspace: Workspace, shown: CaseInView) =>
  resolve(workspace, shown, 'remove', refusalCaseBinding(shown));

export const decideWork = (workspace: Workspace, shown: CaseInView, action: string, body: object) =>
  decide(workspace, () => workspace.owner.api.extraWork(shown.order.id, shown.problem.case_id, action, body));

export function searchReplacement(store: BuyerStore, order: OrderFamily['order'], { problem }: CaseInView): void {
  const { country_code, city_id } = order.data.delivery ?? {};
  const venue = problem.venue_id ?? order.market_id;
  openTab(store, 'replace', {
    market: venue ? { venue_id: venue, country_code, city_id } : null,
    shopping: { kind: 'VENUE', country: country_code ?? '', city: city_id ?? '', venue },
    replacement: beginReplacement(problem.case_id, replacementOriginalLine(order, problem)),
  });
}

export function changeReplacement({ get, set }: BuyerStore, change: (before: Replacement) => Replacement): void {
  const { replacement, writing } = get();
  // The terms don't move under a request.
  if (replacement && !writing) set({ replacement: change(replacement) });
}

export function pickReplacement(store: BuyerStore, offer: SourceItem): void {
  changeReplacement(store, (before) => withOffer(before, publicOfferSchema.parse(offer)));
  openTab(store, 'resolution', { isDeciding: true });
}

export async function previewReplacement({ owner, run, get, set }: Workspace, { problem }: CaseInView): Promise<void> {
  const asked = get().replacement;
  const offer = asked?.offer;
  if (!offer) return;
  const query = { requested_quantity: requestedQuantity(asked) };
  const signature = previewSignature(asked, problem);
  await run(
    async () => quantityPreviewSchema.parse(await owner.api.quantityPreview(offer.id, query)),
    (terms) => set({ replacement: { ...asked, preview: { signature, terms } } }),
  );
}

export async function confirmReplacement(workspace: Workspace, shown: CaseInView): Promise<void> {
  const { replacement } = workspace.get();
  const body = replacement && replacementBody(replacement, shown);
  if (body) await resolve(workspace, shown, 'replace', body);
}
