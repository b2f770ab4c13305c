/*
 * Builds the request bodies for decisions on a refusal case out of one `CaseInView`. They carry
 * the revisions and generations that the screen was read with, so a decision names the state the
 * buyer saw. `refusalCaseBinding` copies these as they are, while `extraWorkBinding` first checks
 * that order, record and task belong together. Payer consent and payer invitation both pass
 * through that check.
 */
import { reason } from '../../ui_kit/format/bindings';
import type { BuyerOrder } from '../checkout/order_record';
import { recipientIssueBinding } from '../recipient/recipient_bindings';
import type { RecipientProjection } from '../recipient/recipient_records';
import type { ExtraWork, RefusalResolution, ReplacementObligation, ResolutionCase } from './refusal_records';

/** One case, with the order and the record that it was read with. */
export type CaseInView = {
  order: Pick<BuyerOrder, 'id' | 'current_revision' | 'context_generation'>;
  resolution: RefusalResolution;
  problem: ResolutionCase;
};

export const refusalCaseBinding = ({ order, resolution, problem }: CaseInView) => ({
  reason,
  context_generation: order.context_generation,
  order_revision: resolution.order_revision,
  assignment_generation: resolution.assignment_generation,
  expected_revision: problem.revision,
  refusal_generation: problem.generation,
  policy_revision: problem.policy_revision,
});

/**
 * `expected_revision` is the revision of the extra work here, not that of the case as in
 * `refusalCaseBinding`.
 */
export function extraWorkBinding({ order, resolution, problem }: CaseInView) {
  const work = problem.extra_work;
  const task = work?.data.task;
  // A missing task fails at `case_id`, which is a string on the case, so the later reads of `task`
  // are reached only when it exists. An order at revision 4 with a record read at revision 3 is
  // refused.
  const belongsTogether =
    resolution.order_id === order.id &&
    resolution.order_revision === order.current_revision &&
    task?.case_id === problem.case_id &&
    task.order_revision === order.current_revision &&
    task.assignment_id === resolution.assignment_id &&
    task.assignment_generation === resolution.assignment_generation;
  if (!work || !belongsTogether) throw new Error('KELVO_EXTRA_WORK_CURRENT_BINDING_REQUIRED');
  return {
    reason: 'DEVICE_APP_EXACT_EXTRA_WORK_DECISION',
    context_generation: order.context_generation,
    order_revision: resolution.order_revision,
    assignment_generation: resolution.assignment_generation,
    expected_revision: work.revision,
    counter_generation: work.data.counter_generation,
  };
}

/**
 * The fallback brings no incremental maximum, so `payerConsentBody` refuses it whenever it names
 * goods.
 */
export const obligationOf = (work: ExtraWork): ReplacementObligation =>
  work.financial_obligation ?? { replacement_goods: work.data.replacement_financial_terms };

/** Nobody agrees to pay for new goods without being told the most that goods and work can cost together. */
export function payerConsentBody(shown: CaseInView) {
  // Without extra work this check passes, and `extraWorkBinding` throws instead.
  const obligation = shown.problem.extra_work && obligationOf(shown.problem.extra_work);
  if (obligation?.replacement_goods && obligation.maximum_incremental_amount == null) {
    throw new Error('KELVO_EXACT_REPLACEMENT_PAYER_TERMS_REQUIRED');
  }
  return { ...extraWorkBinding(shown), consent: true };
}

/**
 * Only the revision is taken from `extraWorkBinding`, but its error also stops an invitation for
 * extra work that no longer fits the order.
 */
export const payerInvitationBody = (shown: CaseInView, recipient: RecipientProjection) =>
  recipientIssueBinding(shown.order, recipient, 'PAYER_CONSENT', {
    extra_work_case_id: shown.problem.case_id,
    extra_work_revision: extraWorkBinding(shown).expected_revision,
  });
