/*
 * Builds what is sent for a recipient's invitation or decision, tied to one exact order revision.
 * Both binding functions use the same match on order id and revision and throw when the record at
 * hand speaks of another one. A separate check looks for a cash payment in a loosely shaped
 * record.
 */
import { fieldsOf } from '../../../toolkit/lenient_values';
import type { RecipientInbox, RecipientProjection } from './recipient_records';

type OrderVersion = { id: string; current_revision: number };

const isAbout = (order: OrderVersion, record: Pick<RecipientProjection, 'order_id' | 'order_revision'>) =>
  record.order_id === order.id && record.order_revision === order.current_revision;

export function recipientIssueBinding(
  order: OrderVersion,
  projection: RecipientProjection,
  purpose: string,
  extra: object = {},
) {
  if (!isAbout(order, projection) || projection.roles?.recipient_kind !== 'THIRD_PARTY') {
    throw new Error('KELVO_RECIPIENT_REVISION_CHANGED');
  }
  // The extra fields are spread first, so they can't replace the reason, the revisions or the
  // purpose.
  return {
    ...extra,
    reason: 'DEVICE_APP_D20_5_RECIPIENT_INVITATION',
    order_revision: order.current_revision,
    expected_role_revision: projection.roles.revision,
    purpose,
  };
}

/** A handoff code is told at the door and never answered from the phone. */
export function recipientDecisionBinding(order: OrderVersion, inbox: RecipientInbox, action: string, consent: boolean) {
  // Only a literal true opens the inbox; a null or absent flag counts as closed.
  const isOpen = inbox.state === 'AWAITING' && inbox.can_open === true && inbox.purpose !== 'HANDOFF';
  if (!isOpen || !isAbout(order, inbox.disclosure)) throw new Error('KELVO_RECIPIENT_REVISION_CHANGED');
  if (action === 'CONSENT' && !consent) throw new Error('KELVO_RECIPIENT_EXPLICIT_CONSENT_REQUIRED');
  return { proof: inbox.proof, action, payer_consent: consent };
}

export function isCashInstruction(record: unknown): boolean {
  const instruction = fieldsOf(fieldsOf(record).instruction);
  return [fieldsOf(record), instruction, fieldsOf(instruction.data)].some(({ method }) => method === 'CASH');
}
