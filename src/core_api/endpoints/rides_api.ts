/*
 * Gathers the requests a passenger's app makes about rides, verification, profile and airport
 * zones, and adds the fare-change operations to the same object. Most go through the shared
 * client; photos go through `uploadPhoto`, which reports refusals as a status instead of throwing.
 * Some replies are handed on as they came, while others are parsed first and raise a named error
 * when they can't be read. An order or a cancellation can be looked up afterwards, but only with
 * the key it was sent under.
 */
import { z } from 'zod';
import { api, uuidv4 } from '../core_client';
import { fareChangeOperations } from '../fare/fare_change_api';
import { type PassengerProfileSummary, passengerProfileSummary } from '../passenger_summary';
import { readReply, recordIn, type ServerRecord, serverRecord } from '../reply';
import { type CoreRideCreateResult, isSelectablePaymentMethod, parseCoreRideCreateResult } from '../ride_create_result';
import { sharedRead } from '../shared_read';
import { UUID_PATTERN } from '../uuid';
import { type Ride, readRideRecord, rideList, rideRecord } from './ride';
import { type LocalPhoto, uploadPhoto } from './uploads';

const ridePath = (rideId: string) => `/rides/${encodeURIComponent(rideId)}`;

/**
 * Without a key a new one is made for each call, so calling again counts as another request. A
 * caller who wants to repeat a request or ask about its result has to keep a key and pass it in.
 */
const keyed = (key: string = uuidv4()) => ({ headers: { 'Idempotency-Key': key } });

/**
 * Spaces around the key are removed; anything that is not a UUID with its hyphens throws before a
 * request is made.
 */
function rideCreateKey(key: unknown): string {
  const text = typeof key === 'string' ? key.trim() : '';
  if (!UUID_PATTERN.test(text)) throw new Error('explicit_ride_create_idempotency_key_required');
  return text;
}

/**
 * Missing, null and wrongly typed values all become null: `'1.50'` is not converted, while 0 stays
 * 0.
 */
const number = z
  .number()
  .nullish()
  .catch(null)
  .transform((value) => value ?? null);
/**
 * Only a missing value is replaced, by null; whatever else was sent is kept in its own form.
 */
const asSent = z.unknown().default(null);
/**
 * A numeric id such as 7 becomes `'7'`, but null stays null and doesn't turn into the text
 * `'null'`.
 */
const text = asSent.transform((value) => (value === null ? null : String(value)));

/**
 * Each field has its own fallback, so `{}` still parses, with null throughout. Fields not named
 * here are dropped.
 */
const rideWait = z.object({
  ride_id: text,
  wait_state: asSent,
  now: asSent,
  paid_wait_seconds: number,
  paid_wait_billable_minutes: number,
  paid_wait_fee: number,
  paid_wait_rate_per_full_minute: number,
  paid_wait_fee_cap: number,
  currency: text,
  paid_wait_started_at: text,
});

/**
 * The id is narrowed to a string because `getRideWaitPassenger` fills in the one it was asked for.
 */
export type RideWaitPassenger = z.infer<typeof rideWait> & { ride_id: string };

