import { contractFailure } from '../contract_failure';
import { isPassengerFareExactSignedDecimal } from './exact_decimal';
import { fareFields, isPassengerFareUuid, isTrimmedText } from './fare_forms';

export type PassengerRouteMutationType = 'ADD_STOP' | 'REMOVE_STOP' | 'CHANGE_DESTINATION';

/** Coordinates stay the server's decimal text. */
export type PassengerRouteProjectionPoint = {
  stop_id: string | null;
  label: string | null;
  address: string | null;
  latitude: string | null;
  longitude: string | null;
};

export type PassengerRouteMutationProjection = {
  schema: 'passenger_route_mutation_projection_v1';
  mutation_type: PassengerRouteMutationType;
  subject: PassengerRouteProjectionPoint;
  destination: PassengerRouteProjectionPoint;
};

export function isPassengerRouteProjectionPoint(point: unknown): point is PassengerRouteProjectionPoint {
  const { stop_id, label, address, latitude, longitude } = fareFields(point);
  return (
    (stop_id === null || isPassengerFareUuid(stop_id)) &&
    (label === null || isTrimmedText(label, 512)) &&
    (address === null || isTrimmedText(address, 512)) &&
    ((latitude === null && longitude === null) || (isDegrees(latitude, 90) && isDegrees(longitude, 180)))
  );
}

export function isEmptyPassengerRouteProjectionPoint(point: unknown): boolean {
  const { stop_id, label, address, latitude, longitude } = fareFields(point);
  return [stop_id, label, address, latitude, longitude].every((field) => field === null);
}

export function assertPassengerRouteMutationProjection(
  projection: unknown,
  requestedType: PassengerRouteMutationType,
): asserts projection is PassengerRouteMutationProjection {
  const { schema, mutation_type, subject, destination } = fareFields(projection);
  const valid =
    schema === 'passenger_route_mutation_projection_v1' &&
    mutation_type === requestedType &&
    isPassengerRouteProjectionPoint(subject) &&
    isPassengerRouteProjectionPoint(destination) &&
    describesMutation(requestedType, subject, destination);
  if (!valid) throw contractFailure('fare_reconsent_route_identity_mismatch');
}

function describesMutation(
  type: PassengerRouteMutationType,
  subject: PassengerRouteProjectionPoint,
  destination: PassengerRouteProjectionPoint,
): boolean {
  switch (type) {
    case 'ADD_STOP':
      return subject.stop_id === null && subject.latitude !== null && isEmptyPassengerRouteProjectionPoint(destination);
    case 'REMOVE_STOP':
      return (
        subject.stop_id !== null &&
        (subject.label !== null || subject.address !== null || subject.latitude !== null) &&
        isEmptyPassengerRouteProjectionPoint(destination)
      );
    case 'CHANGE_DESTINATION':
      return isEmptyPassengerRouteProjectionPoint(subject) && destination.latitude !== null;
    default:
      return false;
  }
}

function isDegrees(value: unknown, limit: number): boolean {
  return isPassengerFareExactSignedDecimal(value) && Math.abs(Number(value)) <= limit;
}
