/*
 * Gives couriers, market shoppers and the other parties to a handoff their server calls, from the
 * offer of work to pickup, rendezvous, delivery and payment. Plain entries fill a path and pass on
 * a query or a body. Those that need more shape their arguments first: offers, tasks and the
 * delivery run their read inside `stamped`, and the handoff reads build a query that says who asks
 * and in which context generation. Writes go through `runtime.mutate`, except that
 * `rendezvousPosition` has a runtime method of its own, and `rendezvousGuidance` sends its body as
 * a query.
 */
import type { QueryRecord } from '../core/scope';
import { onAccessOffer, onList, onListOrPage, onTasks, stamped } from './client_clock';
import { andMaybe, list, operation, put, query, read, write } from './operation';

/**
 * Used as the `queryOf` of a read, so its arguments are the ones that follow the identifiers:
 * `protocolPair` called with `a1`, `t1`, `COURIER`, 3 asks with participant COURIER and
 * context_generation 3. A generation of 0 counts as none and becomes undefined, just as when it is
 * left out.
 */
const asParticipant = (participant: string, generation?: number) => ({
  participant,
  context_generation: generation || undefined,
});

/**
 * `stamped` gets a function, not a promise, so the read starts only when `stamped` calls it.
 * `delivery` with `review` true reads `/assignments/a1/delivery/review`, and `navigation` adds its
 * step only when one is named. Where objects are spread, the order matters: the `participant` of
 * `rendezvousAction` and the `purpose` of `sellerPickupShow` come last and win over the same key
 * in the caller's record. `zemraReceiptCode` turns revisions such as `{ p1: 2 }` into the text
 * `{"p1":2}`, because a query value can't nest, and shows the code unless told false.
 */
