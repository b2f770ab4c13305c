/*
 * Turns a ride into the plain records that the passenger's app reads, computed from its present
 * state and the world's clock without changing the ride. rideRecord gathers the main record from
 * smaller functions, each of which adds the fields of one subject; some return an empty object, so
 * that their keys are absent rather than null. Stops come separately from stopRecords, because
 * their wait fields depend on the time of reading.
 */
import { capabilitiesOf } from '../accounts/capabilities';
import { type Person, people } from '../accounts/people';
import { paymentFields } from '../payments/payment_records';
import { PRICING_POLICY } from '../town/app_context_routes';
import { trustedDispatches } from '../trusted_drivers/trusted_dispatch';
import type { World } from '../world';
import { dispatchContinuation } from './changes/dispatch_choices';
import { continuityPackage } from './continuity_package';
import { driverFix } from './driver/car';
import { stopWaitFields } from './driver/waits';
import { exactMoney } from './fares';
import { asksToEndEarly, hasDriver, type Ride, type RideStop } from './ride';

const DESTINATION_CHANGES = 1;
/**
 * Counts stops added by the passenger, not all the stops of the ride.
 */
const PASSENGER_STOPS = 1;

/** The ride as the passenger's app reads it. */
export function rideRecord(world: World, ride: Ride) {
  const { town, pickup, destination, route } = ride;
  const currency = town.currency.code;
  const person = people(world).get(ride.personId) as Person;
  // The three route version fields share one counter, routeEvents, and so always agree. For a
  // cancellation fee, paid_wait_fee shows what was due and amount_bonus what was collected: a fee
  // of 250 hundredths that wasn't collected appears as 250 and 0. Distances round to whole metres
  // first, so 5234.6 gives 5235 metres and 5.235 km.
  return {
    id: ride.id,
    version: ride.version,
    status: ride.status,
    passenger_id: ride.personId,
    country_code: town.countryCode,
    city_id: town.cityId,
    ride_type: ride.rideClass,
    dispatch_type: ride.dispatchType,
    airport_code: ride.dispatchType === 'airport_matching' ? town.airport.code : null,
    ...trustedFields(world, ride),
    scheduled_at: ride.scheduledAt,
    created_at: ride.createdAt,
    updated_at: ride.updatedAt,
    effective_capabilities: capabilitiesOf(person),
    ...driverFields(world, ride),
    dispatch_continuation: dispatchContinuation(world, ride),
    last_cancellation: ride.lastCancellation && {
      cancelled_by_actor_type: ride.lastCancellation.by,
      cancelled_by_actor_id: ride.lastCancellation.actorId,
      cancelled_at: ride.lastCancellation.at,
      cancel_reason: ride.lastCancellation.reason,
    },
    paid_wait_cancel_bonus_compensation: ride.cancellationFee && {
      status: ride.cancellationFee.collected ? 'compensated' : 'uncollected',
      collection_source: ride.cancellationFee.collected ? 'bonus' : null,
      amount_bonus: exactMoney(ride.cancellationFee.collected ? ride.cancellationFee.hundredths : 0),
      paid_wait_fee: exactMoney(ride.cancellationFee.hundredths),
      currency,
    },
    from_lat: pickup.lat,
    from_lon: pickup.lon,
    from_address: pickup.address,
    to_lat: destination.lat,
    to_lon: destination.lon,
    to_address: destination.address,
    ...reservationFields(ride),
    ...endFields(ride),
    distance_km: Math.round(route.distanceM) / 1000,
    duration_min: Math.round(route.durationS / 6) / 10,
    route: {
      source: 'online',
      distance_meters: Math.round(route.distanceM),
      duration_seconds: route.durationS,
      geometry: { type: 'LineString', coordinates: route.line },
    },
    active_route_continuity: continuityPackage(ride),
    route_version: ride.routeEvents,
    route_event_version: ride.routeEvents,
    route_required_event_version: ride.routeEvents,
    route_recalculation_pending: false,
    passenger_route_mutation_limits: {
      stop_additions: { remaining: remainingStopAdditions(ride) },
      destination_changes: { remaining: DESTINATION_CHANGES - ride.destinationChanges },
    },
    price: exactMoney(ride.total),
    currency,
    currency_code: currency,
    pricing_snapshot: { total: exactMoney(ride.total), currency },
    pricing_policy_version_id: PRICING_POLICY.id,
    ...paymentFields(world, ride),
  };
}

/**
 * A cancelled stop gives its place back, while a completed one keeps it: one added stop leaves 0,
 * and cancelling it leaves 1 again.
 */
