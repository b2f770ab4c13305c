/*
 * Exposes the two-step fare changes over HTTP: a prepare route prices a change and returns an
 * offer, and a later route accepts or declines it by receipt. The handlers find the caller's ride,
 * then leave the offer's life to `fareChanges`; what differs by kind is the proposal, built here
 * for classes and search terms and by `routeEdit` for routes. Status routes let an app that lost a
 * reply find its offer again by the prepare key. Two operations end a search or move prices on
 * demand.
 */
import type { FastifyInstance } from 'fastify';
import { isVerified } from '../../accounts/capabilities';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { runningRideOf } from '../driver/ride_operations';
import { exactMoney, hundredthsOf } from '../fares';
import { requiredKey, rideOfRequest } from '../ordering/ride_requests';
import type { Ride } from '../ride';
import { search } from '../ride_life';
import { rides } from '../rides';
import { type ChoiceKind, choiceTotal, classTotal, isRideClass, isSearchOver } from './dispatch_choices';
import { type Consent, fareChanges, offerReply, outcomeReply, type Proposal } from './fare_changes';
import { routeEdit } from './route_edits';

type OfRide = { Params: { id: string } };
type OfReceipt = { Params: { id: string; receipt: string }; Body: Consent };
type ConsentBody = Consent & { prepared_receipt_id?: string };

/** Another class, another route or other terms of the search: each is priced first and agreed to second. */
export function registerFareChanges(app: FastifyInstance, world: World): void {
  const changes = fareChanges(world);
  const ride = '/api/rides/:id';

  app.post<OfRide & { Body: { expected_version?: number; ride_type?: string } }>(
    `${ride}/retry-dispatch/prepare`,
    async (request) => {
      const held = rideOfRequest(world, request);
      // Handed over as a function, not a result: `offer` must note the key before pricing starts,
      // so that a refusal thrown in here is remembered for the status routes.
      const propose = () => classRebind(world, held, request.body.ride_type);
      return offerReply(changes.offer(held, requiredKey(request), request.body.expected_version, propose));
    },
  );

  app.post<OfRide & { Body: ConsentBody }>(`${ride}/retry-dispatch/execute`, async (request) =>
    outcomeReply(changes.accept(rideOfRequest(world, request), request.body.prepared_receipt_id, request.body)),
  );

  app.post<OfRide & { Body: { expected_version?: number; mutation_type?: string; mutation?: object } }>(
    `${ride}/route-quote/prepare`,
    async (request) => {
      const held = rideOfRequest(world, request);
      // Checked outside `propose`, so an unverified caller's key isn't remembered as refused and a
      // later status question answers ABSENT.
      if (!isVerified(passengerOf(world, request))) throw new Refusal(403, 'Verification required');
      const { expected_version, mutation_type, mutation } = request.body;
      const propose = () => routeEdit(rides(world), held, mutation_type, mutation ?? {});
      return offerReply(changes.offer(held, requiredKey(request), expected_version, propose));
    },
  );

  app.post<OfRide & { Body: ConsentBody }>(`${ride}/route-quote/accept`, async (request) =>
    outcomeReply(changes.accept(rideOfRequest(world, request), request.body.prepared_receipt_id, request.body)),
  );

  type Lookup = {
    Querystring: { prepare_idempotency_key?: string; expected_version?: string; action_family?: string };
  };
  app.get<OfRide & Lookup>(`${ride}/fare-reconsent/prepare-status`, async (request) => {
    const held = rideOfRequest(world, request);
    const { prepare_idempotency_key, expected_version, action_family } = request.query;
    const asked = { action_family, prepare_idempotency_key };
    const change = changes.ofKey(held, prepare_idempotency_key);
    // An offer that exists is reported before any refusal. `asked` is spread last to echo the
    // caller's own query, which lets the app match the reply to its question.
    if (change) return { ...outcomeReply(change), ...asked };
    // Tells a prepare that was turned down from one that left no trace under this key; both
    // replies tell the app to prepare again.
    const refused = changes.hasRefused(prepare_idempotency_key);
    return {
      ...(refused ? { status: 'PREPARE_FAILED', failure_code: 'prepare_refused' } : { status: 'ABSENT' }),
      ride_id: held.id,
      expected_version: Number(expected_version),
      ...asked,
      safe_next: 'PREPARE_AGAIN',
    };
  });

  app.post<OfRide & { Body: { expected_version?: number; option_kind?: ChoiceKind; custom_total_exact?: string } }>(
    `${ride}/dispatch-continuation/prepare`,
    async (request) => {
      const held = rideOfRequest(world, request);
      const { expected_version, option_kind, custom_total_exact } = request.body;
      // The custom sum arrives as text and is turned into hundredths here; it matters for the
      // CUSTOM kind alone.
      const propose = () => continuation(world, held, option_kind, hundredthsOf(custom_total_exact));
      return offerReply(changes.offer(held, requiredKey(request), expected_version, propose));
    },
  );

  app.get<OfRide & Lookup>(`${ride}/dispatch-continuation/prepare-status`, async (request) => {
    const held = rideOfRequest(world, request);
    const change = changes.ofKey(held, request.query.prepare_idempotency_key);
    const expectedVersion = Number(request.query.expected_version);
    if (change) {
      return { ...outcomeReply(change), prepare_status: change.outcome === 'PREPARED' ? 'READY' : 'FAILED' };
    }
    // Without `expected_version` in the query, `Number(undefined)` is NaN, which equals no
    // version, so the reply is FAILED with RIDE_CHANGED. A changed ride also outweighs a
    // remembered refusal in the reason.
    const changed = held.version !== expectedVersion;
    return {
      status: changed || changes.hasRefused(request.query.prepare_idempotency_key) ? 'FAILED' : 'ABSENT',
      reason: changed ? 'RIDE_CHANGED' : 'NOT_FOUND',
      ride_id: held.id,
      expected_version: expectedVersion,
    };
  });

  app.post<OfReceipt>(`${ride}/dispatch-continuation/:receipt/confirm`, async (request) =>
    outcomeReply(changes.accept(rideOfRequest(world, request), request.params.receipt, request.body)),
  );

  // Receipts are looked up by ride and id, not by family, so both prefixes reach the same offers.
  // Fastify prefers a static segment to a parameter, so `prepare-status` above isn't taken for a
  // receipt.
  for (const family of ['fare-reconsent', 'dispatch-continuation']) {
    app.get<OfReceipt>(`${ride}/${family}/:receipt`, async (request) =>
      outcomeReply(changes.ofReceipt(rideOfRequest(world, request), request.params.receipt)),
    );
    app.post<OfReceipt>(`${ride}/${family}/:receipt/decline`, async (request) =>
      outcomeReply(changes.decline(rideOfRequest(world, request), request.params.receipt, request.body)),
    );
  }

  addOperations(world);
}

