/*
 * Turns a passenger's route edit into a priced proposal for a ride that has a driver. `readEdit`
 * checks the edit and describes the fields it would change, `routeEdit` prices the route that
 * results, and the ride takes the fields only when the offer is accepted and `apply` runs.
 */
import { Refusal } from '../../refusal';
import type { Point } from '../../town/countries';
import { fareOf } from '../fares';
import { hasDriver, type Ride, type RideStop } from '../ride';
import { remainingDestinationChanges, remainingStopAdditions } from '../ride_record';
import type { Rides } from '../rides';
import type { Proposal } from './fare_changes';

/** The mutation as the app sends it, of whichever type. */
type Mutation = {
  lat?: number;
  lon?: number;
  address?: string | null;
  label?: string | null;
  to_lat?: number;
  to_lon?: number;
  to_address?: string | null;
  stop_id?: string;
};

const EMPTY_POINT = { stop_id: null, label: null, address: null, latitude: null, longitude: null };

/** Prices another stop, one stop less or another destination. */
export function routeEdit(held: Rides, ride: Ride, type: unknown, mutation: Mutation): Proposal {
  if (!hasDriver(ride)) throw new Refusal(409, { code: 'route_edit_needs_a_driver' });
  const { changed, subject, destination } = readEdit(held, ride, type, mutation);
  // When the reroute brings no new route, the present one is priced and the difference is zero.
  const newFare = fareOf(ride.town, ride.rideClass, held.reroute(ride, changed).route ?? ride.route);
  const { random } = held.world;
  // Only the difference between the two route fares is added, so earlier uplifts survive: a total
  // of 2400 with fares of 2000 before and 2300 after becomes 2700.
  return {
    family: 'ROUTE_QUOTE',
    total: ride.total + newFare - fareOf(ride.town, ride.rideClass, ride.route),
    fields: {
      mutation_type: type,
      mutation_hash: random.hex(64),
      route_hash: random.hex(64),
      mutation_projection: {
        schema: 'passenger_route_mutation_projection_v1',
        mutation_type: type,
        subject: subject ?? EMPTY_POINT,
        destination: destination ?? EMPTY_POINT,
      },
    },
    // Routes again at acceptance with the same `changed`, so an added stop is the very one that
    // was priced.
    apply: () => held.reroute(ride, changed),
  };
}

type Edit = {
  /**
   * Complete new values, not deltas: `stops` is the full list and `destinationChanges` the count
   * after the edit.
   */
  changed: Pick<Partial<Ride>, 'stops' | 'destination' | 'destinationChanges'>;
  subject?: object;
  destination?: object;
};

function readEdit(held: Rides, ride: Ride, type: unknown, mutation: Mutation): Edit {
  switch (type) {
    case 'ADD_STOP': {
      if (remainingStopAdditions(ride) < 1) throw new Refusal(409, { error_code: 'passenger_add_stop_limit_reached' });
      const place = { ...requiredPoint(mutation.lat, mutation.lon), address: mutation.address ?? null };
      const stop = held.stop({ ...place, label: mutation.label ?? null }, true);
      // The projection shows a null id, as the passenger's app sent none for a new stop.
      return { changed: { stops: [...ride.stops, stop] }, subject: projectionPoint({ ...stop, id: null }) };
    }
    case 'REMOVE_STOP': {
      // Only a pending stop can go; one already cancelled is answered as not found.
      const stop = ride.stops.find(({ id, status }) => id === mutation.stop_id && status === 'pending');
      if (!stop) throw new Refusal(404, { code: 'stop_not_found' });
      // The stop keeps its place and is marked cancelled in a new list, leaving the ride's own
      // list untouched while the offer is open.
      const stops = ride.stops.map((other) => (other === stop ? { ...stop, status: 'cancelled' as const } : other));
      return { changed: { stops }, subject: projectionPoint(stop) };
    }
    case 'CHANGE_DESTINATION': {
      if (remainingDestinationChanges(ride) < 1)
        throw new Refusal(409, { error_code: 'passenger_destination_change_limit_reached' });
      const place = { ...requiredPoint(mutation.to_lat, mutation.to_lon), address: mutation.to_address ?? null };
      // The count rises only if the offer is accepted, so a declined quote uses up none of the
      // allowed changes.
      return {
        changed: { destination: place, destinationChanges: ride.destinationChanges + 1 },
        destination: projectionPoint({ ...place, id: null, label: null }),
      };
    }
    default:
      throw new Refusal(422, { code: 'mutation_type_invalid' });
  }
}

function projectionPoint(place: Point & Pick<RideStop, 'label' | 'address'> & { id: string | null }) {
  return {
    stop_id: place.id,
    label: place.label,
    address: place.address,
    latitude: place.lat.toFixed(6),
    longitude: place.lon.toFixed(6),
  };
}

function requiredPoint(lat: unknown, lon: unknown): Point {
  // Checks only that both are numbers, not their range.
  if (typeof lat !== 'number' || typeof lon !== 'number') throw new Refusal(422, { code: 'route_point_invalid' });
  return { lat, lon };
}
