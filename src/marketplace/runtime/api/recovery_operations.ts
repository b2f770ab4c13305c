/*
 * Maps each recovery operation, for goods, payments, accepted duties and the last mile, to the
 * server path it reads or writes. A caller passes the runtime, then the identifiers in the order
 * of the braces, then the body of a write. Reads end in `runtime.read`, here without a query
 * record, and writes in `runtime.mutate`. The entries keep no state, so what order recovery steps
 * may come in is not checked here.
 */
import { andMaybe, operation, read, write } from './operation';

/**
 * Braces are filled by position and the types see only strings, so swapping two in a path silently
 * changes what existing callers send. `ownPaymentRecovery` writes its own query and so must encode
 * the order itself: offset 20 and order `a/b` give `?offset=20&order_id=a%2Fb`, and no order gives
 * just `?offset=20`. `acceptedDutyRecovery` and `lastMileRecovery` read the whole task or
 * assignment when the case is null or empty, and one case otherwise: assignment `a1` with case
 * `c1` reads `/assignments/a1/last-mile-recovery/c1`. A new write ending in `{action}` needs a
 * sample word in `ACTIONS` of the operations test if a readback family is to recognise it.
 */
export const recoveryOperations = {
  // Goods recovery on an order
  goodsRecoveryCases: read('/orders/{order_id}/goods-recovery'),
  requestRecoveryCancellation: write('/orders/{order_id}/goods-recovery/cancellations/request'),
  confirmObservedRecovery: write('/orders/{order_id}/goods-recovery/observed-sources/{line_id}/confirm'),
  removeObservedRecovery: write('/orders/{order_id}/goods-recovery/observed-sources/{line_id}/remove'),
  proposeObservedRecovery: write('/orders/{order_id}/goods-recovery/observed-sources/{line_id}/proposal'),
  acceptObservedRecoveryWork: write('/orders/{order_id}/goods-recovery/observed-sources/{line_id}/accept-work'),
  reportReadyRecovery: write('/orders/{order_id}/goods-recovery/ready/{subject_id}/report'),
  correctReadyRecovery: write('/orders/{order_id}/goods-recovery/cases/{case_id}/ready-correction'),
  ceaseRecoveryPortion: write('/orders/{order_id}/goods-recovery/cancellations/{case_id}/portions/{portion_id}/cease'),
  resolveSourceRecovery: write('/orders/{order_id}/goods-recovery/source-refusals/{refusal_case_id}/{action}'),

  // Payment recovery
  ownPaymentRecovery: operation('/payment-recovery/own', (runtime, path, offset: number = 0, order?: string | null) =>
    runtime.read(`${path}?offset=${offset}${order ? `&order_id=${encodeURIComponent(order)}` : ''}`),
  ),
  paymentRecoveryCase: read('/orders/{order_id}/payment-recovery/{case_id}'),
  openPreSentRecovery: write('/orders/{order_id}/payment-recovery/pre-sent'),
  preSentRecoveryAction: write('/orders/{order_id}/payment-recovery/pre-sent/{case_id}/{action}'),
  openParticipantReturn: write('/orders/{order_id}/payment-recovery/returns'),
  participantReturnAction: write('/orders/{order_id}/payment-recovery/returns/{case_id}/{action}'),

  // Accepted-duty recovery of a market shopper
  acceptedDutyRecovery: operation(
    '/zemra/accepted-duty-recovery/tasks/{task_id}',
    (runtime, path, caseId?: string | null) => runtime.read(andMaybe(path, '/cases/{case_id}', caseId)),
  ),
  openAcceptedDutyRecovery: write('/zemra/accepted-duty-recovery/tasks/{task_id}/open'),
  acceptedDutyRecoveryAction: write('/zemra/accepted-duty-recovery/tasks/{task_id}/cases/{case_id}/{action}'),
  acceptedDutyIncoming: read('/zemra/accepted-duty-recovery/incoming'),
  openAcceptedIncoming: write('/zemra/accepted-duty-recovery/tasks/{task_id}/incoming/open'),
  physicalRecoveryOwn: read('/physical-recovery/own'),

  // Last-mile recovery of a courier assignment
  lastMileRecovery: operation(
    '/assignments/{assignment_id}/last-mile-recovery',
    (runtime, path, caseId?: string | null) => runtime.read(andMaybe(path, '/{case_id}', caseId)),
  ),
  openLastMileRecovery: write('/assignments/{assignment_id}/last-mile-recovery'),
  lastMileRecoveryAction: write('/assignments/{assignment_id}/last-mile-recovery/{case_id}/{action}'),
  openLastMileGoodsRecovery: write('/assignments/{assignment_id}/last-mile-recovery/open-from-goods-case'),
  openLastMileIncoming: write('/assignments/{assignment_id}/last-mile-recovery/incoming/{transfer_id}'),
};
