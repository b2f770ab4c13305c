/*
 * Checks the plain rules behind the pickup screens without rendering anything: which replies are
 * accepted, which challenges stay live, when packages may be handed over, and when stale facts are
 * reported. Most cases start from one valid reply or scope and change a single fact, so a failure
 * points to the rule for that fact.
 */
import {
  currentSellerFreshness,
  pickupFreshnessReadFailure,
  pickupFreshnessRecovery,
  withoutPickupFreshness,
} from './pickup_freshness';
import { bindingDigest, packagesToHandOver, readPickupView } from './pickup_view';

const [PHOTO, BATCH] = ['FRESHNESS_PHOTO_STALE', 'FRESHNESS_BATCH_STALE'];
/**
 * The clock is passed in, so the deadline cases below can stand exactly on the boundary.
 */
const NOW = Date.parse('2026-01-01T12:00:00Z');
const scope = { portion: 'p', role: 'COURIER', work: 'w', business: 'b' } as const;
const box = { package_id: 'box', revision: 1, state: 'EXPECTED', label: 'A' };
const reply = {
  portion_id: 'p',
  work_id: 'w',
  recipient_role: 'COURIER',
  business_id: 'b',
  cards: { SELLER: { user_id: 'me', portrait_revision: 1 } },
  money: { ready: true },
  packages: [box],
};
/**
 * The changes replace whole top-level fields: passing money with a challenge also drops ready:
 * true.
 */
const viewWith = (changes: object = {}) => readPickupView({ ...reply, ...changes }, scope, NOW);

test.each(['portion_id', 'work_id', 'recipient_role', 'business_id'])('a view with another %s is refused', (name) => {
  expect(() => viewWith({ [name]: 'other' })).toThrow('SELLER_PICKUP_SCOPE_INVALID');
});

// The deadline itself is already too late: at 12:00:00 a challenge until 12:00:01 is live and one
// until 12:00:00 is not. Without a deadline the state alone decides.
test.each([
  ['AWAITING', null, true],
  ['AWAITING', '2026-01-01T12:00:01Z', true],
  ['AWAITING', '2026-01-01T12:00:00Z', false],
  ['LOCKED', null, false],
])('a challenge that is %s until %s is live: %s', (state, deadline, isLive) => {
  const challenge = { challenge_id: 'c', state, deadline };
  // The same challenge is placed in the view and in its money, since both have to be dropped by
  // the same rule.
  const view = viewWith({ challenge, money: { challenge } });
  expect([view.challenge !== null, view.money?.challenge !== null]).toEqual([isLive, isLive]);
});

test.each([
  ['the money is open', { money: { ready: false } }],
  ['a colleague releases', { cards: { SELLER: { user_id: 'other' } } }],
  ['the package has left', { packages: [{ ...box, state: 'HANDED_OVER' }] }],
  ['the package is gone', { packages: [] }],
])('when %s, ticks end and nothing is handed over', (_, changes) => {
  // The unchanged view has to allow the hand-over, or the empty result on the next line would
  // prove nothing.
  expect(packagesToHandOver(viewWith(), 'me', ['box'])).toHaveLength(1);
  expect(packagesToHandOver(viewWith(changes), 'me', ['box'])).toEqual([]);
  // The digest has to change as well, because ticks are kept for as long as it stays the same.
  expect(bindingDigest(viewWith(changes))).not.toBe(bindingDigest(viewWith()));
});

test('stale facts are named once each, in one order, apart from the other blockers', () => {
  // The photo code appears as an object and as a string, and after the batch code, which covers
  // both shapes, the repeat and the fixed order at once.
  const blockers = [BATCH, 'OTHER', { code: PHOTO }, PHOTO, { code: 'LAST' }];
  expect(pickupFreshnessRecovery('en', blockers)?.help).toBe('Take a new product photo. Update the batch information.');
  expect(withoutPickupFreshness(blockers)).toEqual(['OTHER', { code: 'LAST' }]);
});

// The rows cover a bare string, a structured detail, a structured detail under another code and
// another status.
test.each([
  [409, PHOTO, [PHOTO]],
  [409, { code: 'CURRENT_REGISTERED_READY_REQUIRED', blockers: [BATCH] }, [BATCH]],
  [409, { code: 'OTHER', blockers: [BATCH] }, []],
  [422, PHOTO, []],
])('stale facts in a refusal %s %j', (status, detail, codes) => {
  expect(pickupFreshnessReadFailure({ response: { status, data: { detail } } })).toEqual(codes);
});

// The owner is busy throughout, yet the codes are reported: being busy doesn't hide them.
test('stale facts belong to the ready portion that the page has read for this view', () => {
  const owner = {
    actor: 'me',
    generation: 1,
    business: 'b',
    portion: 'p',
    view: 'v',
    active: true,
    stale: false,
    busy: true,
    pending: false,
  };
  const portion = { id: 'p', business_id: 'b', status: 'READY', ready_blockers: [PHOTO] };
  const read = { context: 'SELLER', actor: 'me', authGeneration: 1, viewSignature: 'v', portion };
  expect(currentSellerFreshness(owner, read)).toEqual([PHOTO]);
  expect(currentSellerFreshness(owner, { ...read, portion: { ...portion, status: 'PREPARING' } })).toEqual([]);
  // Each entry breaks one condition and leaves the rest intact, so every one of them must be
  // enough to empty the result.
  for (const other of [
    { actor: 'x' },
    { generation: 2 },
    { business: 'x' },
    { portion: 'x' },
    { view: 'x' },
    { active: false },
    { stale: true },
  ]) {
    expect(currentSellerFreshness({ ...owner, ...other }, read)).toEqual([]);
  }
});
