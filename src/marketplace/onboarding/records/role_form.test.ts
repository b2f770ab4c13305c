/*
 * Pins the edge cases of role drafts, limited choices, phone trouble and typed birth dates. Tables
 * of inputs run through the real functions, with the year and the server time fixed so that
 * results don't depend on the day of the run.
 */
import { birthDateForApplication } from '../shopper/application_form';
import { type PersonOnboarding, workPhoneTrouble } from './person_onboarding';
import { blankRole, roleDraft, toggleId, type Vehicle } from './role_form';

function draftOf(role: string, vehicle: Partial<Vehicle>) {
  const form = blankRole('TJ');
  // The defaults pass the vehicle check, so a failure comes from the overriding fact alone.
  const facts = { ...form.vehicle, year: '2020', load_capacity_kg: '12.5', ...vehicle };
  return roleDraft(role, { ...form, vehicle: facts }, 0, 'why', 2026);
}

test.each([
  { year: '1885' },
  { year: '2028' },
  { year: '2020.5' },
  { year: '' },
  { load_capacity_kg: '0' },
  { load_capacity_kg: '' },
  { load_capacity_kg: 'ten' },
])('a vehicle with %j stops the save of a courier, and of nobody else', (vehicle) => {
  expect(() => draftOf('COURIER', vehicle)).toThrow('ONBOARDING_VEHICLE_FACT_INVALID');
  expect(JSON.stringify(draftOf('STAFF_HELPER', vehicle))).not.toMatch(/vehicle|license/);
});

// With 2026 as the current year these are the two ends of the accepted range; 1885 and 2028 above
// lie just outside.
test.each([1886, 2027])('a vehicle of %i is sent with its year as a number and its capacity as typed', (year) => {
  const { vehicle } = draftOf('COURIER', { year: String(year), plate_country_code: 'tj' });
  expect(vehicle).toMatchObject({ year, load_capacity_kg: '12.5', plate_country_code: 'TJ' });
});

test('a full list takes no further choice, and still gives one up', () => {
  expect(toggleId(['a', 'b'], 'c', 2)).toEqual(['a', 'b']);
  expect(toggleId(['a', 'b'], 'a', 2)).toEqual(['b']);
});

const NOW = '2026-01-01T10:00:00Z';
const UNPROVED = 'FORMAT_VALID_NOT_VERIFIED';
const REQUIRED = ['EXACT_VERIFIED_PHONE_REQUIRED'];

// The first row shows that verified outweighs an EXPIRED state. An expiry equal to the server's
// time has already lapsed, and 'soon' is no date, so there the state decides.
test.each([
  [{ verified: true, state: 'EXPIRED', valid_until: NOW }, REQUIRED, null],
  [{ state: 'EXPIRED', valid_until: 'soon' }, [], 'expired'],
  [{ state: UNPROVED, valid_until: NOW }, REQUIRED, 'expired'],
  [{ state: UNPROVED, valid_until: 'soon' }, REQUIRED, 'unverified'],
  [{ state: UNPROVED }, [], null],
  [{ state: 'REQUIRED' }, REQUIRED, null],
])('the phone %j with the blockers %j is %s', (phone, working_blockers, trouble) => {
  expect(workPhoneTrouble({ server_time: NOW, phone, working_blockers } as PersonOnboarding)).toBe(trouble);
});

// 2000 was a leap year, so 29 February stands while 31 February is refused.
test.each([
  ['05.03.2000', '2000-03-05'],
  ['05.03/2000', '2000-03-05'],
  ['2000-03-05', '2000-03-05'],
  ['29.02.2000', '2000-02-29'],
  ['31.02.2000', null],
  ['2000-13-01', null],
  ['5.3.2000', null],
])('the typed birth date %s is %s', (typed, date) => {
  expect(birthDateForApplication(typed)).toBe(date);
});
