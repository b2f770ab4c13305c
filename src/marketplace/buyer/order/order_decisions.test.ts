import { homeAddress } from '../../../test_kit/shopping';
import { initialDestination, savedAddressDestination } from '../checkout/destination';
import { backToQuoted } from './order_decisions';

const work = { ...homeAddress, id: 'work', street_or_area: 'Somoni' };
const otherGate = { ...homeAddress, id: 'gate', lat: '38.6' };

test.each([
  ['keeps its saved address, whatever was typed into the form', homeAddress, homeAddress],
  ['doesn’t take that of another that was looked at', work, undefined],
  ['nor that of one that reads alike', otherGate, undefined],
])('a quoted address that is taken back %s', (_, lookedAt, saved) => {
  const { address, instructions, lat, lon } = savedAddressDestination(homeAddress, initialDestination);
  const access = { suitable_working_elevator: false, required_stair_trips: '1' };
  const quoted = { address, instructions, lat: Number(lat), lon: Number(lon), floor: 3, ...access };
  const form = backToQuoted({ ...savedAddressDestination(lookedAt, initialDestination), floor: '9' }, quoted);
  expect(form).toMatchObject({ address, lat, lon, floor: '3' });
  expect([form.saved_address_id, form.destination]).toEqual([saved?.id, saved]);
});
