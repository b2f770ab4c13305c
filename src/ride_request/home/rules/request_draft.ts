import { z } from 'zod';
import { RIDE_CLASSES, type RideClass, type SelectablePaymentMethod } from '../../../core_api/ride_create_result';
import { readPositions } from '../../../route_guidance/route_line';
import { isFallbackRouteResult, lineString, type RouteResult } from '../../../route_guidance/route_result';
import { fieldsOf, listOf, numberOrNull, textOf } from '../../../toolkit/lenient_values';
import { type GeoPoint, haversineMeters } from '../../../toolkit/points';
import type { PilotChoice } from '../../cards/pilot_order';
import {
  type ExplicitPickupConfirmation,
  REQUEST_RIDE_DRAFT_SCHEMA,
  REQUEST_RIDE_DRAFT_SCHEMA_V2,
  resolveRestoredPickupAuthority,
} from '../../places/pickup_authority';
import { readPreRidePricing } from '../../quote/pre_ride_records';
import type { PreRidePricingQuote, ReservationMode } from '../../records';
import type { PassengerHomeState, TripStop } from '../home_state';
import { toUsableLatLon } from './points';
import { stillBookableTime } from './reservation_time';

export const REQUEST_RIDE_DRAFT_MAX_AGE_MS = 21_600_000;
/** So much farther from the pickup than when it was confirmed, the passenger has left it behind. */
const LEFT_PICKUP_M = 300;

/** The request in progress as it lies on the phone. */
export type PassengerRequestRideDraft = PassengerHomeState & {
  schema: typeof REQUEST_RIDE_DRAFT_SCHEMA;
  passengerId: string;
  countryCode: string;
  savedAt: number;
  pickup: GeoPoint;
  confirmedPickup: GeoPoint | null;
  pickupConfirmation: ExplicitPickupConfirmation | null;
  confirmedFromM: number;
  destination: GeoPoint;
  stop: GeoPoint | null;
  stopLabel: string;
  stopAddressLabel: string;
  stopBefore: TripStop | null;
  dropoffFromStop: GeoPoint | null;
  destinationQuery: string;
  pickupAddressLabel: string;
  dropoffAddressLabel: string;
  selectedRideType: RideClass;
  pilotChoice: PilotChoice | null;
  paymentMethod: SelectablePaymentMethod | null;
  bonusSplitSelected: boolean;
  bonusSplitUserTouched: boolean;
  reservationMode: ReservationMode;
  reservationScheduledAt: string;
  precisionMode: boolean;
  /** Which handed-in place the trip began with, if any. */
  appliedPrefillNonce: string;
  previewRoute: RouteResult | null;
  pricingSnapshot: PreRidePricingQuote | null;
  pricingSnapshotKey: string | null;
};

export function normalizeDraftRouteResult(value: unknown): RouteResult | null {
  const route = fieldsOf(value);
  const line = readPositions(fieldsOf(route.geometry).coordinates);
  const distanceMeters = numberOrNull(route.distanceMeters) ?? -1;
  const durationSeconds = numberOrNull(route.durationSeconds) ?? -1;
  if (isFallbackRouteResult(route) || line.length < 2 || distanceMeters < 0 || durationSeconds < 0) return null;
  return {
    ...route,
    distanceMeters,
    durationSeconds,
    geometry: lineString(line),
    legs: listOf(route.legs),
    maneuvers: listOf(route.maneuvers),
    isFallback: false,
    source: route.source || 'draft',
  } as RouteResult;
}

/** Without its session a kept price can be looked at but never booked. */
export function normalizeDraftPricingSnapshot(value: unknown): PreRidePricingQuote | null {
  const pricing = readPreRidePricing(value);
  if (!pricing?.options.some((option) => (numberOrNull(option.passenger_total ?? option.passengerTotal) ?? -1) >= 0))
    return null;
  const { session_id, sessionId, ...kept } = pricing;
  return kept;
}

const word = (value: unknown): string => textOf(value).trim();

/** Whatever else a file says gives the last resort. */
const oneOf = <const Name extends string, Other>(value: string, names: readonly Name[], other: Other): Name | Other =>
  names.find((name) => name === value) ?? other;

export const normalizeDraftHomeState = (value: unknown): PassengerHomeState['homeState'] =>
  oneOf(word(value), ['DESTINATION', 'ROUTE_PREVIEW', 'ADJUST_LOCATION'], 'PICKUP');

export const normalizeDraftAdjustMode = (value: unknown): PassengerHomeState['adjustMode'] =>
  oneOf(word(value), ['destination', 'stop'], 'pickup');

export const normalizeDraftRideType = (value: unknown): RideClass =>
  oneOf(word(value).toUpperCase(), RIDE_CLASSES, 'ECONOMY');

export const normalizeDraftPaymentMethod = (value: unknown): SelectablePaymentMethod | null =>
  oneOf(word(value).toLowerCase(), ['cash', 'phone_transfer'], null);

export const normalizeDraftReservationMode = (value: unknown): ReservationMode =>
  oneOf(word(value), ['reservation'], 'now');

