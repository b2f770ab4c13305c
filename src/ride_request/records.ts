import type { RideClassAvailability } from '../core_api/endpoints/ride_classes_api';
import type { RideClass, SelectablePaymentMethod } from '../core_api/ride_create_result';
import type { GeoPoint } from '../toolkit/points';

/** What the owners, the sheets and the home screen hand to each other about one ride request. */

/** An amount or count as the server sends it: a number or its decimal text. */
export type ServerFigure = number | string | null | undefined;

/** The class with its price as one quote names it; more fields may come along and are kept. */
export type PreRidePricingOption = {
  ride_type?: string | null;
  passenger_total?: ServerFigure;
  currency?: string | null;
  minimum_fare_applied?: boolean | null;
  minimum_fare_amount?: ServerFigure;
  minimum_fare_distance_km?: ServerFigure;
  [field: string]: unknown;
};

/** What the server asks for a session's route, class by class. */
export type PreRidePricingQuote = {
  ok?: boolean | null;
  session_id?: string | null;
  route_revision?: ServerFigure;
  route_hash?: string | null;
  country_code?: string | null;
  region?: string | null;
  currency?: string | null;
  pricing_policy_id?: unknown;
  pricing_policy_version?: unknown;
  options: PreRidePricingOption[];
  [field: string]: unknown;
};

/** The server's record of a planned trip, kept whole: it also carries the route to draw. */
export type PreRideSession = {
  id?: string | null;
  passenger_id?: string | null;
  country_code?: string | null;
  pickup?: GeoPoint | null;
  stop?: GeoPoint | null;
  destination?: GeoPoint | null;
  route_stable?: boolean | null;
  route_revision?: ServerFigure;
  route_hash?: string | null;
  pricing?: PreRidePricingQuote | null;
  [field: string]: unknown;
};

/** On what session, route and country a quote, a bonus split and a ride request agree. */
export type CorePreRideRouteIdentity = {
  sessionId: string;
  routeRevision: number;
  routeHash: string;
  countryCode: string;
};

export type PassengerMapFareQuote = {
  session: PreRideSession;
  pricing: PreRidePricingQuote;
  identity: CorePreRideRouteIdentity;
};

export type RideStop = GeoPoint & { label: string; address?: string };

/** Shows the server that the phone itself was there a moment ago. */
export type PickupLocationProof = {
  lat: number;
  lon: number;
  accuracy_m: number;
  captured_at_ms: number;
  mocked: boolean | null;
  platform: 'android' | 'ios';
  source: 'device_gnss';
};

export type PassengerMapFareRequest = {
  /** Changes with the passenger, the country and the caller's route generation. */
  scopeKey: string;
  passengerId: string;
  countryCode: string;
  pickup: GeoPoint;
  destination: GeoPoint;
  stop: RideStop | null;
  locationProof: PickupLocationProof;
  precisionMode: boolean;
  zoom?: number;
};

/** The price of each class as the sheet shows it; null while the quote names none. */
export type RidePriceTable = Record<RideClass, { total: number | string; currency: string } | null>;

export type RideTypeAvailability = RideClassAvailability['options'];

export type SavedPlaceKind = 'home' | 'work' | 'custom';

export type SavedPlace = {
  id: string;
  /** Kinds that this version doesn't know stay as they are. */
  kind: SavedPlaceKind | (string & {});
  label: string;
  lat: number;
  lon: number;
  address?: string;
  updatedAt: string;
};

/** "card" is shown and can't be chosen yet. */
export type PassengerPaymentMethod = SelectablePaymentMethod | 'card';

export type PassengerPaymentMethodCatalogEntry = {
  method: 'CASH' | 'PHONE_TRANSFER' | 'CARD';
  visible: true;
  selectable: boolean;
  availability: 'AVAILABLE' | 'UNAVAILABLE' | 'COMING_SOON';
  reason_code: string | null;
  policy_revision?: number | null;
};

export type PassengerPaymentMethodCatalog = {
  country_code: string;
  catalog_epoch: string;
  methods: PassengerPaymentMethodCatalogEntry[];
};

/** How a fare would be split between Bonus and money. */
export type BonusSplitPreview = {
  can_use_bonus?: boolean | null;
  unavailable_reasons?: unknown;
  passenger_bonus_balance?: ServerFigure;
  passenger_rating?: ServerFigure;
  country?: string | null;
  total_ride_fare?: ServerFigure;
  requested_bonus_portion?: ServerFigure;
  allowed_bonus_portion?: ServerFigure;
  cash_card_portion?: ServerFigure;
  driver_bonus_credit?: ServerFigure;
  platform_bonus_fee?: ServerFigure;
  passenger_bonus_debit?: ServerFigure;
  /** A fraction: 0.5 is half of the fare. */
  rating_cap_percent?: ServerFigure;
  composition_revision?: ServerFigure;
  bonus_valuation_snapshot_hash?: string | null;
  policy_version_id?: ServerFigure;
  source_currency?: string | null;
  bonus_per_local_currency?: ServerFigure;
  minimum_fare_bonus_forbidden?: boolean | null;
  pre_ride_session_id?: string | null;
  pre_ride_route_revision?: ServerFigure;
  pre_ride_route_hash?: string | null;
  [field: string]: unknown;
};

/** What the route preview knows about the passenger's own drivers on this route. */
export type TrustedDriverRouteEligibility =
  'idle' | 'loading' | 'locked' | 'context_required' | 'eligible' | 'empty' | 'load_failed';

export type PilotMembership = { id: string | number; program_name: string };

/** Who pays what of a ride that a company's programme carries. Amounts have exactly four decimals. */
export type PilotAdmissionPreview = {
  membership_id: string | number;
  session_id: string;
  route_revision: number;
  route_hash: string;
  vehicle_class: RideClass;
  payment_method: SelectablePaymentMethod;
  confirmation_hash: string;
  currency: string;
  quote_fiat: string;
  expected_bonus: string;
  expected_bonus_fiat: string;
  held_bonus: string;
  orva_remainder: string;
  passenger_fiat: string;
  admission_ready: boolean;
};

export type ReservationMode = 'now' | 'reservation';
export type ReservationPickerColumn = 'day' | 'hour' | 'minute';
export type ReservationPickerOption = { key: string; label: string; value: number };
export type ReservationPickerOptions = {
  dayOptions: ReservationPickerOption[];
  hourOptions: ReservationPickerOption[];
  minuteOptions: ReservationPickerOption[];
};
export type ReservationPickerValue = Record<ReservationPickerColumn, number>;
