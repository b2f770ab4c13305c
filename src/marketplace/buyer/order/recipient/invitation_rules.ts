import type { RecipientChallenge, RecipientProjection, RecipientRoles } from '../../recipient/recipient_records';
import { isAtDoor } from '../order_decisions';
import type { Delivery } from '../order_reads';

/** The invitations that can be answered here. A new one of the same kind would void them. */
export const openInvitations = (projection: RecipientProjection | null, purpose?: string): RecipientChallenge[] =>
  projection?.challenges.filter(
    (one) => one.state === 'AWAITING' && one.can_open === true && (!purpose || one.purpose === purpose),
  ) ?? [];

const isAsked = (projection: RecipientProjection | null, purpose: string) =>
  projection?.challenges.some((one) => one.purpose === purpose && one.state === 'AWAITING') === true;

/** Preparation doesn't begin before the recipient has been asked and has agreed. */
export const mustInvite = (roles: RecipientRoles | null | undefined, projection: RecipientProjection | null): boolean =>
  roles?.recipient_kind === 'THIRD_PARTY' && roles.willingness === 'PENDING' && !isAsked(projection, 'WILLINGNESS');

/** The code lasts only minutes, so nobody needs it before the courier is there. */
export const mayAskForCode = (
  roles: RecipientRoles | null | undefined,
  projection: RecipientProjection | null,
  delivery: Delivery | null,
): boolean =>
  roles?.recipient_kind === 'THIRD_PARTY' &&
  roles.willingness === 'AFFIRMED' &&
  roles.physical_handoff_consumed !== true &&
  isAtDoor(delivery) &&
  !isAsked(projection, 'HANDOFF');
