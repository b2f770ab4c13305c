/*
 * Turns the state of an order into the fields that the buyer's app reads. Nothing is stored here:
 * both exported functions work out their answer from `life` on each call, using the payment, quote
 * and recipient modules for their parts. The courier search and the assignment are told through
 * one derived state, so that they agree with each other.
 */
import { quoteData } from './agreement/quotes';
import { isPrepared, type OrderLife } from './life';
import { transferWorkspace } from './money/transfer_workspace';
import { preparationBlockers, rolesOf } from './recipient/roles';

/**
 * A delivered assignment outweighs whatever the search last said; without any search the answer is
 * NOT_REQUESTED.
 */
function searchState({ search, assignment }: OrderLife): string {
  return assignment?.state === 'DELIVERED' ? 'COMPLETED' : (search?.state ?? 'NOT_REQUESTED');
}

/** The fields of the buyer's order that move after its goods were agreed. */
export function orderProgress(life: OrderLife) {
  const { assignment, search, portions } = life;
  const state = searchState(life);
  // Cancellation outweighs completion in `status`. The check for at least one portion is needed
  // because `every` is true for an empty list. Waiting for one courier's personal answer is told
  // as SEARCHING in the delivery summary, while `courier_search` keeps the exact state.
  return {
    current_revision: life.revision,
    status: life.cancelled ? 'CANCELLED' : state === 'COMPLETED' ? 'COMPLETED' : 'GOODS_AGREEMENT_CONFIRMED',
    recipient_roles: rolesOf(life),
    fulfillment: {
      portions: portions.map(({ id, revision, status }) => ({ id, revision, status })),
      all_current_active_registered_portions_ready: portions.length > 0 && portions.every(isPrepared),
      blockers: preparationBlockers(life),
    },
    fulfillment_methods: portions.map(({ id }) => ({ portion_id: id, method: 'SELLER_PREPARES' })),
    payment_workspace: transferWorkspace(life),
    courier_search: { state, request_token: search?.token ?? null, selected_courier_id: search?.chosen?.id ?? null },
    assignment_reference: assignment && {
      id: assignment.id,
      generation: assignment.generation,
      state: state === 'COMPLETED' ? 'COMPLETED' : 'ACCEPTED',
      display_name: assignment.courier.name,
    },
    delivery_summary: {
      assignment_state: state === 'PERSONAL_WAITING' ? 'SEARCHING' : state,
      physical_delivery_state: assignment?.state ?? null,
    },
    pickup_closure: { market_departure_executed: assignment !== null && assignment.state !== 'PREPARING' },
  };
}

/** The same for the order's `data`. */
export function orderDataProgress(life: OrderLife) {
  const { agreement } = life;
  return {
    service_agreement: agreement && {
      buyer_id: life.buyerId,
      consent: true,
      quote_id: agreement.quote.id,
      quote_revision: 1,
      accepted_at: agreement.acceptedAt,
      quote: quoteData(life, agreement.quote),
    },
  };
}
