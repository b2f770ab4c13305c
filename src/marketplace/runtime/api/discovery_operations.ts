/*
 * Covers what people look up before they trade, along with the observations market shoppers record
 * and the onboarding of a person. Most entries are templates handled by the shared helpers. The
 * map entries can also be asked on behalf of a business, for which asSeenBy changes the path, and
 * sourceThumbnail is a plain function because its path depends on the kind of source. All of them
 * take the runtime first, since createKelvoAPI binds that argument.
 */
import type { QueryRecord } from '../core/scope';
import type { KelvoRuntime } from '../kelvo_runtime';
import { andMaybe, fill, list, operation, put, query, read, write } from './operation';

/**
 * With a business the path moves under it: `/markets/m1/map-bundle` for business b1 becomes
 * `/businesses/b1/markets/m1/map-bundle`. Without one the path stays as it was.
 */
const asSeenBy = (business: string | null | undefined, path: string) =>
  andMaybe('', '/businesses/{business_id}', business) + path;

/**
 * Keep `runtime` as the first parameter: this function goes into the table as it is, and binding
 * fills that place.
 */
async function sourceThumbnail(
  runtime: KelvoRuntime,
  sourceKind: string,
  subject: string,
  revision: number,
  photo?: string | null,
  purpose?: string | null,
) {
  // Any purpose other than the supplemental one, including none, leads to the primary photo. That
  // form has no place for a photo id, so the id can only travel as a parameter.
  const own =
    purpose === 'SUPPLEMENTAL_PRESENTATION'
      ? '/offers/{offer}/supplemental-photos/{photo}'
      : '/offers/{offer}/primary-photo';
  // Every kind but REGISTERED_SELLER is read as an observation, and `subject` is then an
  // observation's id instead of an offer's.
  const form = sourceKind === 'REGISTERED_SELLER' ? own : '/zemra/observations/{observation}/photo';
  // The photo id is sent only when no purpose is given. Offer o1 with photo p1 and no purpose
  // reads `/offers/o1/primary-photo/thumbnail` with `photo_id` p1; the supplemental purpose names
  // p1 in the path instead and leaves the parameter undefined.
  return runtime.read(`${fill(form, [subject, photo])}/thumbnail`, {
    revision,
    photo_id: purpose ? undefined : photo,
    size: 256,
  });
}

/**
 * zemraObserve covers two writes: without an observation it posts to `/zemra/observations`, and
 * with o1 to `/zemra/observations/o1/refresh`. In marketMapFeatures the business follows `params`,
 * so a caller with a business but no parameters must pass undefined in between. observationHistory
 * starts after revision 0 unless told otherwise and asks for 20 entries at a time.
 */
export const discoveryOperations = {
  // Markets, catalogue, offers and the commerce map
  markets: list('/markets'),
  market: read('/markets/{market_id}'),
  catalog: list('/catalog/{collection}'),
  offers: list('/offers'),
  offer: read('/offers/{offer_id}'),
  quantityPreview: list('/offers/{offer_id}/quantity-preview'),
  sourceThumbnail,
  commerceSearch: operation('/commerce-map/search', (runtime, path, question: object) =>
    runtime.queryLastKnown(path, question, 'BUYER_PUBLIC'),
  ),
  marketSources: query('/commerce-map/market-sources'),
  marketMapBundle: operation('/markets/{market_id}/map-bundle', (runtime, path, business?: string | null) =>
    runtime.read(asSeenBy(business, path)),
  ),
  marketMapFeatures: operation(
    '/markets/{market_id}/map-features',
    (runtime, path, params?: QueryRecord, business?: string | null) => runtime.read(asSeenBy(business, path), params),
  ),
  marketMapGuidance: operation(
    '/markets/{market_id}/map-guidance',
    (runtime, path, body: object, business?: string | null) => runtime.query(asSeenBy(business, path), body),
  ),
  publicLocationRead: query('/markets/{market_id}/location-code/resolve'),
  ownCommercePoints: operation('/commerce-map/own-points', (runtime, path, question: object) =>
    runtime.queryLastKnown(path, question, 'SELLER_OWN_ONLY'),
  ),
  ownCommerceCities: list('/commerce-map/own-cities'),
  zemraSubscription: read('/zemra/subscription', (venue_id: string) => ({ venue_id })),

  // Observations of goods and catalogue proposals by market shoppers
  zemraObservation: read('/zemra/observations/{observation_id}', (venue_id: string) => ({ venue_id })),
  zemraObservations: read('/zemra/observations', (venue_id: string, params?: QueryRecord) => ({ venue_id, ...params })),
  zemraObserve: operation('/zemra/observations', (runtime, path, body: object, observation?: string | null) =>
    runtime.mutate(andMaybe(path, '/{observation_id}/refresh', observation), body),
  ),
  ownObservations: list('/zemra/observations/mine'),
  observationPlaces: list('/zemra/observation-places'),
  observationCategories: read('/zemra/observation-categories', (venue_id: string) => ({ venue_id })),
  observationProducts: list('/zemra/observation-products'),
  observationFacts: write('/zemra/observations/{observation_id}/facts'),
  observationHistory: read('/zemra/observations/{observation_id}/history', (after_revision: number = 0) => ({
    after_revision,
    limit: 20,
  })),
  observationDuplicates: read('/zemra/observations/{observation_id}/duplicates'),
  catalogProposal: write('/zemra/catalog-proposals'),
  catalogProposals: read('/zemra/catalog-proposals', (venue_id: string, after?: string | null) => ({
    venue_id,
    after,
    limit: 20,
  })),

  // Person onboarding
  personOnboarding: read('/onboarding/me'),
  onboardingCountries: read('/onboarding/countries'),
  onboardingCities: list('/onboarding/cities'),
  savePersonProfile: put('/onboarding/profile'),
  issuePhoneChallenge: write('/onboarding/phone/challenges'),
  confirmPhoneChallenge: write('/onboarding/phone/confirm'),
  saveRoleApplication: write('/onboarding/applications'),
  submitRoleApplication: write('/onboarding/applications/{application_id}/submit'),
  uploadPersonEvidence: write('/onboarding/evidence'),
  ownEvidenceThumbnail: read('/onboarding/evidence/{evidence_id}/thumbnail'),
  reuseOwnApprovedPortrait: write('/onboarding/portrait/reuse-own-approved'),
  pointContact: read('/onboarding/businesses/{business_id}/points/{point_id}/contact'),
  savePointContact: put('/onboarding/businesses/{business_id}/points/{point_id}/contact'),
  applicationContexts: read('/application-contexts'),
};
