// Every write names the server state on which the person decided; the server refuses it once that state has moved on.
import { type Fields, fieldsOf, listOf } from '../../../toolkit/lenient_values';

export const reason = 'DEVICE_APP_DIRECT_READY';

export type MutationBinding = { reason: string; [field: string]: unknown };

/**
 * Zero and false pass, because a revision or generation of 0 is a real state. Undefined, null and
 * the empty string throw, so a binding with such a gap is not built and no write can start from
 * it.
 */
export function required<Value>(value: Value): NonNullable<Value> {
  if (value === undefined || value === null || value === '') throw new Error('KELVO_CURRENT_BINDING_REQUIRED');
  return value;
}

/**
 * A missing parent fails in the same way as a missing field: `pickupBinding` passes a gate that
 * may be undefined and relies on the throw here.
 */
const part = (read: unknown, name: string) => required(fieldsOf(read)[name]);

/**
 * Drops falsy values, and so 0 as well, unlike `required`. It suits fields that a write may go
 * without: { context_generation: 0, business_id: 'b' } becomes { business_id: 'b' }.
 */
const whenSet = (fields: Fields): Fields => Object.fromEntries(Object.entries(fields).filter(([, value]) => value));

export const basketBinding = (basket: unknown): MutationBinding => ({
  reason,
  context_generation: part(basket, 'context_generation'),
  expected_revision: part(basket, 'current_revision'),
});

export const fulfillmentBinding = (portion: unknown): MutationBinding => ({
  reason,
  order_revision: part(portion, 'order_revision'),
  expected_revision: part(fieldsOf(portion).fulfillment, 'current_revision'),
});

/**
 * The context generation comes from the caller, not from the delivery, and is demanded here,
 * whereas the pickup and participant bindings leave it out when it isn't set.
 */
export const deliveryBinding = (delivery: unknown, contextGeneration: unknown): MutationBinding => ({
  reason,
  context_generation: required(contextGeneration),
  order_revision: part(delivery, 'order_revision'),
  assignment_generation: part(delivery, 'assignment_generation'),
  binding_sha256: part(delivery, 'binding_sha256'),
  mission_id: part(delivery, 'mission_id'),
  expected_revision: part(delivery, 'revision'),
  route_generation: part(delivery, 'route_generation'),
});

export function pickupBinding(
  pickup: unknown,
  portionId: string,
  contextGeneration?: number | null,
  businessId?: string | null,
): MutationBinding {
  // A pickup can hold gates for several portions, and the revision and hash must come from the
  // gate of this one. Without a matching gate the binding throws; it never borrows another
  // portion's.
  const gate = listOf(fieldsOf(pickup).payment_gates).find((each) => fieldsOf(each).portion_id === portionId);
  return {
    reason,
    assignment_generation: part(pickup, 'assignment_generation'),
    order_revision: part(pickup, 'order_revision'),
    ready_revision: part(gate, 'ready_revision'),
    mission_revision: part(pickup, 'mission_revision'),
    stop_id: part(pickup, 'current_stop_id'),
    plan_revision: part(pickup, 'plan_revision'),
    payment_gate_sha256: part(gate, 'payment_gate_sha256'),
    portion_id: portionId,
    ...whenSet({ context_generation: contextGeneration, business_id: businessId }),
  };
}

/**
 * The three revisions come from three separate reads, so each must be handed in as it was when the
 * person decided. Context, business and portion are added when they are set.
 */
export const participantBinding = (
  assignment: unknown,
  order: unknown,
  plan: unknown,
  contextGeneration?: number | null,
  businessId?: string | null,
  portionId?: string | null,
): MutationBinding => ({
  reason,
  assignment_generation: part(assignment, 'generation'),
  order_revision: part(order, 'current_revision'),
  plan_id: part(plan, 'id'),
  plan_revision: part(plan, 'current_revision'),
  ...whenSet({ context_generation: contextGeneration, business_id: businessId, portion_id: portionId }),
});

export function planBinding(order: unknown, _plan: unknown, route: unknown): MutationBinding {
  const { data, fulfillment, current_revision } = fieldsOf(order);
  // The agreement, the portions, the settlement and the context generation must be there, or this
  // throws. The fields inside the agreement and the route are copied as they were read.
  const agreement = fieldsOf(part(data, 'service_agreement'));
  // Each portion's revision goes under its id: portions a at 3 and b at 5 give { a: 3, b: 5 }. An
  // empty list passes and gives an empty object.
  const portions = listOf(part(fulfillment, 'portions')).map(fieldsOf);
  const { a_route, id, revision, payer_country } = fieldsOf(route);
  return {
    reason,
    context_generation: part(order, 'context_generation'),
    order_revision: current_revision,
    quote_id: agreement.quote_id,
    quote_revision: agreement.quote_revision,
    seller_ready_generations: Object.fromEntries(portions.map((portion) => [portion.id, portion.revision])),
    family: fieldsOf(part(data, 'settlement')).family,
    a_route,
    route_id: id,
    route_revision: revision,
    payer_country,
  };
}

/** The delivery form as it is typed. */
export type DestinationForm = {
  address: string;
  instructions: string;
  lat: string;
  lon: string;
  floor: string;
  suitable_working_elevator: boolean;
  required_stair_trips: string;
  saved_address_id?: string;
  destination?: unknown;
};

/**
 * Floor and stair trips are typed as text and sent as numbers, so '2' goes as 2 and a blank as 0.
 * Latitude and longitude stay the text that was typed.
 */
export const quoteDestination = (form: DestinationForm, countryCode: unknown, cityId: unknown): Fields => ({
  country_code: countryCode,
  city_id: cityId,
  address: form.address,
  instructions: form.instructions,
  lat: form.lat,
  lon: form.lon,
  floor: Number(form.floor),
  suitable_working_elevator: form.suitable_working_elevator,
  required_stair_trips: Number(form.required_stair_trips),
  ...whenSet({ saved_address_id: form.saved_address_id, destination: form.destination }),
});

/**
 * These are compared as text. The elevator is left out because it is a boolean, which
 * `quoteDraftMatches` compares strictly.
 */
const PRICED_FIELDS = ['address', 'instructions', 'lat', 'lon', 'floor', 'required_stair_trips'] as const;

/** Whether the form still holds the destination that the quote was priced for. */
export function quoteDraftMatches(form: DestinationForm, quote: unknown): boolean {
  const { destination } = fieldsOf(fieldsOf(fieldsOf(quote).data).truth);
  const priced = fieldsOf(destination);
  // Text comparison lets a typed '41.3' match a priced 41.3, and an empty field match null. It is
  // literal too: '41.30' doesn't match 41.3. A quote without a destination never matches.
  return (
    Boolean(destination) &&
    PRICED_FIELDS.every((name) => String(form[name] ?? '') === String(priced[name] ?? '')) &&
    form.suitable_working_elevator === priced.suitable_working_elevator
  );
}
