/*
 * Pins down the rules by which reads of a ride are timed and accepted, along with the
 * early-complete prompt and the map hand-off key. The snapshot and key cases are tables of input
 * and expected result, while the coordinator runs on fake timers with a small harness that
 * collects the tickets it hands out. Those tests finish the tickets by hand, so the length of a
 * read is under their control.
 */
import type { RideState } from '../ride_state';
import { earlyCompletePrompt } from './early_complete';
import {
  activeMapAssignmentGenerationFromRide,
  activeMapRouteRevisionFromRide,
  buildPassengerActiveMapHandoffCandidateKey,
  type HandoffParts,
} from './handoff_keys';
import { type PassengerRidePollTicket, PassengerRideTruthPollCoordinator } from './poll_coordinator';
import { decidePassengerRideSnapshot } from './truth_rules';

const at = (version: number | string | null, status = 'accepted', id = 'r1') => ({ id, version, status });

// Columns are the held record, the incoming one, the incoming request's number, the reason and
// whether it is applied; the last applied request is 5 throughout. Versions outrank request order:
// '10' replaces 9 although request 1 is older than 5, which also shows that versions are compared
// as numbers, since as text '10' would sort before '9'. A finished ride is the exception, as
// version 6 in progress can't replace version 5 completed.
test.each([
  [at(5), null, 9, 'missing_snapshot', false],
  [null, at(5, 'accepted', 'r2'), 9, 'wrong_ride', false],
  [null, at(null), 1, 'initial', true],
  [at(5, 'completed'), at(6, 'in_progress'), 9, 'terminal_regression', false],
  [at(5, 'cancelled'), at(6, 'completed'), 9, 'newer_version', true],
  [at(5), at(null), 9, 'missing_version', false],
  [at(5), at(4), 9, 'older_version', false],
  [at(9), at('10'), 1, 'newer_version', true],
  [at(5), at(5), 9, 'same_version', false],
  [at(5), at(5), 1, 'older_request', false],
  [at(null), at(null), 5, 'newer_request', true],
  [at(null), at(7), 1, 'older_request', false],
])('after %j of request 5, %j of request %d is %s', (current, incoming, incomingRequestSequence, reason, apply) => {
  expect(
    decidePassengerRideSnapshot({
      screenRideId: 'r1',
      current,
      incoming,
      lastAppliedRequestSequence: 5,
      incomingRequestSequence,
    }),
  ).toEqual({ apply, reason });
});

// Expiry is tied to the request id and not to the ride: 'first' gives no prompt, while 'second' on
// the same ride does.
test('after a question that ran out, the driver may ask again', () => {
  const asking = (early_complete_request_id: string) =>
    earlyCompletePrompt({
      rideRecord: { id: 'r1', status: 'in_progress', early_complete_pending: true, early_complete_request_id },
      expiredEarlyCompleteRequestId: 'first',
    } as unknown as RideState);
  expect([asking('first'), asking('second')?.requestId]).toEqual([null, 'second']);
});

