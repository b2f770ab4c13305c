/*
 * Checks which order comment survives a change of address, and that an address passes through the
 * schema unaltered.
 */
import { chosenDestination, deliveryAddressSchema, initialDestination } from './destination';

const home = { id: 'home', street_or_area: 'Rudaki', instructions: 'Ring twice' };
const work = { id: 'work', street_or_area: 'Somoni' };
/**
 * Its comment 'Ring twice' was copied from the address, so it doesn't count as typed and goes when
 * `work` is chosen.
 */
const atHome = chosenDestination(home, initialDestination);
const typed = { instructions: 'The green gate' };

test.each([
  ['typed before the address was chosen', { ...initialDestination, ...typed }, work, 'The green gate'],
  ["changed from the last address's own", { ...atHome, ...typed }, work, 'The green gate'],
  ["that is the last address's own", atHome, work, ''],
  ['beside an address with its own', { ...initialDestination, ...typed }, home, 'Ring twice'],
])('an order comment %s', (_, entry, saved, comment) => {
  expect(chosenDestination(saved, entry).instructions).toBe(comment);
});

test('a house number that came as a number goes back as one', () => {
  // The 12 is a number on purpose: the label turns it into text, but `destination` must keep the
  // number.
  const saved = { id: 'home', street_or_area: 'Rudaki', house_or_building: 12 };
  const chosen = chosenDestination(deliveryAddressSchema.parse(saved), initialDestination);
  expect(chosen).toMatchObject({ address: 'Rudaki, 12', destination: saved });
});
