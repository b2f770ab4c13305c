/*
 * Works out who receives and who pays for an order, and what still keeps its goods from being
 * prepared. Both functions only read `life`.
 */
import type { OrderLife } from '../life';

/**
 * A refusal stands alone, as no consent could lift it. Otherwise a paying recipient may owe both
 * answers at once.
 */
export function preparationBlockers({ recipient, willingness, consents }: OrderLife): string[] {
  if (willingness === 'DECLINED') return ['RECIPIENT_DECLINED_PREPARATION'];
  return [
    ...(willingness === 'PENDING' ? ['RECIPIENT_AFFIRMATIVE_WILLINGNESS_REQUIRED'] : []),
    ...(recipient?.pays && !consents.has('GOODS') ? ['RECIPIENT_PAYER_GOODS_CONSENT_REQUIRED'] : []),
  ];
}

/**
 * The revision follows willingness only; consenting to pay does not raise it.
 */
export const rolesOf = (life: OrderLife) => ({
  recipient_kind: life.recipient ? 'THIRD_PARTY' : 'SELF',
  revision: life.willingness === 'PENDING' ? 1 : 2,
  willingness: life.willingness,
  payer_kind: life.recipient?.pays ? 'RECIPIENT' : 'ORDERER',
  payer_consent_current: life.consents.has('GOODS'),
  blockers: preparationBlockers(life),
  physical_handoff_consumed: Boolean(life.assignment?.confirmationId),
});