export const remainingStopAdditions = (ride: Ride) =>
  PASSENGER_STOPS - ride.stops.filter((stop) => stop.addedByPassenger && stop.status !== 'cancelled').length;

/**
 * rideRecord does this same subtraction inline for its limits, so a new rule has to go into both.
 */
export const remainingDestinationChanges = (ride: Ride) => DESTINATION_CHANGES - ride.destinationChanges;

function driverFields(world: World, ride: Ride) {
  const { driver } = ride;
  // Without a driver the four fields are null and driver_location is missing altogether.
  if (!driver) return { driver_id: null, accepted_at: null, driver_snapshot: null, vehicle_snapshot: null };
  // Takes the first two words of the name; a third would appear in full_name only.
  const [firstName, lastName] = driver.fullName.split(' ');
  // The phone number is shown from the acceptance to the end of the ride. Before a reservation's
  // time and after completion the driver is named, but his phone is null.
  return {
    driver_id: driver.id,
    accepted_at: ride.acceptedAt,
    driver_snapshot: {
      id: driver.id,
      full_name: driver.fullName,
      first_name: firstName,
      last_name: lastName,
      rating: driver.rating,
      completed_trips_total: driver.trips,
      avatar_url: null,
      phone: hasDriver(ride) ? driver.phone : null,
    },
    vehicle_snapshot: {
      make: driver.car.make,
      model: driver.car.model,
      color: driver.car.color,
      plate_number: driver.car.plate,
    },
    driver_location: driverFix(ride, world.clock.now()),
  };
}

function trustedFields(world: World, ride: Ride) {
  const dispatch = trustedDispatches(world).get(ride.id);
  // The dispatch may still say assigned after its driver has given up. The last cancellation then
  // keeps his offer off a ride that is being searched for again.
  if (dispatch?.state !== 'assigned' || !dispatch.offer || ride.lastCancellation?.by === 'driver') return {};
  return {
    dispatch_source: 'trusted_driver',
    trusted_driver_offer_id: dispatch.offer.id,
    trusted_driver_relationship_id: dispatch.offer.relationshipId,
    trusted_assignment_generation: dispatch.assignmentGeneration,
  };
}

function reservationFields({ dispatchType, status, driver }: Ride) {
  if (dispatchType !== 'reservation') return {};
  // Follows the driver and not the ride's stage: a reservation still scheduled reads accepted as
  // soon as somebody has committed to it.
  const whileOpen = driver ? 'accepted' : 'pending';
  // A finished ride shows its own status in place of the open one. The driver stays named and the
  // reservation locked as long as the ride keeps its driver, even after a passenger's
  // cancellation.
  return {
    reservation_status: status === 'cancelled' || status === 'completed' ? status : whileOpen,
    reservation_driver_id: driver?.id ?? null,
    reservation_locked: driver !== null,
  };
}

function endFields(ride: Ride) {
  const { earlyEnd, dropoffArrival } = ride;
  // After a request has timed out, its id, expiry and distance stay readable while pending turns
  // false. They become null when the ride completes, since goOn clears earlyEnd.
  return {
    dropoff_completion: dropoffArrival && { id: dropoffArrival.id, arrived_at: dropoffArrival.at },
    early_complete_pending: asksToEndEarly(ride),
    early_complete_request_id: earlyEnd?.id ?? null,
    early_complete_expires_at: earlyEnd && new Date(earlyEnd.expiresAt).toISOString(),
    early_complete_timed_out_at: earlyEnd?.timedOutAt ?? null,
    early_complete_distance_to_dropoff_m: earlyEnd?.distanceM ?? null,
  };
}

/**
 * Wait fields are worked out at the clock's present time, so two readings of an open wait can
 * differ though the ride hasn't changed.
 */
export const stopRecords = (world: World, ride: Ride) =>
  ride.stops.map((stop, index) => ({
    ...stopRecord(stop, index),
    ...stopWaitFields(ride.town, stop.wait, world.clock.now()),
  }));

function stopRecord(stop: RideStop, index: number) {
  // Numbering starts at 1 and follows the place in the ride's list. A stop keeps its number when
  // an earlier one is completed or cancelled, because such stops stay in the list with a new
  // status.
  return {
    id: stop.id,
    stop_index: index + 1,
    status: stop.status,
    created_by_actor_type: 'passenger',
    passenger_add_stop_truth: stop.addedByPassenger,
    lat: stop.lat,
    lon: stop.lon,
    label: stop.label,
    address: stop.address,
  };
}
