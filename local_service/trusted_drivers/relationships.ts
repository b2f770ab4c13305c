import { isVerified } from '../accounts/capabilities';
import { type Person, people } from '../accounts/people';
import type { Driver, Ride } from '../rides/ride';
import { townIn } from '../town/countries';
import type { World } from '../world';

const SLOTS = 3;

/** "already_next": the driver has promised the next ride to somebody else and can be booked for later. */
type Availability = 'free' | 'busy' | 'already_next';

export type Relationship = {
  id: string;
  personId: string;
  cityId: string;
  revision: number;
  lastRideAt: string;
  driver: Driver;
  availability: Availability;
};

const SAVED: Array<Pick<Driver, 'fullName' | 'rating' | 'trips' | 'car'> & { availability: Availability }> = [
  {
    fullName: 'Samira Odinaeva',
    rating: 5,
    trips: 1904,
    car: { make: 'Toyota', model: 'Prius', color: 'Blue', plate: '3310 TR 01' },
    availability: 'free',
  },
  {
    fullName: 'Owen Blake',
    rating: 4.9,
    trips: 655,
    car: { make: 'Honda', model: 'Accord', color: 'Grey', plate: '7762 TR 01' },
    availability: 'busy',
  },
  {
    fullName: 'Farrukh Nazarov',
    rating: 4.9,
    trips: 1211,
    car: { make: 'Chevrolet', model: 'Malibu', color: 'White', plate: '5029 TR 01' },
    availability: 'already_next',
  },
];

/** The verified passengers of the start have drivers of their own in the town of their country. */
const create = (world: World): Relationship[] =>
  people(world)
    .all()
    .filter(isVerified)
    .flatMap((person) =>
      SAVED.map(({ availability, ...driver }) => ({
        id: world.random.uuid(),
        personId: person.id,
        cityId: townIn(person.countryCode)?.cityId ?? '',
        revision: 1,
        lastRideAt: world.clock.iso(-5 * 86_400_000),
        driver: { ...driver, id: world.random.uuid(), phone: '+12695550188' },
        availability,
      })),
    );

/** Before anybody registers: a new passenger has no driver yet. */
export const beginRelationships = (world: World): unknown => world.part(create);

const scopeRevisions = () => new Map<string, number>();

export const relationshipsOf = (world: World, person: Person, cityId?: string): Relationship[] =>
  world.part(create).filter((one) => one.personId === person.id && (cityId === undefined || one.cityId === cityId));

/** Rises with every driver that the passenger adds or removes. */
export const scopeRevisionOf = (world: World, personId: string): number =>
  world.part(scopeRevisions).get(personId) ?? 1;

const noteChange = (world: World, personId: string) =>
  world.part(scopeRevisions).set(personId, scopeRevisionOf(world, personId) + 1);

export function removeRelationship(world: World, relationship: Relationship): void {
  const all = world.part(create);
  all.splice(all.indexOf(relationship), 1);
  noteChange(world, relationship.personId);
}

export type TrustDecision = {
  trusted_decision?: unknown;
  replace_relationship_id?: unknown;
  expected_relationship_revision?: unknown;
  expected_scope_revision?: unknown;
};

/** Adds the driver of a ride; a full list needs a driver to replace, as the passenger last saw it. */
export function trustDriver(world: World, person: Person, { driver, town, updatedAt }: Ride, decision: TrustDecision) {
  if (!driver || !isVerified(person)) return 'not_eligible';
  const own = relationshipsOf(world, person, town.cityId);
  if (own.some((one) => one.driver.id === driver.id)) return 'no_change';
  if (own.length >= SLOTS) {
    const replaced = own.find(({ id }) => id === decision.replace_relationship_id);
    const isCurrent =
      decision.expected_relationship_revision === replaced?.revision &&
      decision.expected_scope_revision === scopeRevisionOf(world, person.id);
    if (!replaced || !isCurrent) return 'revision_conflict';
    removeRelationship(world, replaced);
  }
  world.part(create).push({
    id: world.random.uuid(),
    personId: person.id,
    cityId: town.cityId,
    revision: 1,
    lastRideAt: updatedAt,
    driver,
    availability: 'free',
  });
  noteChange(world, person.id);
  return 'applied';
}
