/*
 * Checks what browseSource and sourceAdd build and when they refuse. The fixtures fit together,
 * with the basket browsing the very venue the sources are bound to, and the refusals come from
 * breaking one part of that at a time.
 */
import { browseSource, sourceAdd } from './source_binding';

const data = { composition: 'MULTI_VENUE_V2', browse_venue_id: 'bazaar', browse_generation: 3 };
const basket = { context_generation: 1, current_revision: 5, data };
const venue = { venue_id: 'bazaar', venue_revision: 2 };
const source = { id: 'apples', revision: 7, product_id: 'apple' };
/**
 * Bound while the basket stands at revision 5 and browse generation 3; the tests share the result.
 */
const offer = browseSource(basket, venue, source, 'REGISTERED_SELLER');
const request = browseSource(basket, venue, source, 'FIND_FOR_ME');

// The basket has moved on to revision 6, yet the body expects 5, since the stored binding is
// spread in unchanged.
test('an add carries the revision at which the offer was bound', () => {
  expect(sourceAdd({ ...basket, current_revision: 6 }, offer, '1.5')).toEqual({
    reason: 'DEVICE_APP_DIRECT_READY',
    context_generation: 1,
    expected_revision: 5,
    browse_generation: 3,
    requested_quantity: '1.5',
    source_venue_id: 'bazaar',
    source_venue_revision: 2,
    offer_id: 'apples',
    offer_revision: 7,
  });
});

test.each([
  [
    'another venue',
    () => browseSource(basket, { ...venue, venue_id: 'shop' }, source, 'REGISTERED_SELLER'),
    'CONTEXT_CHANGED',
  ],
  [
    'a basket that browses on',
    () => sourceAdd({ ...basket, data: { ...data, browse_generation: 4 } }, offer, '1'),
    'CONTEXT_CHANGED',
  ],
  ['another basket', () => sourceAdd({ ...basket, context_generation: 2 }, offer, '1'), 'CONTEXT_CHANGED'],
  ['an unbound offer', () => sourceAdd(basket, source, '1'), 'BINDING_REQUIRED'],
  [
    'a blank request',
    () => sourceAdd(basket, request, '1', { description: ' ', maximum: '9', currency: 'TJS' }),
    'REQUIREMENTS_REQUIRED',
  ],
])('nothing is built for %s', (_, build, code) => {
  // `build` is passed uncalled so that expect can catch the throw; a string matches any part of
  // the message.
  expect(build).toThrow(code);
});
