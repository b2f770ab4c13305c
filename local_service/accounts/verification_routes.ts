/*
 * Takes a passenger through verification: a draft of their details, its submission, a photo, and
 * an administrator's decision, which arrives as an operation. Changes go through revise, which
 * raises the revision by one and returns the new record. The passenger's own changes must name the
 * current revision, so one based on an outdated record is refused; the decision needs none.
 * Pictures stay in memory, and the person carries only the path to the latest.
 */
import multipart from '@fastify/multipart';
import type { FastifyInstance } from 'fastify';
import { giveWelcomeGifts } from '../payments/bonus';
import { readPhotoForm } from '../photo_forms';
import { Refusal } from '../refusal';
import type { World } from '../world';
import { type Person, requiredPerson, type VerificationStatus } from './people';
import { passengerOf } from './sessions';
import { verificationRecord } from './verification';

type Draft = {
  expected_revision?: number;
  first_name?: string;
  last_name?: string;
  residence_address?: string;
  phone?: string;
};

/**
 * The statuses a review may set; DRAFT and SUBMITTED come from the passenger's own requests.
 */
const DECISIONS: VerificationStatus[] = ['APPROVED', 'NEEDS_CHANGES', 'REVOKED'];
const LARGEST_AVATAR = 5 * 1024 * 1024;

const createAvatars = () => new Map<string, Buffer>();

/**
 * With the revision at 3, a request that expects 3 passes and makes it 4, and a second one that
 * still expects 3 gets the 409. Number also converts the text of a form field, and a value left
 * out becomes NaN, which equals no revision.
 */
function requireRevision(person: Person, expected: unknown): void {
  if (Number(expected) !== person.verificationRevision) {
    throw new Refusal(409, { code: 'verification_revision_changed' });
  }
}

/**
 * The revision is the last source of the assignment, so a change can't set it to something else.
 */
function revise(person: Person, change: Partial<Person>) {
  Object.assign(person, change, { verificationRevision: person.verificationRevision + 1 });
  return verificationRecord(person);
}

export function registerVerification(app: FastifyInstance, world: World): void {
  const avatars = world.part(createAvatars);

  app.get('/api/passenger/verification', async (request) => verificationRecord(passengerOf(world, request)));

  app.put<{ Body: Draft }>('/api/passenger/verification', async (request) => {
    const person = passengerOf(world, request);
    const { expected_revision, first_name: firstName, last_name: lastName, residence_address, phone } = request.body;
    requireRevision(person, expected_revision);
    // Submitted details can't be edited until there is a decision. From any other status saving
    // leads back to DRAFT, so an approved person who saves new details isn't verified again until
    // the next approval.
    if (person.verification === 'SUBMITTED') throw new Refusal(409, { code: 'verification_under_review' });
    if (!firstName || !lastName || !residence_address || !phone) throw new Refusal(422, 'details_required');
    return revise(person, {
      verification: 'DRAFT',
      details: { firstName, lastName, address: residence_address, phone },
    });
  });

  app.post<{ Body: Draft }>('/api/passenger/verification/submit', async (request) => {
    const person = passengerOf(world, request);
    requireRevision(person, request.body.expected_revision);
    // After NEEDS_CHANGES the details on record may be submitted again as they are; after REVOKED
    // a new draft has to be saved first.
    if (!person.details || !['DRAFT', 'NEEDS_CHANGES'].includes(person.verification)) {
      throw new Refusal(409, { code: 'verification_draft_required' });
    }
    return revise(person, { verification: 'SUBMITTED', reviewReason: null });
  });

  // Registering the plugin in a scope of its own limits the multipart parsing to the avatar route.
  app.register(async (scope) => {
    await scope.register(multipart, { limits: { fileSize: LARGEST_AVATAR, files: 1 } });
    scope.post('/api/passenger/verification/avatar', async (request) => {
      const person = passengerOf(world, request);
      const { fields, file } = await readPhotoForm(request);
      // The revision travels in the same form as the picture, so the form is read first; the
      // picture is kept only if the revision fits.
      requireRevision(person, fields.expected_revision);
      const id = world.random.uuid();
      avatars.set(id, file.bytes);
      return revise(person, { photoUrl: `/api/passenger-avatars/${id}` });
    });
  });

  // The company's service makes a small JPEG of every avatar; this one hands the picture back as it came.
  app.get<{ Params: { id: string } }>('/api/passenger-avatars/:id', async (request) => {
    const { id } = request.params;
    // Only the person whose current photo has this id gets the picture. The id of another person
    // or of an earlier upload ends in the same 404 as an unknown one.
    const bytes = passengerOf(world, request).photoUrl?.endsWith(`/${id}`) && avatars.get(id);
    if (!bytes) throw new Refusal(404, 'avatar_not_found');
    return { data_uri: `data:image/jpeg;base64,${bytes.toString('base64')}` };
  });

  world.operations.add(
    'review_verification',
    `An administrator decides on a passenger's verification: ${DECISIONS.join(', ')}; the passenger sees the reason`,
    { phone: '+12695550101', decision: 'APPROVED', reason: '' },
    ({ phone, decision = 'APPROVED', reason }) => {
      const person = requiredPerson(world, phone);
      // Only the decision is checked, not the present status, so the operation also works for
      // someone who has submitted nothing.
      if (!DECISIONS.includes(decision)) throw new Refusal(422, `There is no decision "${decision}".`);
      // Those who were verified before this person stand before them.
      giveWelcomeGifts(world);
      const record = revise(person, { verification: decision, reviewReason: reason || null });
      // Has to follow revise, so that the gifts are worked out with the new status. The notice
      // goes out only if this person is among those the call returns.
      if (giveWelcomeGifts(world).includes(person)) world.operations.run('notice', { phone, notice: 'welcome_bonus' });
      return record;
    },
  );
}
