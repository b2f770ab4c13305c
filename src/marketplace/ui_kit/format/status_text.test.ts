/*
 * Checks against the English catalogue that server codes are shown as words. TELEPORTED,
 * DRONE_WORK and DRONE play codes that the catalogue lacks, so each must give its fallback text,
 * and a null code must do the same.
 */
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { codeText, expenseCodeText, statusText } from './status_text';

test('a state, a cost or a place that is newer than the app is told in words, and a disputed payment by its name', async () => {
  const t = await loadMarketplaceTexts('en');
  expect([
    statusText('PROBLEM_REPORTED', t),
    statusText('READY', t),
    statusText('TELEPORTED', t),
    expenseCodeText(t, 'component', 'STAIR_WORK'),
    expenseCodeText(t, 'component', 'DRONE_WORK'),
    codeText(t, 'kelvo.source.', 'DRONE', 'kelvo.seller'),
    codeText(t, 'kelvo.cash.state.', null),
  ]).toEqual([
    'Payment problem reported',
    'Ready',
    'Current state unknown — refresh',
    'Separate stair work',
    'Other approved service',
    'Seller',
    'Current state unknown — refresh',
  ]);
});
