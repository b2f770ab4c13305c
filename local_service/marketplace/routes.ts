/*
 * Mounts the marketplace's HTTP interface by running an ordered list of registration functions
 * against one Fastify app and one world. The functions share a signature and return nothing, so
 * whatever passes between subjects goes through the app or the world rather than through this
 * list. Position in the list carries meaning: the readbacks must come before the subjects whose
 * answers they keep, and fulfilment before those that play a part in an order. A new subject takes
 * effect once it is added to the list, at a place that respects both rules.
 */
import type { FastifyInstance } from 'fastify';
import type { World } from '../world';
import { registerBaskets } from './baskets/basket_routes';
import { registerBusinesses } from './business/business_routes';
import { registerParticipations } from './business/drafts/participations';
import { registerPlaceRequests } from './business/drafts/place_requests';
import { registerProfileDrafts } from './business/drafts/profile_drafts';
import { registerFulfilment } from './business/fulfilment/fulfilment_routes';
import { registerMembers } from './business/member_routes';
import { registerOffers } from './business/offers/offer_routes';
import { registerPointContacts } from './business/partner/contact_routes';
import { registerPartnerOnboarding } from './business/partner/onboarding_routes';
import { registerPointPayments } from './business/partner/point_payment_routes';
import { registerVenueWorkspace } from './business/partner/venue_routes';
import { registerPreferredShoppers } from './business/preferred_shoppers';
import { registerWorkOffers } from './business/work_offers/work_offer_routes';
import { registerGoods } from './goods/goods_routes';
import { registerChanges } from './ground/changes';
import { registerReadbacks } from './ground/readbacks';
import { registerWorkbenchPeople } from './ground/workbench_people';
import { registerCustody } from './handoff/custody_routes';
import { registerMeeting } from './handoff/meeting_routes';
import { registerHandover } from './handover/handover_routes';
import { registerMarketMaps } from './market_map/market_map_routes';
import { registerOrderLife } from './order_life/order_life_routes';
import { registerRefusals } from './order_life/refusals/refusal_routes';
import { registerOrders } from './orders/order_routes';
import { registerPurchaseLists } from './orders/purchase_lists';
import { registerProfiles } from './profiles/profile_routes';
import { registerShoppers } from './shoppers/shopper_routes';

/** Each answers for one subject, under the full paths that the app calls: "/api/kelvo/…". */
const SUBJECTS: Array<(app: FastifyInstance, world: World) => void> = [
  // First: it keeps the answers of all that follow.
  registerReadbacks,
  registerChanges,
  registerWorkbenchPeople,
  registerMarketMaps,
  registerProfiles,
  registerGoods,
  registerBusinesses,
  registerMembers,
  registerPartnerOnboarding,
  registerPointPayments,
  registerVenueWorkspace,
  registerPointContacts,
  registerPlaceRequests,
  registerProfileDrafts,
  registerParticipations,
  // Before all that plays a part in an order: it says which points a person works.
  registerFulfilment,
  registerWorkOffers,
  registerOffers,
  registerBaskets,
  registerOrders,
  registerPurchaseLists,
  registerShoppers,
  registerOrderLife,
  registerRefusals,
  registerHandover,
  registerMeeting,
  registerCustody,
  registerPreferredShoppers,
];

/**
 * Call it once for an app: Fastify refuses a second route with the same method and path, so a
 * repeated call would throw.
 */
export function registerMarketplace(app: FastifyInstance, world: World): void {
  // Calls go straight to the shared app, not through app.register, so no subject gets an
  // encapsulated context of its own. A throw ends the loop and leaves the later subjects
  // unregistered.
  for (const register of SUBJECTS) register(app, world);
}
