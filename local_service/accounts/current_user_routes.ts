/*
 * Serves the signed-in passenger's profile and lets them change it, including the country and city
 * they operate in. The handlers find the person through the access token and work on the Person
 * object that the account store holds, so a change shows in the next request without a save step.
 * Two operations alter the same object from outside the routes, by adding stars or setting a
 * restriction, and the summary reflects both.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../refusal';
import type { RideStatus } from '../rides/ride';
import { rides } from '../rides/rides';
import { townIn } from '../town/countries';
import type { World } from '../world';
import { isVerified } from './capabilities';
import { type Person, people, ratingOf, requiredPerson, requiredPhone } from './people';
import { passengerOf } from './sessions';
import { verificationRecord } from './verification';

type UserFields = { full_name?: string; phone?: string; email?: string | null; language?: string };

const THIRTY_DAYS_MS = 30 * 24 * 60 * 60 * 1000;

export function registerCurrentUser(app: FastifyInstance, world: World): void {
  app.get('/api/users/me', async (request) => userRecord(passengerOf(world, request)));

  app.get('/api/passengers/me/summary', async (request) => summaryRecord(world, passengerOf(world, request)));

  app.patch<{ Body: UserFields }>('/api/users/me', async (request) => {
    const person = passengerOf(world, request);
    const { full_name, phone, email, language } = request.body;
    // Comes before the other fields are assigned, so a refused number leaves the whole profile as
    // it was. People may send the number they already have: the lookup then finds themselves,
    // which is no conflict.
    if (phone !== undefined) {
      const other = people(world).withPhone(requiredPhone(phone));
      if (other && other !== person) throw new Refusal(409, 'phone_unavailable');
      person.phone = phone;
    }
    if (full_name !== undefined) person.fullName = full_name.trim();
    // An empty string clears the address to null, while a field left out of the body keeps its
    // value.
    if (email !== undefined) person.email = email || null;
    if (language !== undefined) person.language = language;
    return userRecord(person);
  });

  app.patch<{ Body: { country_code?: string; city_code?: string | null } }>(
    '/api/users/me/operating-context',
    async (request) => {
      const person = passengerOf(world, request);
      const town = townIn(request.body.country_code ?? '');
      if (!town) throw new Refusal(422, { code: 'country_context_unsupported' });
      person.countryCode = town.countryCode;
      // A body without a city drops the earlier one, so no city is left over from the previous
      // country.
      person.cityCode = request.body.city_code ?? null;
      return { country_code: person.countryCode, city_code: person.cityCode };
    },
  );

  world.operations.add(
    'rate_passenger',
    'A driver gives a passenger 1 to 5 stars',
    { phone: '+12695550100', stars: 5 },
    ({ phone, stars = 5 }) => {
      const person = requiredPerson(world, phone);
      person.stars.push(Number(stars));
      return { rating: ratingOf(person) };
    },
  );

  world.operations.add(
    'restrict_passenger',
    "Shows a restriction in a passenger's profile; an empty reason lifts it",
    { phone: '+12695550100', reason: 'Three rides were cancelled after the driver arrived.', hours: 24 },
    ({ phone, reason, hours }) => {
      // With hours at 24 the offset is 24 * 60 * 60 * 1000 = 86,400,000 ms; 0 or no hours gives
      // null, a restriction without a set end.
      const until = hours ? world.clock.iso(hours * 60 * 60 * 1000) : null;
      requiredPerson(world, phone).restriction = reason ? { reason, until } : null;
    },
  );
}

function summaryRecord(world: World, person: Person) {
  const town = townIn(person.countryCode);
  const taken = rides(world).historyOf(person);
  // Compares the times as text, which gives their order in time as long as both are ISO strings of
  // the same format and zone.
  const recent = taken.filter(({ createdAt }) => createdAt >= world.clock.iso(-THIRTY_DAYS_MS));
  const count = (status: RideStatus, among = taken) => among.filter((ride) => ride.status === status).length;
  // Takes the revision out, so that the spread below puts the other verification fields into the
  // summary without it.
  const { verification_revision, ...verification } = verificationRecord(person);
  // Fields written after the spread win over verification fields of the same name. With 8 recent
  // rides, 2 of them cancelled, the rate is 2 / 8 = 0.25; without recent rides it is null instead
  // of a division by zero. The time of the last ride is read from the first entry, so it needs the
  // history to start with the newest.
  return {
    ...verification,
    id: person.id,
    passenger_id: person.id,
    full_name: person.fullName,
    phone: person.phone,
    country_code: person.countryCode,
    city_id: town?.cityId ?? null,
    city_name: town?.cityName ?? null,
    profile_photo_url: person.photoUrl,
    ban_status: person.restriction ? 'temporarily_blocked' : 'active',
    ban_reason: person.restriction?.reason ?? null,
    ban_until: person.restriction?.until ?? null,
    rating_avg: ratingOf(person),
    rating_count: person.stars.length,
    rides_count: taken.length,
    completed_rides_count: count('completed'),
    cancelled_rides_count: count('cancelled'),
    rides_30d: recent.length,
    completed_30d: count('completed', recent),
    cancelled_30d: count('cancelled', recent),
    cancellation_rate_30d: recent.length ? count('cancelled', recent) / recent.length : null,
    wallet_balance: '0.00',
    currency: town?.currency.code ?? null,
    last_ride_at: taken[0]?.createdAt ?? null,
    created_at: person.createdAt,
    passenger_verified: isVerified(person),
  };
}

/**
 * Registration replies with this record too. The city id follows from the country's town, not from
 * the person's cityCode, and is null when the country has no town.
 */
export function userRecord(person: Person) {
  return {
    id: person.id,
    passenger_id: person.id,
    role: person.role,
    full_name: person.fullName,
    phone: person.phone,
    email: person.email,
    language: person.language,
    country_code: person.countryCode,
    city_id: townIn(person.countryCode)?.cityId ?? null,
    referral_code: person.referralCode,
    created_at: person.createdAt,
  };
}
