/*
 * Asks the server which ride classes can be ordered between two points and turns the answer into
 * one entry per class. The query is normalized and checked before the request. The reply must then
 * fit a schema and also agree with the query and with itself, or a contract failure is thrown.
 * Only after that are the server's reasons translated into a fixed set of codes.
 */
import { z } from 'zod';

import { contractFailure } from '../contract_failure';
import { api } from '../core_client';
import { readReply } from '../reply';
import { RIDE_CLASSES, type RideClass } from '../ride_create_result';

type Point = { lat: number; lon: number };

/**
 * Trims and raises the case before a later `pipe` compares, so ' premium ' is accepted as PREMIUM.
 */
const word = z.string().trim().toUpperCase();
const optionReply = z.object({
  ride_type: word.pipe(z.enum(RIDE_CLASSES)),
  available: z.boolean(),
  reason: z.unknown().optional(),
});
type OptionReply = z.infer<typeof optionReply>;

export type RideClassOption = Omit<OptionReply, 'reason'> & { reason: string };

/** Which ride classes can be ordered for a trip. */
export type RideClassAvailability = {
  country_code: string;
  city_id: string;
  /**
   * When false, no option is available and each one's reason is SOURCE_UNAVAILABLE.
   */
  source_available: boolean;
  options: Record<RideClass, RideClassOption>;
};

const common = { ok: z.literal(true), country_code: word, region: word, city_id: z.string().trim() };
/**
 * The length alone would let one class appear twice and another be absent; `isComplete` rules that
 * out.
 */
const options = z.array(optionReply).length(RIDE_CLASSES.length);

/**
 * Ties the status to the lists: AVAILABLE needs both arrays, UNAVAILABLE needs both null, and a
 * mixture fits neither form. That is why a null check on `available_types` can later stand for the
 * status.
 */
const availabilityReply = z.union([
  z.object({
    ...common,
    options,
    dispatch_availability_source_status: z.string().trim().pipe(z.literal('AVAILABLE')),
    available_types: z.array(word),
    unavailable_types: z.array(word),
  }),
  z.object({
    ...common,
    options,
    dispatch_availability_source_status: z.string().trim().pipe(z.literal('UNAVAILABLE')),
    available_types: z.null(),
    unavailable_types: z.null(),
  }),
]);

const premiumReasons = new Map([
  ['no_eligible_premium_supply_in_current_city', 'NO_ELIGIBLE_PREMIUM_SUPPLY'],
  ['premium_city_scope_unavailable', 'PREMIUM_CITY_UNAVAILABLE'],
  ['premium_supply_source_unavailable', 'PREMIUM_SOURCE_UNAVAILABLE'],
]);
const commonReasons = new Map([
  ['no_online_drivers', 'NO_ONLINE_DRIVERS'],
  ['eligibility_source_unavailable', 'SOURCE_UNAVAILABLE'],
]);

/**
 * The order decides: an available option ignores any reason sent, and an unavailable source
 * outranks the option's own reason. Premium reasons count only for PREMIUM; on another class they
 * end as UNAVAILABLE, as do missing and unknown ones, so raw server text never gets through.
 */
function reasonOf(option: OptionReply, isSourceAvailable: boolean): string {
  if (option.available) return 'AVAILABLE';
  if (!isSourceAvailable) return 'SOURCE_UNAVAILABLE';
  const reason = String(option.reason ?? '').trim();
  const ofPremium = option.ride_type === 'PREMIUM' ? premiumReasons.get(reason) : undefined;
  return ofPremium ?? commonReasons.get(reason) ?? 'UNAVAILABLE';
}

export const rideClassesAPI = {
  /** Refuses a reply that contradicts itself rather than show a class that can't be ordered. */
  async getAvailability(query: {
    countryCode: string;
    cityId: string;
    pickup: Point;
    destination: Point;
  }): Promise<RideClassAvailability> {
    const { pickup, destination } = query;
    const region = query.countryCode.trim().toUpperCase();
    const city = query.cityId.trim();
    const coordinates = [pickup.lat, pickup.lon, destination.lat, destination.lon];
    // ' tj ' passes as 'TJ' while 'TJK' is refused. A coordinate of 0 is valid; NaN and infinite
    // ones are not.
    if (!/^[A-Z]{2}$/.test(region) || !city || !coordinates.every(Number.isFinite)) {
      throw contractFailure('marketplace_scope_invalid');
    }
    // The class sent is fixed, yet the reply has to cover every class.
    const body = { region, city_id: city, ride_type: 'ECONOMY', pickup, destination };
    const { data } = await api.post('/marketplace/availability', body);

    const invalid = 'marketplace_availability_invalid';
    const reply = readReply(availabilityReply, data, invalid);
    const sourceAvailable = reply.available_types !== null;
    const listed = (types: string[] | null, type: string) => types?.includes(type) ?? false;
    // With a source, an available class must be in the first list and absent from the second, and
    // an unavailable one the reverse; being in both or in neither is a contradiction. Without a
    // source, no class may claim to be available.
    const isConsistent = (option: OptionReply) =>
      sourceAvailable
        ? listed(reply.available_types, option.ride_type) === option.available &&
          listed(reply.unavailable_types, option.ride_type) !== option.available
        : !option.available;
    const isOwnScope = reply.country_code === region && reply.region === region && reply.city_id === city;
    // Together with the fixed length, as many distinct classes as there are known ones means that
    // each occurs exactly once.
    const isComplete = new Set(reply.options.map((option) => option.ride_type)).size === RIDE_CLASSES.length;
    if (!isOwnScope || !isComplete || !reply.options.every(isConsistent)) {
      throw contractFailure(invalid);
    }

    const read = (option: OptionReply): RideClassOption => ({ ...option, reason: reasonOf(option, sourceAvailable) });
    // Because each class occurs once, no entry overwrites another and the cast to a full record
    // below holds.
    const entries = reply.options.map((option) => [option.ride_type, read(option)]);
    return {
      country_code: region,
      city_id: city,
      source_available: sourceAvailable,
      options: Object.fromEntries(entries) as RideClassAvailability['options'],
    };
  },
};
