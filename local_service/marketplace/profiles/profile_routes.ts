/*
 * Serves a person's marketplace profile and the check that they hold its phone, and registers the
 * evidence and application routes alongside. The client saves a profile, asks for a challenge and
 * confirms it with a code, which sets `provedPhone`. No message is sent: an operation shows the
 * code, and two more let a proof run out or give a person a ready profile. `/me` gathers the whole
 * state, including what still blocks the person from working.
 */
import { randomInt, randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import { z } from 'zod';
import { countryOfPhone, requiredPerson } from '../../accounts/people';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import { TOWN_COUNTRIES, townIn } from '../../town/countries';
import type { World } from '../../world';
import { requireRevision } from '../ground/revisions';
import { registerApplications } from './application_routes';
import { applicationRecord, applicationsOf, PHONE_REQUIRED } from './applications';
import { registerEvidence } from './evidence_routes';
import {
  isPhoneProved,
  namedProfile,
  type Profile,
  profileChanged,
  profiles,
  ROOT,
  saveProfile,
  type Write,
} from './profiles';

const CODE_LIFE_MS = 5 * 60_000;
/**
 * Wrong codes that one challenge bears before it closes.
 */
const MOST_ATTEMPTS = 5;

/**
 * The name is trimmed before its length is checked. Addresses must be confirmed on the map and
 * keep their extra fields; when they or the birth date are left out, the result holds an empty
 * list or null.
 */
const profileForm = z.object({
  full_name: z.string().trim().min(2),
  phone: z.string().min(1),
  phone_country_code: z.string().length(2),
  person_country_code: z.string().length(2),
  birth_date: z.iso.date().nullable().default(null),
  saved_addresses: z
    .array(z.looseObject({ id: z.string(), city_id: z.string().min(1), map_confirmed: z.literal(true) }))
    .max(10)
    .default([]),
});

/**
 * Leaves out the code, so that the client cannot learn it from a reply. Without a challenge the
 * result is undefined.
 */
const challengeRecord = ({ challenge, current_revision }: Profile) =>
  challenge && {
    challenge_id: challenge.id,
    profile_revision: current_revision,
    generation: challenge.generation,
    purpose: 'PHONE_POSSESSION',
    state: 'AWAITING',
    deadline: challenge.deadline,
  };

/**
 * A valid proof wins over an old lapse, and a lapse wins over the plain unproved state. Without a
 * profile the phone is merely REQUIRED.
 */
function phoneRecord(profile: Profile | undefined) {
  const verified = profile !== undefined && isPhoneProved(profile);
  if (!verified && profile?.proofLapsedAt) {
    return { required: true, verified, state: 'EXPIRED', valid_until: profile.proofLapsedAt };
  }
  const unproved = profile ? 'FORMAT_VALID_NOT_VERIFIED' : 'REQUIRED';
  return { required: true, verified, state: verified ? 'SYNTHETIC_TEST_VERIFIED' : unproved, valid_until: null };
}

export function registerProfiles(app: FastifyInstance, world: World): void {
  app.get(`${ROOT}/countries`, async () =>
    TOWN_COUNTRIES.map(({ countryCode, countryName }) => ({ country_code: countryCode, name: countryName })),
  );

  app.get(`${ROOT}/me`, async (request) => {
    const { id, fullName, phone } = passengerOf(world, request);
    const profile = profiles(world).get(id);
    // The thumbnails are stripped from the evidence here, as each has a route of its own.
    // Applications are listed only with a profile, because their blockers are worked out from it.
    return {
      actor_user_id: id,
      server_time: world.clock.iso(),
      profile: profile ? { current_revision: profile.current_revision, data: profile.data } : null,
      profile_seed: { full_name: fullName, phone },
      phone: phoneRecord(profile),
      phone_challenge: (profile && challengeRecord(profile)) ?? null,
      real_phone_channel: 'NOT_CONFIGURED',
      evidence: profile?.evidence.map(({ thumbnail: _, ...record }) => record) ?? [],
      portrait: profile?.portrait ?? null,
      applications: profile ? applicationsOf(world, id).map((one) => applicationRecord(world, profile, one)) : [],
      working_blockers: profile && isPhoneProved(profile) ? [] : [PHONE_REQUIRED],
    };
  });

  app.put<Write>(`${ROOT}/profile`, async (request) => {
    const { id } = passengerOf(world, request);
    // A first save must expect revision 0, as there is no profile yet.
    requireRevision(request.body.expected_revision, profiles(world).get(id)?.current_revision ?? 0);
    const { data } = profileForm.safeParse(request.body);
    if (!data) throw new Refusal(422, { code: 'PERSON_PROFILE_INVALID' });
    return {
      user_id: id,
      revision: saveProfile(world, id, data).current_revision,
      result_kind: 'IMMUTABLE_PROFILE_DRAFT_RECEIPT',
      account_credentials_changed: false,
      historical_order_changed: false,
    };
  });

  app.post<Write>(`${ROOT}/phone/challenges`, async (request) => {
    const { profile, changed } = namedProfile(world, request);
    profile.issuedChallenges += 1;
    // A new challenge replaces the former one, whose id then no longer matches. The code is drawn
    // from 0 to 999999 and padded to six digits, so 42 becomes "000042".
    profile.challenge = {
      id: randomUUID(),
      generation: profile.issuedChallenges,
      code: String(randomInt(1_000_000)).padStart(6, '0'),
      deadline: world.clock.iso(CODE_LIFE_MS),
      attempts: 0,
    };
    changed();
    return challengeRecord(profile);
  });

  app.post<Write>(`${ROOT}/phone/confirm`, async (request, reply) => {
    const { profile, changed } = namedProfile(world, request);
    const { challenge } = profile;
    // At the exact deadline the challenge is already closed. After five wrong codes even the right
    // one is refused, because `attempts` is then 5 and no longer below the limit.
    const isOpen =
      challenge && Date.parse(challenge.deadline) > world.clock.now() && challenge.attempts < MOST_ATTEMPTS;
    // A missing, late, used-up or different challenge all get the same answer. It is sent as a
    // reply and not thrown, so that the body carries `accepted`.
    if (!isOpen || challenge.id !== request.body.challenge_id)
      return reply.code(409).send({ accepted: false, code: 'PHONE_CHALLENGE_EXPIRED' });
    // Counted before the comparison, so each wrong code uses up one attempt.
    challenge.attempts += 1;
    if (request.body.code !== challenge.code)
      return reply.code(422).send({ accepted: false, code: 'PHONE_CODE_INVALID' });
    // The proof is tied to the number in the profile at this moment. Removing the challenge makes
    // its code good for one use.
    profile.provedPhone = profile.data.phone;
    profile.proofLapsedAt = undefined;
    profile.challenge = undefined;
    changed();
    return { accepted: true };
  });

  registerEvidence(app, world);
  registerApplications(app, world);
  addOperations(world);
}

function addOperations(world: World): void {
  const example = { phone: '+992900000155' };

  world.operations.add('market_phone_code', "Shows the code of a buyer's phone check", example, ({ phone }) => {
    // A person without a profile and one without an open challenge end in the same refusal.
    const code = profiles(world).get(requiredPerson(world, phone).id)?.challenge?.code;
    if (!code) throw new Refusal(404, 'This buyer has asked for no code.');
    return { code };
  });

  world.operations.add('market_phone_expire', "Lets the proof of a person's phone run out", example, ({ phone }) => {
    const { id } = requiredPerson(world, phone);
    const profile = profiles(world).get(id);
    if (!profile || !isPhoneProved(profile)) throw new Refusal(404, 'This person has no proved phone.');
    profile.provedPhone = undefined;
    // The time of the lapse is what makes `phoneRecord` say EXPIRED and not merely unverified.
    profile.proofLapsedAt = world.clock.iso();
    profileChanged(world, id, profile);
  });

  world.operations.add(
    'market_profile',
    'Gives a buyer a profile with a proved phone and an address',
    example,
    ({ phone }) => {
      const { id, fullName } = requiredPerson(world, phone);
      // The town follows from the country of the phone, and its centre serves as the point of the
      // address.
      const town = townIn(countryOfPhone(phone) ?? '');
      if (!town) throw new Refusal(422, 'No town is known for this phone.');
      // Has the fields that the profile form demands of an address. Coordinates are text with six
      // decimals, so 38.5 becomes "38.500000".
      const address = {
        id: randomUUID(),
        label: 'HOME',
        country_code: town.countryCode,
        city_id: town.cityId,
        street_or_area: 'Rudaki',
        house_or_building: '12',
        landmark: '',
        apartment: '',
        entrance: '',
        floor: 0,
        intercom: '',
        instructions: '',
        lat: town.center.lat.toFixed(6),
        lon: town.center.lon.toFixed(6),
        map_confirmed: true,
        point_source: 'USER_SELECTED_MAP',
      };
      const countries = { phone_country_code: town.countryCode, person_country_code: town.countryCode };
      // Saves directly, without the form or the expected revision that the route asks for.
      const profile = saveProfile(world, id, {
        full_name: fullName ?? '',
        phone,
        ...countries,
        saved_addresses: [address],
      });
      // Set on the profile that the save returned, which proves the phone without a challenge.
      profile.provedPhone = phone;
      return { address_id: address.id };
    },
  );
}