export const ridesAPI = {
  ...fareChangeOperations,

  /**
   * Orders a ride. Whatever comes of this call, `getRideCreateResult` with the same key says what the server did; a new
   * key would order a second car.
   */
  async createRide(request: { payment_method?: unknown } & object, key: string): Promise<unknown> {
    if (!isSelectablePaymentMethod(request?.payment_method)) {
      throw new Error('explicit_selectable_payment_method_required');
    }
    // The key is checked while the arguments are built, so an unusable one throws before the order
    // leaves.
    const { data } = await api.post('/rides/', request, keyed(rideCreateKey(key)));
    // The ride may come wrapped under `ride`; when it isn't there, the whole reply is returned.
    return recordIn(data, 'ride') ?? data;
  },

  async getRideCreateResult(key: string): Promise<CoreRideCreateResult> {
    const result = parseCoreRideCreateResult((await api.get('/rides/create-result', keyed(rideCreateKey(key)))).data);
    // An unreadable answer must not pass for a known outcome, since the caller decides from the
    // result whether the same key may be used again.
    if (!result) throw new Error('invalid_ride_create_result');
    return result;
  },

  async getRide(rideId: string): Promise<Ride> {
    return readReply(rideRecord, (await api.get(ridePath(rideId))).data, 'ride_record_invalid');
  },

  async getRidePricing(rideId: string): Promise<unknown> {
    return (await api.get(`${ridePath(rideId)}/pricing`)).data;
  },

  async acceptRide({ rideId, expectedVersion }: { rideId: string; expectedVersion: number }): Promise<unknown> {
    const { data } = await api.post(`${ridePath(rideId)}/accept`, { expected_version: expectedVersion }, keyed());
    return recordIn(data, 'ride') ?? data;
  },

  async getRideStops(rideId: string): Promise<ServerRecord & { stops: unknown[] }> {
    const reply = serverRecord.safeParse((await api.get(`${ridePath(rideId)}/stops`)).data).data;
    // An unreadable reply gives an empty list instead of an error, so callers can loop over
    // `stops` without a check. A failed request still rejects.
    return { ...reply, stops: Array.isArray(reply?.stops) ? reply.stops : [] };
  },

  async rateRide(rideId: string, stars: unknown, extra: object = {}): Promise<unknown> {
    // Fractions are rounded down: 4.9 is sent as 4 and `'5'` as 5, while 0.5 becomes 0 and is
    // refused.
    const whole = Math.floor(Number(stars));
    // Written as a negated range so that NaN, which fails both comparisons, is refused too.
    if (!(whole >= 1 && whole <= 5)) throw new Error('stars must be an integer between 1 and 5');
    return (await api.post(`${ridePath(rideId)}/rate`, { stars: whole, ...extra }, keyed())).data;
  },

  async confirmPassengerCashPaid(rideId: string): Promise<unknown> {
    return (await api.post(`${ridePath(rideId)}/cash/passenger-confirm`, {}, keyed())).data;
  },

  async getPassengerProfileSummary(): Promise<PassengerProfileSummary> {
    const data = await sharedRead('/passengers/me/summary');
    return readReply(passengerProfileSummary, data, 'passenger_summary_invalid');
  },

  async getPassengerVerification(): Promise<unknown> {
    return (await api.get('/passenger/verification')).data;
  },

  async savePassengerVerificationDraft(draft: object): Promise<unknown> {
    return (await api.put('/passenger/verification', draft)).data;
  },

  async submitPassengerVerification(expectedRevision: number): Promise<unknown> {
    return (await api.post('/passenger/verification/submit', { expected_revision: expectedRevision })).data;
  },

  /** A refusal carries its HTTP status as `avatarStatus`; a lost connection has none. */
  async uploadPassengerAvatar(photo: LocalPhoto & { expectedRevision: number }): Promise<unknown> {
    const { status, text: body } = await uploadPhoto('/passenger/verification/avatar', {
      photo: { ...photo, name: photo.name || 'passenger-avatar.jpg' },
      fields: { expected_revision: String(photo.expectedRevision) },
    });
    // `uploadPhoto` resolves for every HTTP status, so refusals have to be told apart here.
    if (status < 200 || status > 299) {
      throw Object.assign(new Error('passenger_avatar_upload_failed'), { avatarStatus: status });
    }
    // The photo has been accepted by now, so a body that isn't JSON is returned as text instead of
    // failing the call; an empty one gives null.
    try {
      return body === '' ? null : JSON.parse(body);
    } catch {
      return body;
    }
  },

  async getPassengerAirportZones(
    filter: { airport_code?: string; country?: string; city?: string } = {},
  ): Promise<unknown> {
    const { airport_code, country, city } = filter;
    // Empty filters become undefined, which keeps them out of the query instead of asking for an
    // empty code or name.
    const params = { airport_code: airport_code || undefined, country: country || undefined, city: city || undefined };
    return (await api.get('/passenger/airport/zones', { params })).data;
  },

  async getPassengerRides(passengerId: string): Promise<Ride[]> {
    const { data } = await api.get(`/passengers/${encodeURIComponent(passengerId)}/rides`);
    return readReply(rideList, data, 'passenger_rides_invalid');
  },

  async getPassengerActiveRide(passengerId: string): Promise<Ride | null> {
    return readRideRecord(
      recordIn(await sharedRead(`/rides/passenger/${encodeURIComponent(passengerId)}/active`), 'ride'),
    );
  },

  // Pass a key to be able to call `getRideCancellationResult` later; one made here is not given
  // back to the caller.
  async cancelRide(rideId: string, key?: string): Promise<unknown> {
    return (await api.patch(`${ridePath(rideId)}/cancel`, {}, keyed(key))).data;
  },

  async getRideCancellationResult(rideId: string, key: string): Promise<unknown> {
    return (await api.get(`${ridePath(rideId)}/cancel-result`, keyed(key))).data;
  },

  async respondEarlyComplete(answer: { rideId: string; response: string; requestId: string }): Promise<unknown> {
    const body = { response: answer.response, request_id: answer.requestId };
    const { data } = await api.post(`${ridePath(answer.rideId)}/early_complete/respond`, body, keyed());
    return recordIn(data, 'ride') ?? data;
  },

  async reportPassengerExit(exit: { rideId: string }): Promise<unknown> {
    // The id is new on each call, so reporting the same exit twice sends two different ids.
    return (await api.post(`${ridePath(exit.rideId)}/passenger-exit`, { client_request_id: uuidv4() })).data;
  },

  async getPassengerExitClaim(rideId: string): Promise<ServerRecord | null> {
    return recordIn((await api.get(`${ridePath(rideId)}/passenger-exit`)).data, 'claim');
  },

  async getRideWaitPassenger(rideId: string): Promise<RideWaitPassenger> {
    const { data } = await api.get(`${ridePath(rideId)}/wait_passenger`);
    const wait = readReply(rideWait, data, 'ride_wait_invalid');
    // A reply without an id gets the requested one; an id that was sent takes precedence.
    return { ...wait, ride_id: wait.ride_id ?? rideId };
  },
};
