/*
 * Lets a company programme pay for a passenger's rides. The preview prices the planned ride and
 * keeps a hash of the terms it showed. When the ride is ordered, one hook compares the
 * confirmation with that hash, and a second marks the settlement as a pilot ride; the count of
 * used rides rests on that mark. Memberships come from the `pilot` operation at the end and live
 * in the same state.
 */
import type { FastifyInstance } from 'fastify';
import { requiredPerson } from '../../accounts/people';
import { passengerOf } from '../../accounts/sessions';
import { writeToInbox } from '../../communication/threads';
import { settlementOf, usableBonus } from '../../payments/settlement';
import { Refusal } from '../../refusal';
import { sha256 } from '../../sha256';
import type { World } from '../../world';
import { isRideClass } from '../changes/dispatch_choices';
import { fourDecimals } from '../fares';
import { rides } from '../rides';
import { plannedFare, preRideSessions } from './pre_ride_sessions';

type Membership = { id: string; personId: string; programme: string; threadId: string; admits: boolean };

type Question = {
  membership_id?: unknown;
  session_id?: unknown;
  route_revision?: unknown;
  route_hash?: unknown;
  vehicle_class?: unknown;
  payment_method?: unknown;
  capability?: unknown;
};

const CAPABILITY = 'okocq_fczrt_t4';
const FUNDED_RIDES = 10;

/** Memberships in company programmes, and the terms that each passenger was last shown. */
const create = () => ({ memberships: [] as Membership[], confirmations: new Map<string, string>() });

export function registerPilot(app: FastifyInstance, world: World): void {
  const state = world.part(create);

  app.get('/api/pilot/me', async (request) => {
    const person = passengerOf(world, request);
    const own = state.memberships.filter(({ personId }) => personId === person.id);
    // Counted for the person, not for each membership, so someone in two programmes sees the same
    // number in both.
    const used = rides(world)
      .of(person)
      .filter((ride) => ride.status === 'completed' && settlementOf(world, ride).isPilot).length;
    return {
      memberships: own.map(({ id, programme, threadId }) => ({
        id,
        program_name: programme,
        status: 'ACTIVE_TESTING',
        model_version: 2,
        new_admission_available: true,
        funded_ride_limit: FUNDED_RIDES,
        used_rides: used,
        available_rides: FUNDED_RIDES - used,
        thread_id: threadId,
      })),
    };
  });

  app.post<{ Body: Question }>('/api/pilot/me/admission-preview', async (request) => {
    const person = passengerOf(world, request);
    const { body } = request;
    const { membership_id, session_id, route_revision, route_hash, vehicle_class, payment_method } = body;
    // The person must match as well as the id, so another passenger's membership is refused just
    // like an unknown one.
    const membership = state.memberships.find(({ id, personId }) => id === membership_id && personId === person.id);
    if (!membership || body.capability !== CAPABILITY) throw new Refusal(403, { code: 'pilot_membership_required' });
    const session = preRideSessions(world).of(person, session_id);
    // The fare below comes from the session as it is now, so the route that the app names must
    // still be that one.
    if (route_revision !== session.revision || route_hash !== session.hash || !isRideClass(vehicle_class)) {
      throw new Refusal(409, { code: 'pilot_route_changed' });
    }
    const fare = plannedFare(session, vehicle_class);
    // The bonus never exceeds the fare. For a fare of 1250 hundredths and a usable bonus of 800,
    // the quote is 12.5000, the held bonus 8.0000 and the remainder 4.5000.
    const bonus = Math.min(fare, usableBonus(world, person));
    const terms = {
      membership_id,
      session_id,
      route_revision,
      route_hash,
      vehicle_class,
      payment_method,
      currency: session.town.currency.code,
      quote_fiat: fourDecimals(fare),
      expected_bonus: fourDecimals(bonus),
      expected_bonus_fiat: fourDecimals(bonus),
      held_bonus: fourDecimals(bonus),
      orva_remainder: fourDecimals(fare - bonus),
      passenger_fiat: fourDecimals(0),
    };
    // The hash covers the values and the order of the keys, so moving a field in `terms` changes
    // it as much as a new price does.
    const hash = sha256(JSON.stringify(terms));
    // One hash for each person: a new preview replaces it, and the confirmation of a preview with
    // other terms goes stale.
    state.confirmations.set(person.id, hash);
    return { ...terms, confirmation_hash: hash, admission_ready: membership.admits };
  });

  rides(world).orderChecks.push((person, { pilot_confirmation: confirmation }) => {
    const { confirmation_hash } = (confirmation ?? {}) as { confirmation_hash?: unknown };
    // An order without a confirmation passes as an ordinary ride.
    const stale = confirmation && confirmation_hash !== state.confirmations.get(person.id);
    return stale ? new Refusal(409, { code: 'pilot_confirmation_stale' }) : null;
  });

  rides(world).afterOrder.push((person, ride, body) => {
    if (!body.pilot_confirmation) return;
    // Worked out again from the total of the ride as ordered, since the bonus may have changed
    // after the preview.
    const authorizedBonus = Math.min(ride.total, usableBonus(world, person));
    Object.assign(settlementOf(world, ride), { isPilot: true, authorizedBonus });
  });

  world.operations.add(
    'pilot',
    'Takes a passenger into a company programme that pays for rides',
    { phone: '+12695550100', programme: 'Three Rivers Mills', admits: true },
    ({ phone, programme = 'Three Rivers Mills', admits = true }) => {
      // The id comes first because the thread's key contains it, and the thread before the
      // membership, which keeps the thread's id.
      const id = world.random.uuid();
      const person = requiredPerson(world, phone);
      const start = { key: `pilot:${id}`, type: 'support', subject: `Pilot programme - ${programme}` };
      const thread = writeToInbox(world, person, start, 'admin', 'Tell us how your rides go. A screenshot helps.');
      // With `admits` false the membership is still listed and previews still answer, but with
      // `admission_ready` false.
      state.memberships.push({ id, personId: person.id, programme, admits, threadId: thread.id });
      return { id };
    },
  );
}
