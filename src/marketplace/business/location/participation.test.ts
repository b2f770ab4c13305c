/*
 * Checks the resync delay and the start of the validity window against tables.
 */
import { resyncDelay, validityWindow } from './participation';

// The third boundary is 40 days off, 3,456,000,000 ms, so the longest timer caps it.
test.each([
  ['2026-06-01T12:01:00Z', 60_000],
  ['2026-06-01T12:00:00Z', 30_000],
  ['2026-07-11T12:00:00Z', 2_147_483_647],
  ['soon', null],
  [null, null],
])('the boundary %s is waited for %s ms', (boundary, delay) => {
  expect(resyncDelay(boundary, '2026-06-01T12:00:00Z')).toBe(delay);
});

// Dushanbe is five hours ahead of UTC: 08:00 becomes 03:00Z.
test.each([
  ['01.06.2026 08:00', 'Asia/Dushanbe', true, '2026-06-01T03:00:00Z'],
  ['01.06.2026 08:00', 'Asia/Dushanbe', false, undefined],
  ['2026-02-30T08:00:00Z', 'Asia/Dushanbe', true, undefined],
  ['2026-06-01T08:00:00Z', null, true, undefined],
])('%s in %s, typed locally: %s, is sent as %s', (from, zone, locally, sent) => {
  expect(validityWindow(from, '2026-01-01T00:00:00Z', zone, locally)?.valid_from).toBe(sent);
});
