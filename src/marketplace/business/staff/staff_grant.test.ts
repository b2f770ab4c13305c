/*
 * Tests the rules of staff grants: which ones staffGrant refuses and with what code, when the
 * editor sends a scope, who may be offered work, and which texts count as a profile reference. The
 * cases are mostly small changes laid over an unrestricted scope or an ordinary active member, so
 * each row shows just what matters to its outcome.
 */
import { normalizeProfileReference, profileReferenceActor } from '../../onboarding/roles/profile_reference';
import type { BusinessMembership, GrantScope } from '../business_records';
import { editorOf, grantOf, NEW_INVITATION, withPoint, withTemplate } from './grant_editor';
import { mayBeAssigned, roleTemplates, staffGrant } from './staff_grant';

const { PREPARATION, MANAGER, CATALOG_HELPER, VIEW_ONLY } = roleTemplates;
/**
 * Equals 03:00 UTC on that day. The offset differs from that of UNTIL, so bounds have to be
 * compared as instants and not as text.
 */
const FROM = '2030-01-01T08:00:00+05:00';
const UNTIL = '2030-01-02T08:00:00Z';
/**
 * A scope that restricts nothing; it is the base of the rows below and also what lifts an earlier
 * restriction.
 */
const STAFF: GrantScope = {
  mode: 'STAFF',
  valid_from: null,
  valid_until: null,
  market_id: null,
  facility_ids: null,
  actions: [],
};
/**
 * Here a partial scope, unlike the mode string of the same name in the code under test.
 */
const HELPER = { mode: 'ASSISTED_ONBOARDING', valid_from: FROM, valid_until: UNTIL, actions: ['CATALOG_DRAFT'] };
const PLACES = { ...HELPER, actions: ['PLACE_DRAFT'] };
/**
 * Distinct ids f0, f1 and so on, so that a refusal comes from the count and not from a repeat.
 */
const facilities = (count: number) => ({ facility_ids: Array.from({ length: count }, (_, at) => `f${at}`) });

const DENIED = 'business_permission_denied';
const INTERVAL = 'MEMBERSHIP_GRANT_INTERVAL_INVALID';
const DRAFTS = 'HELPER_DRAFT_SCOPE_REQUIRED';
const FACILITY = 'MEMBERSHIP_FACILITY_SCOPE_DENIED';

// Columns are the name, the permissions, the point, the changes to STAFF, and the expected code or
// null for an accepted grant. The row with one right more adds codes_manage, which a helper may
// hold in general, but not for CATALOG_DRAFT: four permissions stand against the three needed.
test.each<[string, string[], string, Partial<GrantScope>, string | null]>([
  ['no permission', [], '', {}, DENIED],
  ['an unknown permission', ['everything'], '', {}, DENIED],
  ['a manager of one point', MANAGER, 'p', {}, DENIED],
  ['a manager of the business', MANAGER, '', {}, null],
  ['an unknown mode', PREPARATION, '', { mode: 'GUEST' }, INTERVAL],
  ['one bound', PREPARATION, '', { valid_until: UNTIL }, INTERVAL],
  ['equal bounds', PREPARATION, '', { valid_from: UNTIL, valid_until: UNTIL }, INTERVAL],
  ['a local time', PREPARATION, '', { valid_from: '2030-01-01T08:00:00', valid_until: UNTIL }, INTERVAL],
  ['a helper', CATALOG_HELPER, '', HELPER, null],
  ['a helper for ever', CATALOG_HELPER, '', { ...HELPER, valid_from: null, valid_until: null }, DRAFTS],
  ['a helper without actions', VIEW_ONLY, '', { ...HELPER, actions: [] }, DRAFTS],
  ['a helper with an unknown action', VIEW_ONLY, '', { ...HELPER, actions: ['PUBLISH'] }, DRAFTS],
  ['a helper with too few rights', VIEW_ONLY, '', HELPER, DRAFTS],
  ['a helper with one right more', [...CATALOG_HELPER, 'codes_manage'], '', HELPER, DRAFTS],
  ['place drafts in no market', VIEW_ONLY, '', PLACES, DRAFTS],
  ['place drafts in a market', VIEW_ONLY, '', { ...PLACES, market_id: 'm' }, null],
  ['no facility', PREPARATION, '', facilities(0), FACILITY],
  ['50 facilities', PREPARATION, '', facilities(50), null],
  ['51 facilities', PREPARATION, '', facilities(51), FACILITY],
  ['a facility twice', PREPARATION, '', { facility_ids: ['f', 'f'] }, FACILITY],
])('a grant with %s', (_name, permissions, point, scope, refusal) => {
  const grant = () => staffGrant(permissions, point, { ...STAFF, ...scope });
  // The accepted rows all have an empty point, so null is expected for it.
  if (refusal) expect(grant).toThrow(refusal);
  else expect(grant()).toEqual({ permissions, trading_point_id: null, grant_scope: { ...STAFF, ...scope } });
});

