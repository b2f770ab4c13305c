/*
 * Takes applications for a role from draft through submission to a decision. The applicant saves
 * and submits over HTTP, and an operation plays the reviewer. Every change of state passes through
 * `revise`, which raises the revision that the next request must name. A draft or rejected
 * application can be edited; a submitted or approved one is closed to the applicant.
 */
import { randomUUID } from 'node:crypto';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { requiredPerson } from '../../accounts/people';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { SHOPPING_TOWNS, VENUES } from '../goods/venues';
import { requireRevision } from '../ground/revisions';
import { type Application, applicationForm, applicationsOf, blockersOf, isEditable, savedOver } from './applications';
import { APPROVAL_LIFE_MS, profileChanged, profiles, ROOT, type Write } from './profiles';

/**
 * Gathers what each step needs and refuses a person without a profile. `own` is the stored array
 * itself, so an application pushed into it is kept.
 */
function applicantOf(world: World, personId: string) {
  const profile = profiles(world).get(personId);
  if (!profile) throw new Refusal(409, { code: 'PERSON_PROFILE_REQUIRED' });
  function revise(application: Application, change: Partial<Application>) {
    // The revision comes last in the assignment, so `change` cannot override it. The application
    // is altered in place, and the caller gets the new number back for its next request.
    Object.assign(application, change, { current_revision: application.current_revision + 1 });
    // The guard above already ensures a profile; the type checker does not carry that into a
    // function declaration.
    if (profile) profileChanged(world, personId, profile);
    return { application_id: application.id, revision: application.current_revision, state: application.state };
  }
  return { profile, own: applicationsOf(world, personId), revise };
}

/**
 * The revision is compared first, so an outdated client hears about that before it hears about the
 * state.
 */
function requireEditable(application: Application, expectedRevision: unknown): void {
  requireRevision(expectedRevision, application.current_revision);
  if (!isEditable(application)) throw new Refusal(409, { code: 'ROLE_REVIEW_STATE_INVALID' });
}

export function registerApplications(app: FastifyInstance, world: World): void {
  const applicant = (request: FastifyRequest) => applicantOf(world, passengerOf(world, request).id);

  app.get('/api/kelvo/application-contexts', async (request) => {
    const { id, countryCode } = passengerOf(world, request);
    return { actor_user_id: id, country_code: countryCode };
  });

  app.post<Write>(`${ROOT}/applications`, async (request) => {
    const { own, revise } = applicant(request);
    const { data } = applicationForm.safeParse(request.body);
    // The form leaves `vehicle` optional for the sake of the other roles, so the courier's need
    // for one is checked here.
    if (!data || (data.role_kind === 'COURIER' && !data.vehicle)) {
      throw new Refusal(422, { code: 'ROLE_APPLICATION_INVALID' });
    }
    // City and country must match the same town, and each market must lie in that city. An empty
    // list of markets passes, as `every` holds for it.
    const isServed =
      SHOPPING_TOWNS.some((town) => town.cityId === data.city_id && town.countryCode === data.country_code) &&
      data.market_ids.every((id) => VENUES.some((venue) => venue.id === id && venue.town.cityId === data.city_id));
    if (!isServed) throw new Refusal(422, { code: 'EXACT_MARKET_REQUIRED' });
    // A new application starts at revision 0, so the client must expect 0 for it, and `revise`
    // then makes it 1.
    const application = savedOver(own, data) ?? { id: randomUUID(), state: 'DRAFT', current_revision: 0, data };
    requireEditable(application, request.body.expected_revision);
    // Kept only once the checks have passed. Adding at the end preserves the oldest-first order
    // that the review relies on.
    if (!own.includes(application)) own.push(application);
    // The form replaces `data` whole, so saving a rejected application also drops the reviewer's
    // reason.
    return revise(application, { state: 'DRAFT', data });
  });

  app.post<Write & { Params: { id: string } }>(`${ROOT}/applications/:id/submit`, async (request) => {
    const { profile, own, revise } = applicant(request);
    const application = own.find(({ id }) => id === request.params.id);
    if (!application) throw new Refusal(404, { code: 'ROLE_APPLICATION_NOT_FOUND' });
    requireEditable(application, request.body.expected_revision);
    // Only the first blocker is reported; the next one shows up at the next try.
    const [blocker] = blockersOf(profile, application);
    if (blocker) throw new Refusal(409, { code: blocker });
    // Clears the reason left by an earlier rejection, since a rejected application may be
    // submitted again without being saved.
    return revise(application, { state: 'SUBMITTED', data: { ...application.data, review_reason: undefined } });
  });

  world.operations.add(
    'market_application_review',
    "Approves a person's oldest role application that awaits review, or sends it back for correction",
    { phone: '+992900003001', approve: true, reason: '' },
    ({ phone, approve, reason }) => {
      const { own, revise } = applicantOf(world, requiredPerson(world, phone).id);
      // The applications are in oldest-first order, so the first match has the earliest place
      // among those submitted.
      const application = own.find(({ state }) => state === 'SUBMITTED');
      if (!application) throw new Refusal(404, 'No application of this person awaits review.');
      // Only an approval gets an end date; a rejection sets it to undefined.
      const valid_until = approve ? world.clock.iso(APPROVAL_LIFE_MS) : undefined;
      return revise(application, {
        state: approve ? 'APPROVED' : 'REJECTED',
        data: { ...application.data, review_reason: reason, valid_until },
      });
    },
  );
}
