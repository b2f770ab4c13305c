/*
 * Checks that differently spelled ride records give the same driver, car, places and fare. Each
 * case is read by `readRideRecord`, passed through the functions for the parts, and compared with
 * one set of facts.
 */
import { readRideRecord, rideCar, rideDriver, rideMoney, ridePlaces } from './ride';

/**
 * An unreadable ride becomes an empty one, whose missing facts then fail the comparison.
 */
const factsOf = (sent: object) => {
  const ride = readRideRecord(sent) ?? {};
  const { firstName, fullName, rating, phone } = rideDriver(ride);
  return { firstName, fullName, rating, phone, ...rideCar(ride), ...ridePlaces(ride), fare: rideMoney(ride).fare };
};
/**
 * The fare stays text with all its decimals, while a rating sent as '4.5' must come out as the
 * number 4.5.
 */
const FACTS = {
  ...{ firstName: 'Elena', fullName: 'Elena Brook', rating: 4.5, phone: '+1' },
  ...{ make: 'Kia', model: 'Rio', color: 'white', year: null, plate: '77 AB' },
  ...{ pickup: 'School Lane 1', dropoff: 'Market', fare: '12.3400' },
};

// In the second case a broken record gives way to flat fields. In the third the full name 'null'
// is skipped and the name is joined from 'Elena' and 'Brook'; the make '-' yields to
// `vehicle_make`, and the year 'None' reads as null.
test.each([
  [
    'records of driver and car',
    {
      driver_snapshot: { full_name: 'Elena Brook', rating: 4.5, phone: '+1' },
      vehicle_snapshot: { make: 'Kia', model: 'Rio', color: 'white', plate_number: '77 AB' },
      ...{ from_address: 'School Lane 1', to_address: 'Market', price: '12.3400' },
    },
  ],
  [
    'flat fields beside broken records',
    {
      ...{ driver_snapshot: 'gone', driver_name: ' Elena Brook ', driver_rating: '4.5', driver_phone: '+1' },
      ...{ vehicle: [], vehicle_make: 'Kia', vehicle_model: 'Rio', vehicle_color: 'white', vehicle_plate: '77 AB' },
      ...{ pickup_label: 'School Lane 1', to_address: {}, to_text: 'Market', pricing_snapshot: { total: '12.3400' } },
    },
  ],
  [
    'other spellings and placeholders',
    {
      driver: { full_name: 'null', firstName: 'Elena', lastName: 'Brook', rating: '4.5', phone_number: '+1' },
      vehicleSnapshot: { make: '-', model: 'Rio', color: 'white', year: 'None', plateNumber: '77 AB' },
      ...{ vehicle_make: 'Kia', from_address: '—', fromLabel: 'School Lane 1', dropoffAddress: 'Market' },
      totalPrice: '12.3400',
    },
  ],
])('a ride with %s says the same', (_, sent) => expect(factsOf(sent)).toEqual(FACTS));
