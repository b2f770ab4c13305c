/*
 * Turns the seller's presses on a portion into writes, each bound to the portion it was pressed
 * on. Most go through the workspace's run. The hand-overs take the API directly and leave the
 * running to their caller, and a photograph is sent only when the camera calls back. Local state,
 * such as the typed draft and the question about unavailable goods, lives in the workspace store.
 */
import type { PreparationInput, SellerPortion } from '../../../business/portions/portion_records';
import { type PreparationDraft, preparationLines } from '../../../business/portions/preparation';
import type { PaymentAttempt } from '../../../buyer/order/order_reads';
import { actualReceiptBinding } from '../../../buyer/payment/attempt_rules';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { fulfillmentBinding, pickupBinding, required } from '../../../ui_kit/format/bindings';
import type { SellerWorkspaceStore as Workspace } from '../store/seller_store';
import type { CourierPackage, OpenPortion } from './portion_read';
import { isBlocked, portionIdentity } from './portion_state';

// Each write takes the portion that its button was drawn for, so it names the revisions that the seller saw.

export const openPortion = (workspace: Workspace, portionID: string): void =>
  workspace.set({ tab: 'portion', portionID, draft: {}, unavailableFor: null });

/**
 * The body is spread after the binding, so a field named in both takes the body's value. As the
 * callback is async, an error while building the binding reaches run as a rejected promise.
 */
export const fulfill = (
  { run, owner }: Workspace,
  portion: SellerPortion,
  action: string,
  body: object = {},
  onWritten?: () => void,
) =>
  run(
    async () => owner.api.fulfill(portion.business_id, portion.id, action, { ...fulfillmentBinding(portion), ...body }),
    onWritten,
  );

export const askWhatIsUnavailable = ({ get, set }: Workspace): void => set({ unavailableFor: portionIdentity(get()) });

/**
 * Checks again at the moment of confirming, because the page may have moved to another portion or
 * become blocked since the form opened. In both cases nothing is sent. The form is closed before
 * the write starts.
 */
export async function reject(workspace: Workspace, portion: SellerPortion, reason: string): Promise<void> {
  const state = workspace.get();
  if (state.unavailableFor !== portionIdentity(state) || isBlocked(state)) return;
  workspace.set({ unavailableFor: null });
  await fulfill(workspace, portion, 'reject', { reason });
}

/**
 * Makes a new draft object for each edit. The clean-up after a save compares drafts by identity
 * and relies on this.
 */
export const editLine = ({ get, set }: Workspace, lineId: string, input: PreparationInput): void =>
  set({ draft: { ...get().draft, [lineId]: input } });

/**
 * Kept, a saved draft would hide what a colleague saves later, and overwrite it at the next save. Dropped before the next
 * read has come, it would show the facts from before, and save those.
 */
function dropWhenRead({ store, get, set }: Workspace, draft: PreparationDraft): void {
  // Saved under projection P1, the draft stays while the state still shows P1 or none, and is
  // emptied when P2 arrives. A further edit makes another draft object, so the watch ends and the
  // edit is kept. It stops before it sets, or its own change would call it again.
  const { projection } = get();
  const stop = store.subscribe((now) => {
    if (now.draft === draft && (now.projection === projection || !now.projection)) return;
    stop();
    if (now.draft === draft) set({ draft: {} });
  });
}

/**
 * The draft is taken at the press, so what is typed while the save runs is a different object and
 * is not dropped with it.
 */
export async function savePreparation(workspace: Workspace, portion: SellerPortion): Promise<boolean> {
  const { draft } = workspace.get();
  const lines = preparationLines(portion, draft);
  return fulfill(workspace, portion, 'preparation', { lines }, () => dropWhenRead(workspace, draft));
}

export const offerAgain = ({ run, owner }: Workspace, { business_id, id, work_offer }: SellerPortion) =>
  run(() =>
    owner.api.sellerReoffer(business_id, id, {
      expected_generation: work_offer?.generation,
      reason: 'SELLER_EXPLICIT_NEW_GENERATION',
    }),
  );

/**
 * Without an earlier offer the expected generation is 0; after one of generation 2 it is 2.
 */
export const offerToEmployee = ({ run, owner }: Workspace, portion: SellerPortion, membership_id: string) =>
  run(() =>
    owner.api.employeeOffer(portion.business_id, portion.id, {
      membership_id,
      expected_generation: portion.merchant_staff_offer?.generation ?? 0,
      reason: 'BUSINESS_OFFERS_EXACT_EMPLOYEE_NEW_GENERATION',
    }),
  );

const assignmentOf = (portion: SellerPortion) => required(portion.assignment_reference?.id);

/**
 * The receipt is bound to the one attempt whose card was pressed, as a portion can have several.
 */
export const confirmReceipt = ({ run, owner }: Workspace, portion: SellerPortion, attempt: PaymentAttempt) =>
  run(async () =>
    owner.api.participantAction(
      assignmentOf(portion),
      'confirm',
      actualReceiptBinding(portion.business_id, portion, attempt),
    ),
  );

const pickupAction = async (api: KelvoAPI, { portion, pickup }: OpenPortion, action: string, body: object) =>
  api.pickupAction(assignmentOf(portion), action, {
    ...pickupBinding(pickup, portion.id, null, portion.business_id),
    ...body,
  });

/**
 * Writes nothing by itself. It leaves a request in the state whose send function keeps the package
 * revision from the press and adds the photo later.
 */
export function photographPackage(
  { set, owner }: Workspace,
  open: OpenPortion,
  { package_id, revision }: CourierPackage,
): void {
  const purpose = 'GENERAL_PICKUP';
  const about = { package_id, expected_revision: revision, purpose };
  set({
    cameraRequest: { purpose, send: (photo) => pickupAction(owner.api, open, 'evidence', { ...about, ...photo }) },
  });
}

type Packages = ReadonlyArray<{ package_id: string; revision: number }>;

/**
 * Sends the packages in one write, as a map from id to revision: a at 3 and b at 1 become {a: 3,
 * b: 1}.
 */
export const handOverToCourier = (api: KelvoAPI, open: OpenPortion, packages: Packages) =>
  pickupAction(api, open, 'hand-over', {
    package_revisions: Object.fromEntries(packages.map(({ package_id, revision }) => [package_id, revision])),
  });

/** One after another: the journal takes one write at a time. */
export async function handOverToShopper(
  api: KelvoAPI,
  portion: SellerPortion,
  task: string,
  packages: Packages,
): Promise<void> {
  // A failure ends the loop: if the second of three packages fails, the first stays handed over
  // and the third is not tried. An empty list writes nothing.
  for (const { package_id, revision } of packages) {
    // Matched on task and package together, because one portion can hold handoffs of several
    // tasks.
    const { task_revision, assignment_generation } = required(
      portion.source_handoffs.find((one) => one.task_id === task && one.package_id === package_id),
    );
    await api.zemraSourcing(task, 'hand-over', {
      business_id: portion.business_id,
      package_id,
      expected_revision: revision,
      task_revision,
      assignment_generation,
      reason: 'SELLER_EXACT_AUTHORIZED_PHYSICAL_HANDOVER',
    });
  }
}