describe('the poll coordinator', () => {
  beforeEach(() => jest.useFakeTimers());
  afterEach(() => jest.useRealTimers());

  function polling() {
    // An object rather than a plain number, so that a test can change the interval after the
    // coordinator was built.
    const interval = { ms: 1000 };
    const coordinator = new PassengerRideTruthPollCoordinator(() => interval.ms);
    const begun: PassengerRidePollTicket[] = [];
    const bindAndStart = () => {
      // The callback reads id, which is assigned only when bind returns, so polling has to begin
      // through start and not inside bind.
      const id: number = coordinator.bind(() => {
        const ticket = coordinator.begin(id);
        if (ticket) begun.push(ticket);
      });
      coordinator.start(id);
      return id;
    };
    // Looked up anew at each call: once finish has let a waiting poll begin, the next last() is
    // that poll's ticket.
    const last = () => begun.at(-1) as PassengerRidePollTicket;
    return { coordinator, interval, begun, bindAndStart, last, id: bindAndStart() };
  }

  // The first read ends at 9000 ms with the interval at 1000, so the second begins at 10,000 even
  // though the interval has grown meanwhile. The new value of 20,000 counts only from the second
  // finish.
  test('counts its interval from the end of a read, as it was at that moment', () => {
    const { coordinator, interval, begun, last } = polling();
    jest.advanceTimersByTime(9000);
    coordinator.finish(last());
    interval.ms = 20_000;
    jest.advanceTimersByTime(999);
    expect(begun).toHaveLength(1);
    jest.advanceTimersByTime(1);
    coordinator.finish(last());
    jest.advanceTimersByTime(19_999);
    expect(begun).toHaveLength(2);
  });

  test('lets polls that are asked for during a read follow it, as one', () => {
    const { coordinator, begun, last, id } = polling();
    coordinator.start(id);
    coordinator.start(id);
    expect(begun).toHaveLength(1);
    coordinator.finish(last());
    coordinator.finish(last());
    expect(begun).toHaveLength(2);
  });

  test('drops the read of an earlier binding, and polls no more once terminated', () => {
    const { coordinator, begun, bindAndStart, last } = polling();
    const id = bindAndStart();
    // The second binding's poll waits for the first read to end, so last() is still the old ticket
    // here; finishing it lets the new binding begin at once.
    expect(coordinator.isCurrent(last())).toBe(false);
    coordinator.finish(last());
    expect([last().bindingId, coordinator.isCurrent(last())]).toEqual([id, true]);
    coordinator.terminate();
    expect(coordinator.isCurrent(last())).toBe(false);
    coordinator.finish(last());
    coordinator.start(id);
    // Neither the finish nor the start after terminate adds a third read or leaves a timer behind.
    expect([begun.length, jest.getTimerCount()]).toEqual([2, 0]);
  });
});

describe('the key of the hand-off', () => {
  const ride = { status: 'accepted', driver_id: 'd1', version: 7, route: { event_version: 3 } };
  const parts: HandoffParts = {
    rideId: 'r1',
    actorId: 'p1',
    authGeneration: 2,
    requestEpoch: 1,
    assignmentGeneration: activeMapAssignmentGenerationFromRide(ride),
    phase: 'in_progress',
    routeRevision: activeMapRouteRevisionFromRide(ride),
    routeSourceRevision: 'ride-route:3',
    routeSourceIdentity: 'line',
    mapViewEpoch: 1,
    mapStyleEpoch: 1,
    handoffEpoch: 1,
  };
  // The same ride with an offer id added; the generation that comes of it must yield no key, as
  // the last row checks.
  const untold = activeMapAssignmentGenerationFromRide({ ...ride, trusted_driver_offer_id: 'o1' });

  // Parts are joined by a bar and their colons escaped, so 'ordinary:d1:7' shows up as
  // 'ordinary%3Ad1%3A7'. While waiting, a fixed text replaces the route's identity. A route source
  // at revision 2 gives null because the ride's own route is at 3.
  test.each<[Partial<HandoffParts>, string | null]>([
    [{}, 'r1|p1|2|1|ordinary%3Ad1%3A7|ride-route%3A3|line|1|1|1'],
    [{ phase: 'waiting' }, 'r1|p1|2|1|ordinary%3Ad1%3A7|ride-route%3A3|route-not-required%3Awaiting|1|1|1'],
    [{ phase: 'searching' }, null],
    [{ routeSourceRevision: 'ride-route:2' }, null],
    [{ mapStyleEpoch: -1 }, null],
    [{ actorId: null }, null],
    [{ assignmentGeneration: untold }, null],
  ])('with %j is %s', (change, key) => {
    expect(buildPassengerActiveMapHandoffCandidateKey({ ...parts, ...change })).toBe(key);
  });
});