function addOperations(world: World): void {
  world.operations.add(
    'search_ends',
    'The search ends without a driver, and the passenger is asked how to go on',
    { phone: '+12695550100' },
    ({ phone }: { phone: string }) => {
      const ride = runningRideOf(world, phone);
      if (ride.status !== 'matching' || !ride.search) throw new Refusal(409, 'This ride is not searching.');
      ride.cancelNext();
      // Moves the opening one full window back, so the deadline falls exactly on now. With 60
      // seconds and a clock at 100000 ms it becomes 40000, and 40000 + 60000 is no later than the
      // clock.
      const openedAt = world.clock.now() - ride.search.seconds * 1000;
      rides(world).change(ride, 'offer', { search: { ...ride.search, openedAt } });
    },
  );
  world.operations.add(
    'price_moves',
    "The other classes and the higher fares become dearer by these per cent, unseen until the passenger's next look",
    { phone: '+12695550100', percent: 5 },
    ({ phone, percent = 5 }: { phone: string; percent?: number }) => {
      // Adds up over calls: 5 twice makes 10. Offers already prepared keep their total, as it was
      // fixed when they were priced.
      runningRideOf(world, phone).priceDrift += percent;
    },
  );
}

/**
 * The class is checked first (422), then the search, then whether the class is closed (409 for
 * both). All of it runs at prepare; agreeing later runs only `apply`.
 */
function classRebind(world: World, ride: Ride, rideClass: unknown): Proposal {
  if (!isRideClass(rideClass)) throw new Refusal(422, { code: 'ride_type_invalid' });
  assertSearchOver(world, ride);
  if (rides(world).closedClasses.has(rideClass)) throw new Refusal(409, { code: 'ride_type_unavailable' });
  return {
    family: 'CLASS_REBIND',
    total: classTotal(ride, rideClass),
    fields: { requested_ride_type: rideClass },
    // Called from `accept` once the consent has matched. It returns the class instead of writing
    // it, so that class, total and quote reach the ride in one change.
    apply: () => {
      search(rides(world), ride);
      return { rideClass };
    },
  };
}

function continuation(world: World, ride: Ride, kind: ChoiceKind | undefined, custom: number | null): Proposal {
  assertSearchOver(world, ride);
  // A missing kind, a used uplift and a custom sum outside the range all end in the same 409.
  const choice = kind && choiceTotal(ride, kind, custom);
  if (!choice) throw new Refusal(409, { code: 'dispatch_continuation_choice_unavailable' });
  return {
    family: 'CONTINUATION',
    total: choice.total,
    fields: {
      option_kind: kind,
      uplift_percent: choice.upliftPercent,
      custom_total_exact: kind === 'CUSTOM' ? exactMoney(choice.total) : null,
    },
    apply: () => {
      search(rides(world), ride);
      // Every kind is recorded, but only the standard uplifts are ever barred by it; CUSTOM and
      // CONTINUE_CURRENT can be chosen again after another search.
      return { usedOptions: [...ride.usedOptions, kind] };
    },
  };
}

/**
 * A ride that is no longer matching, or has no search, is refused with this code as well.
 */
function assertSearchOver(world: World, ride: Ride): void {
  if (!isSearchOver(rides(world), ride)) throw new Refusal(409, { code: 'dispatch_search_in_progress' });
}