const member: BusinessMembership = {
  id: 'm',
  role: 'MEMBER',
  status: 'ACTIVE',
  permissions: PREPARATION,
  current_revision: 1,
};

// Covers three paths: a manager moved to a point loses two permissions and gets no scope, a
// cleared market still sends the empty scope, and a date as typed is converted.
test('the editor sends a scope only to restrict, or to lift a restriction', () => {
  const manager = { ...NEW_INVITATION, ...withTemplate('MANAGER') };
  // Strict equality also rejects a grant_scope key that is present but undefined.
  expect(grantOf({ ...manager, ...withPoint(manager, 'p') }, null)).toStrictEqual({
    permissions: ['business_view', 'points_view', 'offers_manage', 'fulfillment_manage', 'payments_manage'],
    trading_point_id: 'p',
  });
  const limited = { ...member, grant_scope: { ...STAFF, market_id: 'm' } };
  expect(grantOf({ ...editorOf(limited), market: '' }, limited).grant_scope).toEqual(STAFF);
  const stillTyping = { ...NEW_INVITATION, validFrom: '01.01.2030 08:00 +05:00', validUntil: UNTIL };
  expect(grantOf(stillTyping, null).grant_scope?.valid_from).toBe(FROM);
});

// The clock stands exactly at UNTIL. A grant that starts then already counts, one that ends then
// no longer does, and an unreadable start lets nobody through.
test.each<[Partial<BusinessMembership>, boolean]>([
  [{ trading_point_id: 'p', grant_scope: { ...STAFF, valid_from: UNTIL } }, true],
  [{ trading_point_id: 'other' }, false],
  [{ status: 'INVITED' }, false],
  [{ role: 'OWNER' }, false],
  [{ permissions: VIEW_ONLY }, false],
  [{ grant_scope: { ...STAFF, mode: HELPER.mode } }, false],
  [{ grant_scope: { ...STAFF, valid_until: UNTIL } }, false],
  [{ grant_scope: { ...STAFF, valid_from: 'soon' } }, false],
])('an employee with %j may be offered work: %s', (change, may) => {
  expect(mayBeAssigned({ ...member, ...change }, 'p', Date.parse(UNTIL))).toBe(may);
});

test('only a whole reference names a person', () => {
  const id = 'abcdef01-2345-6789-abcd-ef0123456789';
  const reference = `orva-profile:${id}`;
  // A bare id is trimmed, lower-cased and given the prefix. Text that already has the prefix comes
  // back untouched, with its leading space.
  expect([` ${id.toUpperCase()} `, ` ${reference}`].map(normalizeProfileReference)).toEqual([
    reference,
    ` ${reference}`,
  ]);
  // Reading the person out is lenient about case and outer space, but a bare id, an extra
  // character or words in front give null.
  expect([` ${reference.toUpperCase()}`, id, `${reference}0`, `to ${reference}`].map(profileReferenceActor)).toEqual([
    id,
    null,
    null,
    null,
  ]);
});
