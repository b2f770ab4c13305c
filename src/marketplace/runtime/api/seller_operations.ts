/*
 * Gives the seller's side of the app its server calls, from businesses, members and onboarding to
 * offers, fulfilment, codes and imports. The helpers decide what follows the identifiers: `list`
 * takes an optional query record, `write` and `put` a body, and `read` nothing more here. Writes
 * pass through `runtime.mutate`, which journals them, while `resolveScan` sends a body through
 * `runtime.query` and `importFile` hands its file to `runtime.uploadFile`. A read and a write may
 * share one path and differ only in method, as `businessMembers` and `inviteMember` do.
 */
import type { LocalFile } from '../core/scope';
import { list, operation, put, query, read, write } from './operation';

/**
 * Defaults are not merged with what the caller gives. `sellerOffers` for `b1` alone asks with
 * limit 20 and offset 0, but with `{ offset: 20 }` it sends no limit, so a caller who turns pages
 * must repeat it. A list without defaults sends no query unless given one. In `fulfill` the action
 * may hold a slash and fill two segments, while a slash in the `{step}` of `onboardingStep` is
 * encoded and stays in one. A new `write` or `put` must be known to a readback family or be added
 * to `NOT_LOOKED_UP`, or the operations test fails.
 */
export const sellerOperations = {
  // Businesses and memberships
  businesses: list('/businesses'),
  memberships: read('/memberships'),
  business: read('/businesses/{business_id}'),
  createBusiness: write('/businesses'),
  acceptMembership: write('/memberships/{membership_id}/accept'),
  points: list('/businesses/{business_id}/trading-points'),

  // Places in markets and market placements
  marketPlaces: list('/businesses/{business_id}/markets/{market_id}/available-places'),
  placeRequests: list('/businesses/{business_id}/market-place-requests', { limit: 20 }),
  placeRequest: read('/businesses/{business_id}/market-place-requests/{request_id}'),
  placeRequestHistory: list('/businesses/{business_id}/market-place-requests/{request_id}/revisions', { limit: 20 }),
  savePlaceRequest: put('/businesses/{business_id}/market-place-requests/{request_id}/draft'),
  submitPlaceRequest: write('/businesses/{business_id}/market-place-requests/{request_id}/submit'),
  withdrawPlaceRequest: write('/businesses/{business_id}/market-place-requests/{request_id}/withdraw'),
  marketParticipations: list('/businesses/{business_id}/market-participations', { limit: 20 }),
  marketAssociatedPlaces: list('/businesses/{business_id}/market-participations/available-places'),
  marketParticipation: read('/businesses/{business_id}/market-participations/{participation_id}'),
  marketPlacementHistory: list('/businesses/{business_id}/market-participations/{participation_id}/revisions', {
    limit: 20,
  }),
  saveMarketPlacement: put('/businesses/{business_id}/market-participations/{participation_id}/draft'),
  submitMarketPlacement: write('/businesses/{business_id}/market-participations/{participation_id}/submit'),

  // Members
  businessMembers: list('/businesses/{business_id}/members'),
  inviteMember: write('/businesses/{business_id}/members'),
  updateMember: put('/businesses/{business_id}/members/{member_id}'),
  revokeMember: write('/businesses/{business_id}/members/{member_id}/revoke'),
  memberHistory: read('/businesses/{business_id}/members/{member_id}/revisions'),
  grantFacilities: list('/businesses/{business_id}/members/facility-options', { limit: 20 }),

  // Onboarding of a venue
  onboarding: read('/businesses/{business_id}/venues/{venue_id}/onboarding'),
  onboardingStep: put('/businesses/{business_id}/venues/{venue_id}/onboarding/steps/{step}'),
  onboardingSubmit: write('/businesses/{business_id}/venues/{venue_id}/onboarding/submit'),
  onboardingDocument: write('/businesses/{business_id}/venues/{venue_id}/onboarding/documents'),

  // Facts of a trading point
  sellerPreferredZemra: list('/businesses/{business_id}/points/{point_id}/preferred-zemra'),
  setSellerPreferredZemra: put('/businesses/{business_id}/points/{point_id}/preferred-zemra/{driver_id}'),
  receivingInstructions: read('/businesses/{business_id}/points/{point_id}/receiving-instructions'),
  configureReceiving: put('/businesses/{business_id}/points/{point_id}/receiving-instructions'),
  sellerSubscription: read('/businesses/{business_id}/points/{point_id}/subscription'),
  venueWorkspace: read('/businesses/{business_id}/points/{point_id}/venue-workspace'),
  venueCapabilities: read('/businesses/{business_id}/points/{point_id}/payment-capabilities'),
  declareVenueCapabilities: put('/businesses/{business_id}/points/{point_id}/payment-capabilities'),
  proposeVenueCorrection: write('/businesses/{business_id}/points/{point_id}/venue-corrections'),
  courierPickingPermission: read('/courier/businesses/{business_id}/points/{point_id}/picking-permission'),
  setCourierPickingPermission: put('/courier/businesses/{business_id}/points/{point_id}/picking-permission'),

  // The seller's offers
  sellerOffers: list('/businesses/{business_id}/offers', { limit: 20, offset: 0 }),
  sellerOffer: read('/businesses/{business_id}/offers/{offer_id}'),
  sellerOfferHistory: read('/businesses/{business_id}/offers/{offer_id}/revisions'),
  sellerPreview: read('/businesses/{business_id}/offers/{offer_id}/preview'),
  createOffer: write('/businesses/{business_id}/offers'),
  updateOffer: put('/businesses/{business_id}/offers/{offer_id}'),
  duplicateOffer: write('/businesses/{business_id}/offers/{offer_id}/duplicate'),
  supplementalPhoto: write('/businesses/{business_id}/offers/{offer_id}/supplemental-photo'),
  resubmitOffer: write('/businesses/{business_id}/offers/{offer_id}/resubmit'),
  offerState: write('/businesses/{business_id}/offers/{offer_id}/state'),
  freshness: write('/businesses/{business_id}/offers/{offer_id}/freshness'),
  primaryPhoto: write('/businesses/{business_id}/offers/{offer_id}/primary-photo'),
  bindInitialOfferPlace: write('/businesses/{business_id}/offers/{offer_id}/initial-place'),

  // Order portions, fulfilment and the seller's payment workspace
  portions: list('/businesses/{business_id}/fulfillment-portions'),
  fulfillment: read('/businesses/{business_id}/portions/{portion_id}/fulfillment'),
  fulfillmentHistory: read('/businesses/{business_id}/portions/{portion_id}/fulfillment/history'),
  fulfill: write('/businesses/{business_id}/portions/{portion_id}/fulfillment/{action}'),
  sellerReoffer: write('/businesses/{business_id}/portions/{portion_id}/seller-work-offers'),
  employeeOffer: write('/businesses/{business_id}/portions/{portion_id}/merchant-staff-offers'),
  sellerPaymentWorkspace: read('/businesses/{business_id}/orders/{order_id}/payment-workspace'),
  sellerPaymentAction: write('/businesses/{business_id}/orders/{order_id}/payment-workspace/{action}'),

  // Business profile drafts
  profileDrafts: list('/businesses/{business_id}/profile-drafts', { limit: 20 }),
  profileDraft: read('/businesses/{business_id}/profile-drafts/{draft_id}'),
  profileDraftHistory: list('/businesses/{business_id}/profile-drafts/{draft_id}/revisions', { limit: 20 }),
  saveProfileDraft: put('/businesses/{business_id}/profile-drafts/{draft_id}/draft'),
  applyProfileDraft: write('/businesses/{business_id}/profile-drafts/{draft_id}/apply'),
  withdrawProfileDraft: write('/businesses/{business_id}/profile-drafts/{draft_id}/withdraw'),

  // Product codes
  registerCode: write('/businesses/{business_id}/codes'),
  registerPack: write('/businesses/{business_id}/codes/packs/register'),
  retireCode: write('/businesses/{business_id}/codes/{code_id}/retire'),
  approveCode: write('/businesses/{business_id}/codes/{code_id}/approve'),
  codeProposals: list('/businesses/{business_id}/codes/proposals'),

  // File imports
  importFile: operation('/businesses/{business_id}/imports', (runtime, path, options: object, file: LocalFile) =>
    runtime.uploadFile(path, options, file),
  ),
  importJob: list('/businesses/{business_id}/imports/{import_id}', { after: 1, limit: 30 }),
  importJobs: list('/businesses/{business_id}/imports', { limit: 30 }),
  importDecision: put('/businesses/{business_id}/imports/{import_id}/rows/{row_id}'),
  importCommit: write('/businesses/{business_id}/imports/{import_id}/commit'),
  importCancel: write('/businesses/{business_id}/imports/{import_id}/cancel'),

  // Operations context and scanner
  operationsContext: read('/businesses/{business_id}/operations/context'),
  configureModules: put('/businesses/{business_id}/operations/modules'),
  resolveScan: query('/businesses/{business_id}/scanner/resolve'),
};
