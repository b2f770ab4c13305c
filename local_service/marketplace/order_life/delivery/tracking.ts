/*
 * Builds the map view of an order: the state of each venue, the next stop and, once the courier
 * has left, the position, route and waiting time. Nothing here is stored or moved; all of it is
 * worked out from the order and the world's clock when asked. The courier's part is laid over the
 * order's part and replaces its tracking flag.
 */
import { encodePolyline6 } from '../../../../src/platform/offline_routing/trip';
import type { Point } from '../../../town/countries';
import { pointAlong } from '../../../town/streets';
import type { World } from '../../../world';
import { collectionAt, isGathered, isUnderWay, needsShopper } from '../../shoppers/collections';
import type { Assignment, OrderLife, PlacedVenue } from '../life';
import { paymentsOf } from '../money/payments';
import { DRIVE_MS } from './delivery';

const FREE_WAIT_S = 300;

const placeOf = ({ lat, lon }: Point) => ({ latitude: lat, longitude: lon });

/**
 * The order of the tests is the rule: the first that fits wins. The courier's progress comes
 * before everything, then what the buyer must decide, then the least advanced portion. With one
 * portion PENDING and another READY, the venue still waits for acceptance.
 */
function groupState(life: OrderLife, venue: PlacedVenue): string {
  const portions = life.portions.filter(({ venueId }) => venueId === venue.id);
  // Payments are matched through the portions, so a problem with a seller elsewhere doesn't mark
  // this venue.
  const transfers = paymentsOf(life, 'C_SELLER').filter(({ portionId }) => portions.some(({ id }) => id === portionId));
  const some = (status: string) => portions.some((portion) => portion.status === status);
  const owes = (state: string) => transfers.some((payment) => payment.state === state);
  if (life.assignment?.state === 'DELIVERED') return 'COMPLETED';
  if (life.assignment && life.assignment.state !== 'PREPARING') return 'COLLECTED';
  const collection = collectionAt(life, venue.id);
  const asksBuyer = collection?.candidates.some(({ state }) => state === 'AWAITING_BUYER_DECISION');
  if (asksBuyer || (needsShopper(life, venue.id) && !isUnderWay(collection))) return 'BUYER_DECISION_PENDING';
  if (some('PENDING')) return 'AWAITING_STORE_ACCEPTANCE';
  if (owes('PROBLEM')) return 'PAYMENT_PROBLEM';
  if (some('ACCEPTED')) return 'STORE_ACCEPTED';
  if (some('PREPARING')) return 'PREPARING';
  if (owes('DUE')) return 'PAYMENT_PENDING';
  if (owes('SENT')) return 'PAYMENT_AWAITING_SELLER_CONFIRMATION';
  if (isUnderWay(collection) && !isGathered(collection)) return 'ZEMRA_SOURCING';
  // By now no portion is PENDING, ACCEPTED or PREPARING, so none being READY means that all are
  // handed over. The length test keeps a venue without portions from passing as collected.
  if (portions.length > 0 && !some('READY')) return 'COLLECTED';
  return life.assignment ? 'READY' : 'WAITING_FOR_COURIER';
}

function courierOnMap(world: World, life: OrderLife, { state, since, route, silentUntil }: Assignment) {
  const now = world.clock.now();
  // Adding nothing leaves the record's tracking_active at false until the courier departs.
  if (state === 'PREPARING') return {};
  if (state === 'DELIVERED') return { recipient_wait: { state: 'COMPLETED' } };
  const drives = state === 'DEPARTED_MARKET';
  // At pace 1 and clock speed 1, 15 s of driving give 15000 / 60000 = 0.25 of the way, and at pace
  // 2 they give 0.5. The cap holds the courier at the door when the next state comes late.
  const share = drives ? Math.min(1, ((now - since) * life.pace * world.clock.speed) / DRIVE_MS) : 1;
  // Counted from the start of the current state: 120 s in, 180 s are left, and it stops at 0.
  const waitLeft = Math.max(0, FREE_WAIT_S - (now - since) / 1000);
  // While the courier is silent, position and eta are both left out, and the route and the wait
  // stay. The eta shrinks with the share driven: a 600 s route at 0.25 has 7.5 minutes left.
  return {
    tracking_active: true,
    current_route: drives ? { source: 'server', polyline: encodePolyline6(route.line) } : null,
    recipient_wait: drives
      ? null
      : { state: waitLeft > 0 ? 'FREE_WAIT' : 'FREE_WAIT_EXPIRED', remaining_seconds: waitLeft },
    ...(now >= silentUntil && {
      courier_position: {
        status: 'CURRENT',
        valid_for_seconds: 10,
        position: placeOf(pointAlong(route.line, route.distanceM * share)),
      },
      eta: drives
        ? { status: 'CURRENT_REMAINING_ROAD_ESTIMATE', road_minutes: (route.durationS * (1 - share)) / 60 }
        : null,
    }),
  };
}

export function trackingRecord(world: World, life: OrderLife) {
  const groups = life.venues.map((venue) => ({
    group_id: venue.groupId,
    venue_id: venue.id,
    venue_kind: venue.kind,
    name: venue.name,
    position: placeOf(venue.position),
    state: groupState(life, venue),
    current_availability: { blockers: [] },
  }));
  // Keeps the order's sequence of venues, so the first entry is the next stop, and what is missing
  // from it counts as collected: 3 venues with 1 ahead make 2.
  const ahead = groups.filter(({ state }) => state !== 'COLLECTED' && state !== 'COMPLETED');
  const { destination, assignment } = life;
  // Once the courier has departed all venues read COLLECTED, so nothing is ahead and the label
  // becomes the destination's address. From arrival on there is no next stop.
  const underWay = assignment?.state === 'PREPARING' || assignment?.state === 'DEPARTED_MARKET';
  // The courier's part has to come last, since its tracking_active must replace the false set
  // here.
  return {
    order_id: life.id,
    order_revision: life.revision,
    tracking_active: false,
    destination: destination && { address: destination.address, ...placeOf(destination) },
    next_stop: underWay ? { label: ahead[0]?.name ?? destination?.address } : null,
    collected_venue_count: groups.length - ahead.length,
    groups,
    ...(assignment && courierOnMap(world, life, assignment)),
  };
}