export const workOperations = {
  // Offers, stamped with the phone's clock
  workOffers: operation('/work-offers', (runtime, path) => stamped(() => runtime.read(path), onListOrPage)),
  courierOffers: operation('/courier/offers', (runtime, path) => stamped(() => runtime.read(path), onListOrPage)),
  competingZemraOffers: operation('/zemra/competing-offers', (runtime, path) =>
    stamped(() => runtime.read(path), onList),
  ),
  zemraTasks: operation('/zemra/tasks', (runtime, path, params: QueryRecord = { limit: 20, offset: 0 }) =>
    stamped(() => runtime.read(path, params), onTasks),
  ),
  delivery: operation(
    '/assignments/{assignment_id}/delivery',
    (runtime, path, params?: QueryRecord, review?: boolean) =>
      stamped(() => runtime.read(review ? `${path}/review` : path, params), onAccessOffer),
  ),

  // Courier
  courier: read('/courier/me'),
  courierContext: put('/courier/context'),
  assignment: read('/courier/assignment'),
  courierHistory: read('/courier/assignments/history'),
  acceptOffer: write('/courier/offers/{offer_id}/accept'),
  declineOffer: write('/courier/offers/{offer_id}/decline'),
  cancel: write('/courier/assignments/{assignment_id}/cancel-before-arrival'),
  navigation: operation(
    '/courier/assignments/{assignment_id}/pickup-navigation',
    (runtime, path, params?: QueryRecord, step?: string) => runtime.read(andMaybe(path, '/{step}', step), params),
  ),
  navigate: write('/courier/assignments/{assignment_id}/pickup-navigation/{action}'),

  // Market shopper
  zemraMe: read('/zemra/me', (venue_id?: string | null) => (venue_id ? { venue_id } : undefined)),
  zemraContext: put('/zemra/context'),
  zemraTask: read('/zemra/tasks/{task_id}'),
  zemraPropose: write('/zemra/tasks/{task_id}/proposals'),
  zemraEta: write('/zemra/tasks/{task_id}/recalculate-eta'),
  zemraSourcing: write('/zemra/tasks/{task_id}/sourcing/{action}'),
  zemraPayments: read('/zemra/tasks/{task_id}/payments'),
  zemraPaymentAction: write('/zemra/tasks/{task_id}/payments/{action}'),

  // Decisions on work offers
  workDecision: write('/work-offers/{offer_id}/{action}'),
  competingZemraDecision: write('/zemra/competing-offers/{offer_id}/{action}'),

  // Handoff protocol: pair codes and portraits
  protocolPair: read('/protocol/assignments/{assignment_id}/tasks/{task_id}/pair', asParticipant),
  protocolPairShow: read('/protocol/assignments/{assignment_id}/tasks/{task_id}/pair/show', asParticipant),
  protocolPairAction: write('/protocol/assignments/{assignment_id}/tasks/{task_id}/pair'),
  protocolPortrait: read(
    '/protocol/assignments/{assignment_id}/tasks/{task_id}/portrait/{subject}',
    (participant: string, generation?: number) => ({ ...asParticipant(participant, generation), size: 128 }),
  ),

  // Pickup, handoff between market shopper and courier, and rendezvous
  pickup: list('/assignments/{assignment_id}/pickup'),
  pickupAction: write('/assignments/{assignment_id}/pickup/{action}'),
  zemraHandoff: write('/assignments/{assignment_id}/pickup/zemra-handoff/{action}'),
  zemraReceiptCode: read(
    '/assignments/{assignment_id}/pickup/zemra-handoff/receipt-code',
    (
      zemra_task_id: string,
      purpose: string,
      generation?: number,
      packageRevisions?: Record<string, number>,
      show: boolean = true,
    ) => ({
      zemra_task_id,
      purpose,
      show,
      context_generation: generation || undefined,
      package_revisions: packageRevisions && JSON.stringify(packageRevisions),
    }),
  ),
  zemraHandoffCurrent: read(
    '/assignments/{assignment_id}/pickup/zemra-handoff/current',
    (zemra_task_id: string, generation?: number) => ({ zemra_task_id, context_generation: generation || undefined }),
  ),
  rendezvous: read('/assignments/{assignment_id}/pickup/rendezvous/{rendezvous_id}', asParticipant),
  rendezvousAction: operation(
    '/assignments/{assignment_id}/pickup/rendezvous/{rendezvous_id}',
    (runtime, path, participant: string, body: object) => runtime.mutate(path, { ...body, participant }),
  ),
  rendezvousPositions: read('/assignments/{assignment_id}/pickup/rendezvous/{rendezvous_id}/positions', asParticipant),
  rendezvousPosition: operation(
    '/assignments/{assignment_id}/pickup/rendezvous/{rendezvous_id}/positions',
    (runtime, path, body: object) => runtime.observeRendezvousPosition(path, body),
  ),
  rendezvousGuidance: query('/assignments/{assignment_id}/pickup/rendezvous/{rendezvous_id}/guidance'),

  // Delivery and payments between participants
  deliver: write('/assignments/{assignment_id}/delivery/actions/{action}'),
  participant: list('/assignments/{assignment_id}/participant-payments'),
  participantAction: write('/assignments/{assignment_id}/participant-payments/{action}'),

  // Pickup at a registered seller
  sellerPickup: list('/protocol/seller-pickups/{portion_id}/{role}/{work_id}'),
  sellerPickupAction: write('/protocol/seller-pickups/{portion_id}/{role}/{work_id}'),
  sellerPickupShow: read(
    '/protocol/seller-pickups/{portion_id}/{role}/{work_id}/show',
    (purpose: string, params?: QueryRecord) => ({ ...params, purpose }),
  ),
  sellerPickupPortrait: list('/protocol/seller-pickups/{portion_id}/{role}/{work_id}/portrait/{subject}'),

  // Tabletop location of the market
  tondariTabletopContext: read('/runtime-tabletop-context'),
  tondariTabletopSelect: write('/runtime-tabletop-location'),
};
