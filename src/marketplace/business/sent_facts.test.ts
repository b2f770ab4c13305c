/*
 * Checks holdsSent against pairs of a record and what was sent, covering different spellings of
 * one value as well as real differences.
 */
import { holdsSent } from './sent_facts';

// '1.10' equals '1.1' as a price but not as a batch reference, which is text. Fields that were not
// sent, such as revision, are ignored.
test.each([
  [{ listing: { title: 'Apples', variant: null } }, { listing: { title: 'Apples ', variant: undefined } }, true],
  [{ unit_price: '2000000.5' }, { unit_price: '2000000.50' }, true],
  [{ batch_reference: '1.1' }, { batch_reference: '1.10' }, false],
  [{ permissions: ['a', 'b'], revision: 2 }, { permissions: ['b', 'a'] }, true],
  [{ permissions: ['a', 'b'] }, { permissions: ['a'] }, false],
  [{ attributes: { size: 'M' } }, { attributes: {} }, false],
  [{ validUntil: '2027-02-01T10:00:00.000Z' }, { validUntil: '2027-02-01T15:00:00+05:00' }, true],
  [{ use_venue_hours: true }, { use_venue_hours: false }, false],
])('whether %j holds %j: %s', (record, sent, holds) => {
  expect(holdsSent(record, sent)).toBe(holds);
});
