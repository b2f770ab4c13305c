import { orderBucket } from '../../../ui_kit/format/order_presentation';
import type { RecipientChallenge, RecipientProjection, RecipientRoles } from '../../recipient/recipient_records';
import { isAtDoor } from '../order_decisions';
import type { Delivery } from '../order_reads';

/** The invitations that can be answered here. */
export const openInvitations = (projection: RecipientProjection | null, purpose?: string): RecipientChallenge[] =>
  projection?.challenges.filter(
    (one) => one.state === 'AWAITING' && one.can_open === true && (!purpose || one.purpose === purpose),
  ) ?? [];

const isAsked = (projection: RecipientProjection | null, purpose: string) =>
  projection?.challenges.some((one) => one.purpose === purpose && one.state === 'AWAITING') === true;

/** Preparation doesn't begin before the recipient has been asked and has agreed. */
export const mustInvite = (roles: RecipientRoles | null | undefined, projection: RecipientProjection | null): boolean =>
  roles?.recipient_kind === 'THIRD_PARTY' && roles.willingness === 'PENDING' && !isAsked(projection, 'WILLINGNESS');

/** From the recipient's yes until the code is used. A new one takes the place of the last. */
export const mayAskForCode = (roles: RecipientRoles | null | undefined, order: unknown): boolean =>
  roles?.recipient_kind === 'THIRD_PARTY' &&
  roles.willingness === 'AFFIRMED' &&
  roles.physical_handoff_consumed !== true &&
  orderBucket(order) === 'active';

/** The courier stands there, and the recipient has no code to give. */
export const lacksCode = (projection: RecipientProjection | null, delivery: Delivery | null, order: unknown): boolean =>
  mayAskForCode(projection?.roles, order) && isAtDoor(delivery) && !isAsked(projection, 'HANDOFF');

/** The open invitations for which the order waits: for a code only once the courier is there. */
export const awaitedInvitations = (
  projection: RecipientProjection | null,
  delivery: Delivery | null,
): RecipientChallenge[] =>
  openInvitations(projection).filter(({ purpose }) => purpose !== 'HANDOFF' || isAtDoor(delivery));
