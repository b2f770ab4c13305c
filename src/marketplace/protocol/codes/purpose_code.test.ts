/*
 * Pins down which texts count as a code, how failures are sorted and how long a code may be shown.
 */
import { idOf, noConnection, refusal } from '../../../test_kit/marketplace';
import { codeEntryFailure, handoffCode, showingTimeMs } from './purpose_code';

const ID = idOf('c');

test.each(['012345', `ORVA2:MONEY_RECEIPT:${ID}:012345`])('%s is a proof for the expected challenge', (text) => {
  expect(handoffCode(text, 'MONEY_RECEIPT', ID)).toEqual({ code: '012345', challenge_id: ID });
});

// Each text breaks one rule: stray white space, a missing digit, digits that aren't ASCII, another
// purpose, another challenge, an id in capitals, or something after the digits.
test.each([
  ' 012345',
  '012345\n',
  '12345',
  '٠١٢٣٤٥',
  `ORVA2:GOODS_RECEIPT:${ID}:012345`,
  `ORVA2:MONEY_RECEIPT:${idOf('d')}:012345`,
  `ORVA2:MONEY_RECEIPT:${ID.toUpperCase()}:012345`,
  `ORVA2:MONEY_RECEIPT:${ID}:012345:`,
])('%j is refused on the phone', (text) => {
  expect(() => handoffCode(text, 'MONEY_RECEIPT', ID)).toThrow('PURPOSE_CODE_INVALID');
});

test.each([
  [new Error('CODE_REJECTED'), 'invalid'],
  [refusal(409, 'ZEMRA_PURCHASING_CASH_DECLARATION_STALE'), 'cashDeclaration'],
  [refusal(409, { code: 'ZEMRA_PURCHASING_CASH_DECLARATION_STALE' }), 'cashDeclaration'],
  [refusal(409, { code: 'OTHER' }), 'notCompleted'],
  [noConnection(), 'notCompleted'],
])('failure %# is sorted', (error, kind) => expect(codeEntryFailure(error)).toBe(kind));

// Ten seconds remain in the first case; in the second, five minutes are cut to the 30,000 ms
// limit. Past, unreadable and missing deadlines give 0.
test.each([
  ['2026-03-01T10:00:10Z', 10_000],
  ['2026-03-01T10:05:00Z', 30_000],
  ['2026-03-01T09:59:59Z', 0],
  ['soon', 0],
  [null, 0],
])('a code that ends at %s shows for %d ms', (deadline, ms) => {
  expect(showingTimeMs({ code: '1', deadline }, Date.parse('2026-03-01T10:00:00Z'), 30_000)).toBe(ms);
});
