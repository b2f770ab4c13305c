/*
 * A fixed pool of driver profiles with their cars, one of which is drawn through the world's
 * random source for a ride.
 */
import type { World } from '../../world';
import type { Driver } from '../ride';

const DRIVERS: Array<Omit<Driver, 'id' | 'phone'>> = [
  {
    fullName: 'Daler Rahimov',
    rating: 4.9,
    trips: 2140,
    car: { make: 'Toyota', model: 'Camry', color: 'White', plate: '4417 TR 01' },
  },
  {
    fullName: 'Elena Brooks',
    rating: 4.8,
    trips: 863,
    car: { make: 'Hyundai', model: 'Sonata', color: 'Silver', plate: '2086 TR 01' },
  },
  {
    fullName: 'Jasur Karimov',
    rating: 5,
    trips: 312,
    car: { make: 'Kia', model: 'Carnival', color: 'Black', plate: '9053 TR 01' },
  },
];

/**
 * The spread is shallow: the id is new at each draw, while `car` stays the pool's own object.
 */
export function anyDriver({ random }: World): Driver {
  return { ...random.pick(DRIVERS), id: random.uuid(), phone: '+12695550199' };
}
