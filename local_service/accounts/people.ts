/*
 * Keeps the accounts in memory, finds them by id or phone number, and holds the rules for which
 * phone numbers are accepted and what country they imply. Lookups return the stored Person objects
 * themselves, and other modules change those in place, so there is no update method to call. The
 * store belongs to a world and starts with two accounts.
 */
import { Refusal } from '../refusal';
import { TOWN_COUNTRIES } from '../town/countries';
import type { World } from '../world';

export type VerificationStatus = 'NOT_STARTED' | 'DRAFT' | 'SUBMITTED' | 'APPROVED' | 'NEEDS_CHANGES' | 'REVOKED';

export type Person = {
  id: string;
  /** Couriers and market shoppers have the accounts of drivers. */
  role: 'passenger' | 'driver';
  phone: string;
  fullName: string;
  email: string | null;
  language: string;
  countryCode: string;
  cityCode: string | null;
  createdAt: string;
  referralCode: string;
  verification: VerificationStatus;
  /** Rises with every change of what the person has told to be verified. */
  verificationRevision: number;
  /**
   * Null until a first draft is saved. The phone in here is the one given for verification and may
   * differ from the account's own.
   */
  details: { firstName: string; lastName: string; address: string; phone: string } | null;
  reviewReason: string | null;
  photoUrl: string | null;
  /** The stars that drivers have given. */
  stars: number[];
  /**
   * Null means no restriction; a null until inside it means one without a set end.
   */
  restriction: { reason: string; until: string | null } | null;
  /**
   * Null for an account that has not set a password yet; logging in by password fails until it
   * does.
   */
  password: string | null;
  /**
   * Replaced together with the password, so a code serves for one recovery.
   */
  recoveryCode: string | null;
};

export class People {
  private readonly byId = new Map<string, Person>();

  constructor(private readonly world: World) {}

  all(): Person[] {
    return [...this.byId.values()];
  }

  get(id: string): Person | undefined {
    return this.byId.get(id);
  }

  withPhone(phone: string): Person | undefined {
    // Scans the accounts instead of keeping an index by number, so a phone changed directly on a
    // Person is found at once.
    return this.all().find((person) => person.phone === phone);
  }

  /**
   * Does not look for another account with the same number: callers that must keep numbers unique
   * ask withPhone first.
   */
  add(known: Pick<Person, 'phone' | 'fullName'> & Partial<Person>): Person {
    const { random, clock } = this.world;
    // What is known comes last and overrides the defaults, even the id.
    const person: Person = {
      id: random.uuid(),
      role: 'passenger',
      email: null,
      language: 'en',
      countryCode: countryOfPhone(known.phone) ?? 'US',
      cityCode: null,
      createdAt: clock.iso(),
      referralCode: `ORVA${random.hex(5).toUpperCase()}`,
      verification: 'NOT_STARTED',
      verificationRevision: 0,
      details: null,
      reviewReason: null,
      photoUrl: null,
      stars: [],
      restriction: null,
      password: null,
      recoveryCode: null,
      ...known,
    };
    this.byId.set(person.id, person);
    return person;
  }
}

const create = (world: World) => {
  const people = new People(world);
  people.add({
    phone: '+12695550100',
    fullName: 'Maya Rivers',
    password: 'rivers',
    recoveryCode: 'AAAA-BBBB-CCCC-DDDD-EEEE-FFFF-2345-6767',
    verification: 'APPROVED',
    verificationRevision: 3,
    details: { firstName: 'Maya', lastName: 'Rivers', address: '12 Main Street', phone: '+12695550100' },
    stars: [5, 5, 4, 5, 5],
  });
  people.add({ phone: '+12695550101', fullName: 'Noah Newman', password: 'rivers' });
  return people;
};

/** The passengers. Two of them can sign in from the start: one verified, one not yet. */
export const people = (world: World): People => world.part(create);

/** For operations, which name a passenger by their phone number. */
export function requiredPerson(world: World, phone: string): Person {
  const person = people(world).withPhone(phone);
  if (!person) throw new Refusal(404, 'No account has that phone number.');
  return person;
}

/** With two decimals; null before the first stars. */
export const ratingOf = ({ stars }: Person): string | null =>
  stars.length ? (stars.reduce((sum, given) => sum + given, 0) / stars.length).toFixed(2) : null;

/**
 * Digits after the dial code. A country added to the town list needs its length here too, or its
 * full numbers match nothing.
 */
const NATIONAL_LENGTHS: Record<string, number> = { US: 10, TJ: 9, UZ: 9, RU: 10 };

/**
 * Dial code and total length must both fit: with "+1" for the US, "+12695550100" has 2 + 10 = 12
 * characters and passes.
 */
export function countryOfPhone(phone: string): string | null {
  const town = TOWN_COUNTRIES.find(
    ({ dialCode, countryCode }) =>
      phone.startsWith(dialCode) && phone.length === dialCode.length + (NATIONAL_LENGTHS[countryCode] ?? 0),
  );
  // Length and prefix alone would let letters or spaces through, so the digits are tested as well.
  return town && /^\+\d+$/.test(phone) ? town.countryCode : null;
}

export function requiredPhone(value: unknown): string {
  const phone = String(value ?? '').trim();
  if (!countryOfPhone(phone)) throw new Refusal(422, 'phone_invalid');
  return phone;
}
