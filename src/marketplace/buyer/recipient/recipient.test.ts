/*
 * Pins down the rules for naming a recipient, inviting one and recording that person's decision.
 * The cases start from a valid entry, order or invitation and change a little at a time, so a
 * failure points to the rule that moved. Projections and invitations are parsed by their schemas
 * first, so the bindings are tested on data as the schemas deliver it.
 */
import { recipientDecisionBinding, recipientIssueBinding } from './recipient_bindings';
import { type RecipientEntry, recipientConfirmation, recipientValid } from './recipient_entry';
import { recipientInboxSchema, recipientProjectionSchema } from './recipient_records';

const other: RecipientEntry = { kind: 'THIRD_PARTY', name: 'Ana', phone: '+12345678', timing: '6', payer: 'ORDERER' };
const order = { id: 'o', current_revision: 3 };

// Limits are tested on both sides: a name of 100 letters passes after trimming and 101 fails, as
// do 500 and 501 for timing. A phone needs eight digits or more and no leading zero; spaces,
// brackets, hyphens and invisible direction marks are tolerated, dots are not. For 'SELF' the
// phone 'x' does no harm.
test.each<[Partial<RecipientEntry>, boolean]>([
  [{}, true],
  [{ kind: 'SELF', phone: 'x' }, true],
  [{ name: ` ${'n'.repeat(100)} `, timing: 't'.repeat(500) }, true],
  [{ name: 'n'.repeat(101) }, false],
  [{ name: ' ' }, false],
  [{ timing: 't'.repeat(501) }, false],
  [{ phone: '+1234567' }, false],
  [{ phone: '+02345678' }, false],
  [{ phone: ' +992 (900) 00-00\u201101' }, true],
  [{ phone: '\u2068+992\u00a090 000\u201100\u201101\u2069' }, true],
  [{ phone: '+992.900.000.001' }, false],
])('judges recipient %#', (change, isValid) => expect(recipientValid({ ...other, ...change })).toBe(isValid));

test('another recipient needs a basket of several venues', () => {
  // `other` is valid by the first row above, so the error comes from the `false`.
  expect(() => recipientConfirmation(other, false)).toThrow('KELVO_RECIPIENT_DETAILS_REQUIRED');
});

test("an invitation is bound to the order's revision, whatever its extra fields say", () => {
  const roles = { recipient_kind: 'THIRD_PARTY', revision: 7 };
  const projection = recipientProjectionSchema.parse({ order_id: 'o', order_revision: 3, roles });
  // An absent list stays undefined, so readers can't count on an empty one.
  expect(projection.preparation_blockers).toBeUndefined();
  // The extra 'HANDOFF' loses to the purpose given as an argument, while `quote_id` is kept. The
  // role revision is the 7 of the roles, not the 3 of the order.
  expect(recipientIssueBinding(order, projection, 'PAYER_CONSENT', { quote_id: 'q', purpose: 'HANDOFF' })).toEqual({
    quote_id: 'q',
    reason: 'DEVICE_APP_D20_5_RECIPIENT_INVITATION',
    order_revision: 3,
    expected_role_revision: 7,
    purpose: 'PAYER_CONSENT',
  });
  // A string given to `toThrow` has to occur somewhere in the message, so part of the code is
  // enough.
  expect(() => recipientIssueBinding({ ...order, current_revision: 4 }, projection, 'HANDOFF')).toThrow('CHANGED');
});

test('a decision needs an open invitation, and a consent its tick', () => {
  const disclosure = { order_id: 'o', order_revision: 3 };
  const open = { challenge_id: 'c', purpose: 'PAYER_CONSENT', state: 'AWAITING', can_open: true, proof: 'p' };
  // `change` is spread last and so overrides the open invitation.
  const decide = (change: object, tick = true) =>
    recipientDecisionBinding(order, recipientInboxSchema.parse({ ...open, disclosure, ...change }), 'CONSENT', tick);
  expect(decide({})).toEqual({ proof: 'p', action: 'CONSENT', payer_consent: true });
  expect(() => decide({}, false)).toThrow('KELVO_RECIPIENT_EXPLICIT_CONSENT_REQUIRED');
  const older = { disclosure: { ...disclosure, order_revision: 2 } };
  // The tick stays on in these four cases, so each is refused for its one changed field. The last
  // was disclosed for revision 2 while the order is at 3.
  for (const change of [{ state: 'EXPIRED' }, { can_open: false }, { purpose: 'HANDOFF' }, older]) {
    expect(() => decide(change)).toThrow('KELVO_RECIPIENT_REVISION_CHANGED');
  }
});
