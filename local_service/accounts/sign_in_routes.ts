/*
 * Opens accounts and sessions through registration, login, a change of password and recovery by
 * code. The last three test their secret through guardedGuess under the phone number, so wrong
 * tries at any of them add to the same count. A new password, whether changed or recovered, comes
 * with a new recovery code and ends sessions. Registration signs the person in at once but sets no
 * password.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../refusal';
import { townIn } from '../town/countries';
import type { World } from '../world';
import { userRecord } from './current_user_routes';
import { guardedGuess } from './guesses';
import { countryOfPhone, type Person, people, requiredPhone } from './people';
import { type Installation, passengerOf, sessionOf, sessions } from './sessions';

type RegisterBody = Installation & { full_name?: string; phone?: string; country_code?: string; language?: string };
type LoginBody = Installation & { phone?: string; password?: string; identity_role?: string };
type RecoverBody = { phone?: string; recovery_code?: string; new_password?: string; identity_role?: string };

export function registerSignIn(app: FastifyInstance, world: World): void {
  app.post<{ Body: RegisterBody }>('/api/auth/passenger/register', async ({ body }) => {
    const phone = requiredPhone(body.phone);
    const fullName = String(body.full_name ?? '').trim();
    const town = townIn(body.country_code ?? '');
    if (fullName.length < 2) throw new Refusal(422, 'full_name_required');
    if (!town) throw new Refusal(422, { code: 'country_context_unsupported' });
    if (people(world).withPhone(phone)) throw new Refusal(409, 'registration_unavailable');
    const person = people(world).add({
      phone,
      fullName,
      countryCode: town.countryCode,
      language: body.language ?? 'en',
    });
    // The session has to be started first, since the credentials name it and carry the resume
    // token it was given.
    return { ...sessions(world).credentials(sessions(world).start(person, body)), user: userRecord(person) };
  });

  app.post<{ Body: LoginBody }>('/api/auth/mobile/login', async ({ body }) => {
    const phone = internationalPhone(body.phone);
    const person = people(world).withPhone(phone);
    // An unknown number is a wrong guess like a wrong password, with the same refusal. Without the
    // check that a password exists, a null in the body would equal the null of an account that has
    // none.
    const isRight = () => hasIdentity(person, body) && !!person?.password && person.password === body.password;
    guardedGuess(world, phone, isRight, 'invalid_credentials');
    // The cast holds because guardedGuess throws unless isRight returned true, and that takes a
    // person.
    return sessions(world).credentials(sessions(world).start(person as Person, body));
  });

  app.get('/api/auth/mobile/credentials', async (request) => {
    const person = passengerOf(world, request);
    return { configured: person.password !== null, phone: person.phone };
  });

  app.post<{ Body: { new_password?: string; current_password?: string } }>(
    '/api/auth/mobile/credentials',
    async (request) => {
      const person = passengerOf(world, request);
      // Checked before the guess, so a new password of the wrong length doesn't use up a try.
      const password = requiredPassword(request.body.new_password);
      // Someone who has just registered has no password and may set the first one without naming a
      // current one.
      const isRight = () => person.password === null || person.password === request.body.current_password;
      guardedGuess(world, person.phone, isRight, 'invalid_credentials');
      // Comes after the guess, so a wrong current password signs nobody out. The session that sent
      // this request is spared.
      sessions(world).endAllOf(person.id, sessionOf(world, request));
      return replacePassword(world, person, password);
    },
  );

  app.post<{ Body: RecoverBody }>('/api/auth/mobile/recover', async ({ body }) => {
    const phone = internationalPhone(body.phone);
    const password = requiredPassword(body.new_password);
    const person = people(world).withPhone(phone);
    // Codes are made in capitals, so one typed in small letters still matches; its hyphens must be
    // there.
    const code = String(body.recovery_code ?? '')
      .trim()
      .toUpperCase();
    const isRight = () => hasIdentity(person, body) && !!person?.recoveryCode && person.recoveryCode === code;
    guardedGuess(world, phone, isRight, 'invalid_recovery_code');
    // Here no session is spared and none is started: the person logs in afterwards with the new
    // password.
    sessions(world).endAllOf((person as Person).id);
    return replacePassword(world, person as Person, password);
  });

  world.operations.add(
    'add_passenger',
    'Adds an account, with a password or (null) without one',
    { phone: '+992901234567', fullName: 'Farrukh Saidov', password: 'rivers', verification: 'APPROVED' },
    (known: Partial<Person>) => {
      const phone = requiredPhone(known.phone);
      if (people(world).withPhone(phone)) throw new Refusal(409, 'That phone number has an account.');
      // The phone comes after the known fields, so the trimmed number replaces the one passed in,
      // while the name and country before them are only defaults.
      return people(world).add({ fullName: '', countryCode: countryOfPhone(phone) ?? 'US', ...known, phone });
    },
  );
}

/** Everybody may sign in as a passenger, and only drivers to their work. */
const hasIdentity = (person: Person | undefined, { identity_role = 'passenger' }: { identity_role?: string }) =>
  identity_role === 'passenger' || identity_role === person?.role;

/** However it is written, so that nobody gets more guesses by adding spaces. */
function internationalPhone(value: unknown): string {
  // "+1 (269) 555-0100" becomes "+12695550100", the form in which accounts are looked up and
  // guesses counted.
  const phone = String(value ?? '').replace(/[\s()-]/g, '');
  if (!phone.startsWith('+')) throw new Refusal(422, 'mobile_phone_international_required');
  // Allows 7 to 15 digits without a leading zero. This is wider than requiredPhone, which knows
  // certain countries only; a well-formed number without an account fails later as a wrong guess.
  if (!/^\+[1-9]\d{6,14}$/.test(phone)) throw new Refusal(422, 'mobile_phone_invalid');
  return phone;
}

function requiredPassword(value: unknown): string {
  const password = String(value ?? '');
  // Spreading counts code points, so an emoji such as a single smiley counts as 1, where the
  // string's own length would say 2.
  const length = [...password].length;
  if (length < 4 || length > 15 || password.trim() === '') throw new Refusal(400, 'mobile_password_requirements');
  return password;
}

function replacePassword(world: World, person: Person, password: string): { recovery_code: string } {
  person.password = password;
  // Eight groups of four with 7 hyphens make 39 characters. The code is returned here for the
  // person to keep, and the earlier one stops working.
  person.recoveryCode = readableCode(world, 8);
  return { recovery_code: person.recoveryCode };
}

/** Groups of four characters that can't be mistaken for each other when read aloud. */
export function readableCode(world: World, groups: number): string {
  const group = () =>
    Array.from({ length: 4 }, () => world.random.pick([...'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'])).join('');
  return Array.from({ length: groups }, group).join('-');
}
