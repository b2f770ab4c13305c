/*
 * Checks which drafts listingFacts refuses, and how it trims or nulls the fields of one that it
 * accepts.
 */
import { empty, listingFacts } from './listing_draft';

/**
 * Valid as it stands, so each row of the table below is refused for its one changed field.
 */
const draft = { ...empty(), title: 'Apples', unit_price: '12.50', currency_code: 'TJS' };

test.each([
  ...['0', '0.00', '1.', '.5', '1.1234567', '1,5', ''].map((unit_price) => ({ unit_price })),
  { stock_quantity: '-1' },
  { title: '  ' },
  { currency_code: '' },
])('a listing with %j is refused', (change) => {
  expect(() => listingFacts({ ...draft, ...change })).toThrow('SELLER_LISTING_FIELDS_REQUIRED');
});

test('blanks go from title and price but not from the description, and what is empty is null', () => {
  expect(listingFacts({ ...draft, title: ' Apples ', unit_price: ' 7 ', description: ' Sweet ' })).toMatchObject({
    unit_price: '7',
    batch_reference: null,
    listing: { title: 'Apples', description: ' Sweet ', stock_quantity: null, variant: null },
  });
});
