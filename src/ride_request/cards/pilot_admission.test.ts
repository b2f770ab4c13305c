/*
 * Checks the two gates that server replies pass through: a preview comes back only if it echoes
 * the request and its amounts balance, and a membership list is cut down to the entries that can
 * be offered. The preview cases start from one balanced reply and change part of it, so a refusal
 * points at that change.
 */
import { acceptPilotAdmission, type PilotAdmissionRequest, readPilotMemberships } from './pilot_admission';

const asked: PilotAdmissionRequest = {
  membership_id: 5,
  session_id: 'session',
  route_revision: 3,
  route_hash: 'c'.repeat(64),
  vehicle_class: 'XL',
  payment_method: 'cash',
};
/**
 * In ten-thousandths the quote of 100000 equals 40000 of bonus fiat plus 60000 of remainder, and
 * 25000 held covers 20000 expected.
 */
const reply = {
  ...asked,
  confirmation_hash: 'a1'.repeat(32),
  currency: 'TJS',
  quote_fiat: '10.0000',
  expected_bonus: '2.0000',
  expected_bonus_fiat: '4.0000',
  held_bonus: '2.5000',
  orva_remainder: '6.0000',
  passenger_fiat: '0.0000',
  admission_ready: true,
};

test('a preview whose parts add up is accepted, ready or not', () => {
  expect(acceptPilotAdmission(reply, asked)).toEqual(reply);
  const withoutBonus = {
    expected_bonus: '0.0000',
    expected_bonus_fiat: '0.0000',
    held_bonus: '0.0000',
    orva_remainder: '10.0000',
  };
  expect(acceptPilotAdmission({ ...reply, ...withoutBonus }, asked)).not.toBeNull();
  // Text in place of a boolean falls back to false, so the preview can still be shown but does not
  // admit the ride.
  expect(acceptPilotAdmission({ ...reply, admission_ready: 'yes' }, asked)?.admission_ready).toBe(false);
});

// The oversized amounts still balance (900719925475 = 4 + 900719925471), so only the safe-integer
// limit can refuse them: 9007199254750000 ten-thousandths exceed 9007199254740991.
test.each([
  ['another route', { route_hash: 'd'.repeat(64) }],
  ['a revision that comes as text', { route_revision: '3' }],
  ['another class', { vehicle_class: 'ECONOMY' }],
  ['three decimals', { quote_fiat: '10.000' }],
  ['a leading zero', { quote_fiat: '010.0000' }],
  ['a sign', { passenger_fiat: '-0.0000' }],
  ['an amount beyond exact counting', { quote_fiat: '900719925475.0000', orva_remainder: '900719925471.0000' }],
  ['a part left over', { orva_remainder: '5.9999' }],
  ['something for the passenger to pay', { passenger_fiat: '0.0001' }],
  ['less held than used', { held_bonus: '1.9999' }],
  ['money for no Bonus', { expected_bonus: '0.0000' }],
  ['a hash in capitals', { confirmation_hash: 'A1'.repeat(32) }],
  ['no currency', { currency: undefined }],
])('a preview with %s is refused', (_, fault) => {
  expect(acceptPilotAdmission({ ...reply, ...fault }, asked)).toBeNull();
});

test('only programmes of the present model that take new rides are offered', () => {
  const open = { id: 1, program_name: 'Hospital', model_version: 2, new_admission_available: true };
  const list = [open, { ...open, id: 2, model_version: 1 }, { ...open, id: 3, new_admission_available: false }, null];
  expect(readPilotMemberships({ memberships: list })).toEqual([{ id: 1, program_name: 'Hospital' }]);
  expect(() => readPilotMemberships({ items: [] })).toThrow();
});
