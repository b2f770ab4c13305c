/*
 * Checks that ' B ' is trimmed to 'B', that a blank sector and an empty place id become null, and
 * that a blank statement gives no evidence.
 */
import { emptyAddress, placeDraft } from './place_records';

test('a place draft sends blanks as null and no evidence', () => {
  expect(placeDraft('m', { ...emptyAddress(), row: ' B ', sector: ' ' }, '', ' ', 0)).toEqual({
    market_id: 'm',
    existing_point_id: null,
    expected_revision: 0,
    addressing: { sector: null, row: 'B', stall: null, pavilion: null, landmark: null, accuracy: 'LANDMARK' },
    evidence: [],
    reason: 'SELLER_MARKET_PLACE_DRAFT',
  });
});
