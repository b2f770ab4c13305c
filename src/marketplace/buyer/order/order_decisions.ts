import {
  deliveryBinding,
  participantBinding,
  planBinding,
  quoteDestination,
  reason,
  required,
} from '../../ui_kit/format/bindings';
import { orderBucket } from '../../ui_kit/format/order_presentation';
import type { DestinationEntry } from '../checkout/destination';
import type { Delivery, FollowedOrder, PaymentAttempt, PlanRead, QuotedDestination, ServiceQuote } from './order_reads';

export const isPickup = (order: { data: { receipt_method?: string | null } }): boolean =>
  order.data.receipt_method === 'BUYER_PICKUP';

export const ordererPays = (order: FollowedOrder): boolean => order.data.payer_kind !== 'RECIPIENT';

export const isAcceptable = (quote: ServiceQuote): boolean =>
  quote.validity_status === 'CURRENT_UNACCEPTED_REVALIDATION_REQUIRED';

export const awaitsCourier = (order: FollowedOrder): boolean =>
  orderBucket(order) !== 'cancelled' &&
  !order.assignment_reference &&
  order.courier_search?.state !== 'COMPLETED' &&
  order.delivery_summary?.assignment_state !== 'COMPLETED';

export const canRequestCourier = (order: FollowedOrder, plan: PlanRead | null): boolean =>
  awaitsCourier(order) && plan?.readiness?.state === 'PREASSIGNMENT_MODE_READY';

/** The first list that is present counts, even when it is empty. */
export const planBlockers = (read: PlanRead | null): readonly string[] =>
  read?.blockers ?? read?.readiness?.blockers ?? read?.plan?.blockers ?? [];

export const isPaymentPaused = (blockers: readonly string[]): boolean =>
  blockers.includes('PAYMENT_ROUTE_REVISION_STALE');

/** From the handoff on, the receipt takes the place of the order's summary. */
export const isAtReceipt = (order: FollowedOrder, delivery: Delivery | null): boolean =>
  Boolean(order.assignment_reference) &&
  delivery?.protocol_revision === 2 &&
  ['HANDOFF_PENDING', 'DELIVERED'].includes(delivery.physical_delivery_state ?? '');

export const withQuotedDestination = (form: DestinationEntry, quoted: QuotedDestination): DestinationEntry => ({
  ...form,
  address: quoted.address ?? '',
  instructions: quoted.instructions ?? '',
  lat: String(quoted.lat ?? ''),
  lon: String(quoted.lon ?? ''),
  floor: String(quoted.floor ?? ''),
  suitable_working_elevator: quoted.suitable_working_elevator === true,
  required_stair_trips: String(quoted.required_stair_trips ?? ''),
});

const about = (order: FollowedOrder) => ({ reason, context_generation: required(order.context_generation) });

export const quoteBody = (order: FollowedOrder, quotes: readonly ServiceQuote[], form: DestinationEntry) => ({
  ...about(order),
  expected_order_revision: order.current_revision,
  expected_service_generation: quotes[0]?.generation ?? 0,
  destination: quoteDestination(form, order.data.delivery?.country_code, order.data.delivery?.city_id),
});

export const acceptQuoteBody = (order: FollowedOrder, quote: ServiceQuote) => ({
  ...about(order),
  expected_order_revision: order.current_revision,
  quote_id: quote.id,
  quote_revision: 1,
  service_generation: quote.generation,
  consent: true,
});

export function planConsentBody(order: FollowedOrder, read: PlanRead) {
  const plan = required(read.plan);
  const route = required(read.available_routes.find(({ id }) => id === plan.data?.route_id));
  const { family, a_route, route_id, route_revision, payer_country, ...terms } = planBinding(order, read, route);
  return {
    ...terms,
    plan_id: plan.id,
    expected_plan_revision: plan.current_revision,
    consent: true,
    terms_version: 'KELVO_PREASSIGNMENT_PLAN_V1',
  };
}

export const courierSearchBody = (order: FollowedOrder) => ({
  ...about(order),
  order_revision: order.current_revision,
  expected_search_id: order.courier_search?.request_token || null,
});

export const paymentBase = (order: FollowedOrder, read: PlanRead | null, portionId?: string | null) =>
  participantBinding(order.assignment_reference, order, read?.plan, order.context_generation, null, portionId);

export const canHandCash = (order: FollowedOrder, card: PaymentAttempt): boolean =>
  ordererPays(order) && card.state === 'CASH_DUE' && card.repeat_payment_allowed === true;

export function buyerCashBinding(order: FollowedOrder, delivery: Delivery, card: PaymentAttempt) {
  const { attempt_id, revision } = card;
  const isCurrent =
    delivery.order_revision === order.current_revision &&
    delivery.assignment_generation === order.assignment_reference?.generation &&
    delivery.financial?.cash_workspace?.cards.some(
      (held) => held.attempt_id === attempt_id && held.revision === revision,
    );
  if (!isCurrent || !canHandCash(order, card)) throw new Error('KELVO_CASH_RECONCILIATION_REQUIRED');
  return { ...deliveryBinding(delivery, order.context_generation), attempt_id, attempt_revision: revision };
}