const text = z.string().trim().catch('');
const flag = z.boolean().catch(false);
const anything = z.unknown().optional();
const point = anything.transform((value) => toUsableLatLon(fieldsOf(value).lat, fieldsOf(value).lon));

const pilotChoice = z.object({ scope: z.string(), id: z.union([z.string(), z.number()]).nullable() });

const storedDraft = z.object({
  schema: text,
  passengerId: z.coerce.string().catch(''),
  countryCode: z.string().trim().toUpperCase().catch(''),
  savedAt: z.number().nullable().catch(null),
  homeState: anything.transform(normalizeDraftHomeState),
  adjustMode: anything.transform(normalizeDraftAdjustMode),
  pickup: point,
  confirmedPickup: point,
  pickupConfirmation: anything.transform(fieldsOf),
  confirmedFromM: z.number().nonnegative().catch(0),
  destination: point,
  stop: point,
  stopLabel: text,
  stopAddressLabel: text,
  stopBefore: z.object({ stop: point, stopLabel: text, stopAddressLabel: text }).nullable().catch(null),
  dropoffFromStop: point,
  destinationQuery: text,
  pickupAddressLabel: text,
  dropoffAddressLabel: text,
  selectedRideType: anything.transform(normalizeDraftRideType),
  pilotChoice: pilotChoice.nullable().catch(null),
  paymentMethod: anything.transform(normalizeDraftPaymentMethod),
  bonusSplitSelected: flag,
  bonusSplitUserTouched: flag,
  reservationMode: anything.transform(normalizeDraftReservationMode),
  reservationScheduledAt: text,
  precisionMode: flag,
  appliedPrefillNonce: text,
  previewRoute: anything.transform(normalizeDraftRouteResult),
  pricingSnapshot: anything.transform(normalizeDraftPricingSnapshot),
  pricingSnapshotKey: text,
});

export type RestoredRequest = Omit<
  PassengerRequestRideDraft,
  'schema' | 'passengerId' | 'countryCode' | 'savedAt' | 'pickupConfirmation'
> & { explicitConfirmationAtMs: number | null };

type ReadDraft = z.infer<typeof storedDraft>;

/** Who heads for a pickup set ahead comes nearer to it. */
export function hasLeftPickup(
  { pickup, confirmedFromM }: Pick<ReadDraft, 'pickup' | 'confirmedFromM'>,
  phone: GeoPoint | null,
): boolean {
  return phone !== null && pickup !== null && haversineMeters(phone, pickup) > confirmedFromM + LEFT_PICKUP_M;
}

/** One whose time has come too close gets the next one, and its car would come almost at once. */
const isForLater = (
  { reservationMode, reservationScheduledAt: agreed }: Pick<ReadDraft, 'reservationMode' | 'reservationScheduledAt'>,
  serverNowMs: number,
): boolean => reservationMode === 'reservation' && stillBookableTime(agreed, serverNowMs) === agreed;

/** What a draft's text comes to: the request in it, or whether its file is to go or to stay. */
export function readRequestRideDraft(
  json: string,
  screen: {
    passengerId: string;
    countryCode: string;
    phone: GeoPoint | null;
    hasPickup: boolean;
    nowMs: number;
    serverNowMs: number;
  },
): RestoredRequest | 'delete' | 'keep' {
  let stored: unknown;
  try {
    stored = JSON.parse(json);
  } catch {
    return 'keep';
  }
  const { schema, passengerId, countryCode, savedAt, pickupConfirmation, ...draft } = storedDraft.parse(
    fieldsOf(stored),
  );
  if (schema !== REQUEST_RIDE_DRAFT_SCHEMA && schema !== REQUEST_RIDE_DRAFT_SCHEMA_V2) return 'delete';
  if (passengerId !== screen.passengerId) return 'keep';
  if (!countryCode || countryCode !== screen.countryCode) return 'delete';
  if (savedAt === null || screen.nowMs - savedAt > REQUEST_RIDE_DRAFT_MAX_AGE_MS) return 'delete';

  // A pickup confirmed on the screen is for a car at once.
  const isOutdated = !isForLater(draft, screen.serverNowMs) && (screen.hasPickup || hasLeftPickup(draft, screen.phone));
  const { pickup, ...authority } = resolveRestoredPickupAuthority({
    schema,
    pickup: draft.pickup,
    confirmedPickup: draft.confirmedPickup,
    confirmation: isOutdated ? null : pickupConfirmation,
  });
  if (!pickup || !draft.destination) return 'keep';
  const stage = authority.confirmedPickup ? 'destination' : 'pickup';
  const isPreview = stage === 'destination' && draft.homeState === 'ROUTE_PREVIEW';
  const previewRoute = isPreview ? draft.previewRoute : null;
  const pricingSnapshot = previewRoute && draft.pricingSnapshot;
  return {
    ...draft,
    ...authority,
    pickup,
    destination: draft.destination,
    homeState: isPreview ? 'ROUTE_PREVIEW' : 'ADJUST_LOCATION',
    stage,
    adjustMode: stage === 'destination' && draft.stop && draft.adjustMode === 'stop' ? 'stop' : stage,
    previewRoute,
    pricingSnapshot,
    pricingSnapshotKey: (pricingSnapshot && draft.pricingSnapshotKey) || null,
  };
}
