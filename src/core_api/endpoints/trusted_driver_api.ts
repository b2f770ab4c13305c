/*
 * Lists and removes a passenger's trusted drivers, records analytics about them, and handles the
 * options, offer and skip of a pre-ride. The list is read leniently, with a fallback for each
 * known field, whereas replies about a pre-ride must be records or the call rejects. Writes carry
 * their own new key or token in the body, so calling a method again makes a new request. Revisions
 * and generations are passed on from the caller's values and not checked here.
 */
import { z } from 'zod';

import { api, uuidv4 } from '../core_client';
import { type ServerRecord, serverRecord, serverText, serverTextOrEmpty } from '../reply';

export type TrustedDriverRelationship = {
  id: string;
  driver_id: string;
  status: string;
  slot_occupying: boolean;
  /**
   * Null when the reply has no number here; `removeRelationship` accepts that null and sends it
   * on.
   */
  relationship_revision: number | null;
  last_confirmed_ride_at: string | null;
  profile: Record<string, unknown> | null;
  [field: string]: unknown;
};

export type TrustedDriverRelationshipList = {
  locked: boolean;
  /** Null when the reply lists none, which is a failure and not an empty list. */
  items: TrustedDriverRelationship[] | null;
  country_code: string | null;
  city_id: string | null;
  [field: string]: unknown;
};

/**
 * Turns an absent text into null, so that the field is always there as the exported types promise.
 */
const nullable = serverText.transform((value) => value ?? null);

/**
 * Fields fall back one by one, so a bad value doesn't cost the whole entry: a `slot_occupying` of
 * `'yes'` reads as false and the rest is kept. Fields not named here pass through unchanged.
 */
const relationship = z.looseObject({
  id: serverTextOrEmpty,
  driver_id: serverTextOrEmpty,
  status: serverTextOrEmpty,
  slot_occupying: z.boolean().catch(false),
  relationship_revision: z.number().nullable().catch(null),
  last_confirmed_ride_at: nullable,
  profile: serverRecord.nullable().catch(null),
});

/**
 * An entry that isn't an object spoils the whole array: `[{}, 5]` gives null `items`, whereas `[]`
 * stays an empty list.
 */
const relationshipList = z.looseObject({
  locked: z.boolean().catch(false),
  items: z.array(relationship).nullable().catch(null),
  country_code: nullable,
  city_id: nullable,
});

export type TrustedDriverBinding = {
  pre_ride_id: string;
  route_version?: unknown;
  pickup_location_proof_version?: unknown;
  country_context_version?: unknown;
  city_context_version?: unknown;
  payment_method_revision?: unknown;
  request_epoch?: unknown;
};

export type TrustedDriverOfferOption = {
  relationship_id: string;
  driver_id: string;
  option_quote_token: string;
  relationship_revision?: unknown;
  preference_revision?: unknown;
};

/**
 * Only these details are sent; any other property of the object passed in is left out.
 */
const ANALYTICS_DETAILS = [
  'country_code',
  'city_id',
  'vehicle_class',
  'airport_code',
  'currency_code',
  'free_busy',
  'payment_method',
  'policy_revision',
] as const;
export type TrustedDriverAnalyticsDetails = Partial<Record<(typeof ANALYTICS_DETAILS)[number], unknown>>;

const drivers = '/passengers/me/trusted-drivers';
const preRide = (id: string) => `/passengers/pre-rides/${encodeURIComponent(id)}`;

/**
 * The key is added after the body's own fields, so it can't be replaced by one of them. A reply
 * that isn't a record throws, even though the server has already handled the request.
 */
const post = async (path: string, body: object): Promise<ServerRecord> =>
  serverRecord.parse((await api.post(path, { ...body, idempotency_key: uuidv4() })).data);

export const trustedDriverAPI = {
  async listRelationships(country_code: string, city_id: string): Promise<TrustedDriverRelationshipList> {
    const { data } = await api.get(drivers, { params: { country_code, city_id } });
    // A reply that isn't an object gives the same null `items` as one without a list, so callers
    // have a single failure to check for. A failed request still rejects.
    return relationshipList.safeParse(data).data ?? { locked: false, items: null, country_code: null, city_id: null };
  },

  async removeRelationship(id: string, expected_relationship_revision: number | null): Promise<unknown> {
    // The client's `delete` takes no body argument, so the body travels as `data` in its settings.
    const data = { expected_relationship_revision, idempotency_key: uuidv4() };
    return (await api.delete(`${drivers}/${encodeURIComponent(id)}`, { data })).data;
  },

  // Each listed detail is sent on every call, as null when it is absent or empty.
  async recordAnalytics(event_name: string, details: TrustedDriverAnalyticsDetails = {}): Promise<void> {
    await api.post('/passengers/me/trusted-driver-analytics', {
      event_name,
      event_token: `td-analytics:${event_name}:${uuidv4()}`,
      ...Object.fromEntries(ANALYTICS_DETAILS.map((name) => [name, details[name] || null])),
    });
  },

  quoteOptions(binding: TrustedDriverBinding, vehicle_class: string): Promise<ServerRecord> {
    // The id goes into the path and the versions are named one by one, so extra properties on the
    // binding never reach the body.
    const { pre_ride_id, ...versions } = binding;
    return post(`${preRide(pre_ride_id)}/trusted-driver-options`, {
      vehicle_class,
      route_version: versions.route_version,
      pickup_location_proof_version: versions.pickup_location_proof_version,
      country_context_version: versions.country_context_version,
      city_context_version: versions.city_context_version,
      payment_method_revision: versions.payment_method_revision,
      request_epoch: versions.request_epoch,
    });
  },

  sendOffer(
    preRideId: string,
    expected_options_generation: number,
    option: TrustedDriverOfferOption,
  ): Promise<ServerRecord> {
    // The option's revisions are sent under `expected_` names; one that is undefined drops out of
    // the JSON body.
    return post(`${preRide(preRideId)}/trusted-driver-offers`, {
      relationship_id: option.relationship_id,
      driver_id: option.driver_id,
      option_quote_token: option.option_quote_token,
      expected_options_generation,
      expected_relationship_revision: option.relationship_revision,
      expected_preference_revision: option.preference_revision,
    });
  },

  async getOfferState(preRideId: string): Promise<ServerRecord> {
    return serverRecord.parse((await api.get(`${preRide(preRideId)}/trusted-driver-offer`)).data);
  },

  skip(preRideId: string, expected_assignment_generation: unknown): Promise<ServerRecord> {
    return post(`${preRide(preRideId)}/trusted-driver-skip`, { expected_assignment_generation });
  },
};
