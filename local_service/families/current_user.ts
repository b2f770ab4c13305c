/*
 * Lets the signed-in passenger read and change their own profile and the place in which they use
 * the service. The handlers find the person through the session and change that object directly.
 * `userRecord` turns it into the snake_case form that the profile routes answer with.
 */
import type { FastifyInstance } from 'fastify';
import { type Person, people, requiredPhone } from '../accounts/people';
import { passengerOf } from '../accounts/sessions';
import { Refusal } from '../refusal';
import { townIn } from '../town/countries';
import type { World } from '../world';

type UserFields = { full_name?: string; phone?: string; email?: string | null; language?: string };

export function registerCurrentUser(app: FastifyInstance, world: World): void {
  app.get('/api/users/me', async (request) => userRecord(passengerOf(world, request)));

  app.patch<{ Body: UserFields }>('/api/users/me', async (request) => {
    const person = passengerOf(world, request);
    const { full_name, phone, email, language } = request.body;
    // An absent field stays as it was. The phone is checked first, so a refused phone leaves the
    // other fields unchanged too.
    if (phone !== undefined) {
      const other = people(world).withPhone(requiredPhone(phone));
      // Sending one's own current number again is no conflict, as the lookup then finds the same
      // person.
      if (other && other !== person) throw new Refusal(409, 'phone_unavailable');
      person.phone = phone;
    }
    if (full_name !== undefined) person.fullName = full_name.trim();
    // An empty address clears the email and is kept as null.
    if (email !== undefined) person.email = email || null;
    if (language !== undefined) person.language = language;
    return userRecord(person);
  });

  app.patch<{ Body: { country_code?: string; city_code?: string | null } }>(
    '/api/users/me/operating-context',
    async (request) => {
      const person = passengerOf(world, request);
      const town = townIn(request.body.country_code ?? '');
      // Refused before anything is written, so country and city change together or not at all.
      // Leaving out the city clears it.
      if (!town) throw new Refusal(422, { code: 'country_context_unsupported' });
      person.countryCode = town.countryCode;
      person.cityCode = request.body.city_code ?? null;
      return { country_code: person.countryCode, city_code: person.cityCode };
    },
  );
}

export function userRecord(person: Person) {
  return {
    id: person.id,
    passenger_id: person.id,
    role: 'passenger',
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
