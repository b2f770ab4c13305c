/*
 * Holds the buyer's side of the marketplace as a table: basket, order and payment, recipient,
 * purchase lists, pickup, couriers and market shoppers. Plain entries are a path template with a
 * helper. Where the arguments need shaping, a small function turns them into query parameters, or
 * an `operation` callback picks the runtime call itself. The table keeps no state, and the runtime
 * arrives as the first argument when createKelvoAPI binds the entries. It is spread first in
 * OPERATIONS, so an equal name in a later table would win over one here.
 */
import type { QueryRecord } from '../core/scope';
import { list, operation, put, query, read, write } from './operation';

/**
 * routePreview sends a query when it has a body and a plain read without one. planAction posts
 * 'create' to the plan's own path, while 'consent' becomes
 * `/orders/{order_id}/payment-plan/consent` with the order filled in. orderPeople returns no
 * parameters at all for a missing or empty `after`, so the first page is asked for without a
 * cursor. zemraProfiles spreads `params` after venue_id: a caller who passes `{ offset: 20 }`
 * loses the default limit of 20, and a venue_id inside `params` would replace the argument.
 * trustedCouriers takes both of its values as optional query parameters, in that order.
 */
export const buyerOperations = {
  // Basket
  basket: read('/basket'),
  context: write('/basket/context'),
  basketById: read('/baskets/{basket_id}'),
  add: write('/baskets/{basket_id}/lines'),
  addSource: write('/baskets/{basket_id}/sourced-lines'),
  quantity: put('/baskets/{basket_id}/lines/{line_id}'),
  remove: write('/baskets/{basket_id}/lines/{line_id}/remove'),
  basketAction: write('/baskets/{basket_id}/{action}'),
  routePreview: operation('/baskets/{basket_id}/route-preview', (runtime, path, body?: object) =>
    body ? runtime.query(path, body) : runtime.read(path),
  ),

  // Orders, quotes and payment
  order: read('/orders/{order_id}'),
  orders: list('/orders', { limit: 20, offset: 0 }),
  expenses: read('/orders/{order_id}/expenses'),
  expenseHistory: list('/expense-history', { limit: 20, offset: 0 }),
  orderMap: read('/orders/{order_id}/commerce-map'),
  quotes: list('/orders/{order_id}/service-quotes'),
  quote: write('/orders/{order_id}/service-quotes'),
  acceptQuote: write('/orders/{order_id}/service-quotes/accept'),
  plan: list('/orders/{order_id}/payment-plan'),
  planAction: operation(
    '/orders/{order_id}/payment-plan',
    (runtime, path, action: 'create' | 'consent' | 'evidence', body: object) =>
      runtime.mutate(action === 'create' ? path : `${path}/${action}`, body),
  ),
  paymentWorkspace: list('/orders/{order_id}/payment-workspace'),
  paymentSent: write('/orders/{order_id}/payment-workspace/sent'),

  // Recipient other than the buyer
  recipient: read('/orders/{order_id}/recipient'),
  recipientIssue: write('/orders/{order_id}/recipient/challenges'),
  recipientInbox: read('/orders/{order_id}/recipient/dev-inbox/{challenge_id}'),
  recipientDecision: write('/recipient-challenges/{challenge_id}/decision'),

  // Purchase lists
  procurementLists: read('/procurement-lists', (after?: string | null) => ({ after, limit: 20 })),
  procurementList: read('/procurement-lists/{list_id}'),
  saveProcurement: write('/procurement-lists'),
  previewProcurement: query('/procurement-lists/{list_id}/preview'),
  repeatProcurement: write('/procurement-lists/{list_id}/draft'),

  // Personal pickup by the buyer
  buyerPickup: read('/orders/{order_id}/buyer-pickup/{task_id}'),
  buyerPickupAction: write('/orders/{order_id}/buyer-pickup/{task_id}'),
  buyerPickupShow: read('/orders/{order_id}/buyer-pickup/{task_id}/show/{purpose}'),
  buyerPickupEvidence: read('/orders/{order_id}/buyer-pickup/{task_id}/evidence/{evidence_id}'),

  // Couriers of an order
  generate: write('/orders/{order_id}/courier-offers'),
  buyerAssignment: list('/orders/{order_id}/courier-assignment'),
  a1Instructions: list('/orders/{order_id}/a1-receiving-instructions'),
  trustedCouriers: read('/courier/trusted', (context_generation?: number, order_id?: string) => ({
    context_generation,
    order_id,
  })),
  trustCourier: write('/courier/trusted/{driver_id}'),

  // People of an order and the final delivery code
  orderPeople: read('/protocol/orders/{order_id}/people', (after?: string | null) => (after ? { after } : undefined)),
  orderPersonPortrait: read('/protocol/orders/{order_id}/people/{slot_id}/portrait'),
  finalReceipt: read('/protocol/assignments/{assignment_id}/final', (context_generation?: number) => ({
    context_generation,
  })),
  finalReceiptIssue: write('/protocol/assignments/{assignment_id}/final'),
  finalReceiptShow: read('/protocol/assignments/{assignment_id}/final/show', (context_generation?: number) => ({
    context_generation,
  })),

  // Market shoppers of a venue group
  zemraProfiles: read('/zemra/profiles', (venue_id: string, params: QueryRecord = { limit: 20, offset: 0 }) => ({
    venue_id,
    ...params,
  })),
  zemraSelection: read('/orders/{order_id}/venue-groups/{group_id}/zemra-selection', (driver_id: string) => ({
    driver_id,
  })),
  selectZemra: write('/orders/{order_id}/venue-groups/{group_id}/primary-zemra'),
  zemraCandidate: write('/orders/{order_id}/zemra-candidates/{candidate_id}/{action}'),
  zemraDispatch: read('/orders/{order_id}/venue-groups/{group_id}/zemra-dispatch'),
  zemraDispatchPreview: read('/orders/{order_id}/venue-groups/{group_id}/zemra-dispatch/preview'),
  startZemraDispatch: write('/orders/{order_id}/venue-groups/{group_id}/zemra-dispatch'),
  zemraFeedback: read('/orders/{order_id}/venue-groups/{group_id}/zemra-feedback'),
  trustedZemra: read('/zemra/trusted', (venue_id: string) => ({ venue_id })),
  trustZemra: write('/zemra/trusted/{venue_id}/{driver_id}'),
  reviewZemra: write('/zemra/reviews/{venue_id}/{driver_id}'),

  // Refused and replaced lines
  refusal: list('/orders/{order_id}/refusal-resolution'),
  resolve: write('/orders/{order_id}/refusal-resolution/{case_id}/{action}'),
  refusalEvidence: list('/orders/{order_id}/refusal-resolution/{case_id}/evidence/{evidence_id}'),
  extraWork: write('/orders/{order_id}/refusal-resolution/{case_id}/extra-work/{action}'),
  authorizeReplacementPreparation: write('/orders/{order_id}/refusal-resolution/{case_id}/authorize-preparation'),
};
