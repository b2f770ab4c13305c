import type { MobileAppContext } from '../../app_context/mobile_app_context';
import type { PassengerProfileSummary } from '../../core_api/passenger_summary';
import type { ServerRecord } from '../../core_api/reply';
import type { RideClass, SelectablePaymentMethod } from '../../core_api/ride_create_result';
import type { AppLanguage } from '../../localisation/languages';
import type { TextKey } from '../../localisation/text_keys';
import type { FoundPlace } from '../../map_clients/geocoding';
import type { HomeRouteParams } from '../../navigation/routes';
import type { RouteResult } from '../../route_guidance/route_result';
import type { GeoPoint } from '../../toolkit/points';
import { fromMapPoint } from '../../toolkit/points';
import type { PilotChoice, PilotOrderState } from '../cards/pilot_order';
import type { PassengerRideCreateIntentState } from '../create/ride_create_controls';
import type { PassengerRideCreateIntent } from '../create/ride_create_intent';
import type { RideCreateIntentFault } from '../create/ride_create_intent_store';
import { INITIAL_CAMERA } from '../overlays/initial_camera';
import type { QuickActionKey } from '../overlays/quick_action_entries';
import type { PassengerPaymentCatalogScope } from '../payment/payment_catalog';
import type {
  BonusSplitPreview,
  CorePreRideRouteIdentity,
  PassengerPaymentMethodCatalog,
  PreRidePricingQuote,
  PreRideSession,
  ReservationMode,
  RideTypeAvailability,
  TrustedDriverRouteEligibility,
} from '../records';
import type { SheetSnap } from '../sheets/sheet_geometry';
import type { AirportDropoff, AirportZone } from './rules/airport_zones';
import type { QuickPlaceSlot } from './rules/quick_places';
import { defaultReservationTime } from './rules/reservation_time';

export type PassengerHomeState = {
  /** "PICKUP" and "DESTINATION" never rest: they give way to "ADJUST_LOCATION". */
  homeState: 'PICKUP' | 'DESTINATION' | 'ADJUST_LOCATION' | 'ROUTE_PREVIEW';
  /** Before or after the pickup is confirmed. */
  stage: 'pickup' | 'destination';
  /** The pin that the map moves. */
  adjustMode: 'pickup' | 'destination' | 'stop';
};

export type PassengerMapFareStatus = 'idle' | 'waiting' | 'loading' | 'ready' | 'unavailable';

export type RideCreateRecoveryReason =
  | 'CONTEXT_NOT_READY'
  | 'PENDING_RECONCILIATION'
  | 'RESULT_READ_FAILED'
  | 'RESULT_UNKNOWN'
  | 'INTENT_CLEAR_FAILED'
  /** "STORAGE_UNAVAILABLE" for want of room. */
  | 'PHONE_FULL'
  | RideCreateIntentFault;

export type RestoredPaymentSelection = PassengerPaymentCatalogScope & {
  method: SelectablePaymentMethod;
  bonusSplitSelected: boolean;
  bonusSplitUserTouched: boolean;
  /** The passenger made the choice on this screen, so it ends with the trip. */
  isOfTrip?: true;
};

/** What the screen is told from outside. Another passenger or country makes another screen. */
export type HomeInputs = {
  passengerId: string;
  screenCountryCode: string;
  context: MobileAppContext | null;
  language: AppLanguage;
  params: HomeRouteParams;
  topInset: number;
};

/** A field that starts empty. */
const none = <T>(): T | null => null;

const defaultPoint = fromMapPoint(INITIAL_CAMERA.center);

const surroundings = {
  screenVisible: false,
  focusCount: 0,
  /** Rises with every focus and every return to the foreground. */
  returnCount: 0,
  /** Where the latest fix proves the phone to be, and where the filtered one shows it. */
  provedLocation: none<GeoPoint>(),
  visualLocation: none<GeoPoint>(),
  locationIsApproximate: false,
  locationRecoveryNeedsSettings: false,
  awaitingLocationSettingsReturn: false,
  locationRecoveryBusy: false,
  airportZones: [] as AirportZone[],
  airportDefaultDropoff: none<AirportDropoff>(),
  summaryState: {
    scopeKey: none<string>(),
    status: 'LOADING' as 'LOADING' | 'READY' | 'FAILED',
    summary: none<PassengerProfileSummary>(),
  },
};

const map = {
  cameraCommandsEnabled: true,
  cameraReady: false,
  mapLoaded: false,
  followSelf: true,
  gestureInProgress: false,
  mapCenter: defaultPoint,
  mapZoom: none<number>(),
  /** From a move of the map until it has rested for a moment. */
  mapEditing: false,
  mapEditingStartedAtMs: none<number>(),
  mapRegionChangeCount: 0,
  precisionMode: false,
  ignoreRegionChangesUntilMs: 0,
  initialPickupAdopted: false,
  destinationPinRevealed: false,
  /** Where the sheet is told to go, and the height that it last reported. */
  snapTo: 'collapsed' as SheetSnap,
  sheetHeight: 0,
};

export type TripStop = { stop: GeoPoint | null; stopLabel: string; stopAddressLabel: string };

export const noStopEditing = {
  /** What the trip had before a stop was looked for; null while none is. */
  stopBefore: none<TripStop>(),
  stopOpenedFromRoutePreview: false,
  destinationBeforeStop: none<GeoPoint>(),
  dropoffLabelBeforeStop: '',
};

export const noStop = { stop: none<GeoPoint>(), stopLabel: '', stopAddressLabel: '', ...noStopEditing };

const trip = {
  ...({ homeState: 'PICKUP', stage: 'pickup', adjustMode: 'pickup' } as PassengerHomeState),
  /** Why `homeState` last changed; for whoever debugs the screen. */
  homeStateReason: '',
  pickup: defaultPoint,
  confirmedPickup: none<GeoPoint>(),
  explicitConfirmationAtMs: none<number>(),
  /** How far the phone was from the pickup when that was confirmed. */
  confirmedFromM: 0,
  pickupFollowsLiveLocation: true,
  livePickupSeeded: false,
  pickupAddressLabel: '',
  /** The point that the pickup's address is asked for. */
  pickupAddressPoint: defaultPoint,
  /** Not chosen while it lies at the pickup, or where a stop has put it. */
  destination: defaultPoint,
  /** Where the map waits for the drop-off after a stop was chosen first. */
  dropoffFromStop: none<GeoPoint>(),
  dropoffAddressLabel: '',
  appliedPrefillNonce: '',
  ...noStop,
  /** Rises with every edit of the trip; a preview that was asked for before it doesn't open. */
  routeEditGeneration: 0,
  /** The generation for which the preview waits for its price. */
  openingPreviewFor: none<number>(),
};

export const noSearch = {
  searchResults: [] as FoundPlace[],
  searchLoading: false,
  searchOffline: false,
  searchUnavailable: false,
  searchAnswered: false,
};

const search = {
  destinationQuery: '',
  /** A chosen place wrote the text, so nothing is searched for. */
  searchQueryFromChoice: false,
  searchFocused: false,
  showSoftInputOnFocus: true,
  ...noSearch,
  activeKey: none<QuickActionKey>(),
  quickPlaceLabels: {} as Partial<Record<QuickPlaceSlot, string>>,
  renameTarget: none<QuickPlaceSlot>(),
  renameText: '',
};

const quote = {
  sessionId: none<string>(),
  preRideSession: none<PreRideSession>(),
  pricingSnapshot: none<PreRidePricingQuote>(),
  pricingSnapshotKey: none<string>(),
  quoteRouteIdentity: none<CorePreRideRouteIdentity>(),
  quoteRefreshRequired: false,
  mapFareStatus: 'idle' as PassengerMapFareStatus,
  /** The server gave no answer when it was last asked for a price. */
  isFareUnanswered: false,
  routeLoading: false,
  pricingLoading: false,
  routeErrorCode: none<string>(),
  missingQuoteRecoveryTried: false,
  /** Rises when the server's session is given up, so that the next price makes a new one. */
  fareGeneration: 0,
  lastLoadedFareScopeKey: none<string>(),
  /** Never a straight line. */
  previewRoute: none<RouteResult>(),
  liveRouteLoading: false,
};

export const noBonusPreview = {
  bonusPreview: none<BonusSplitPreview>(),
  bonusPreviewScopeKey: none<string>(),
  bonusPreviewLoading: false,
  /** The key of a text. */
  bonusPreviewError: none<TextKey>(),
  previewUnavailable: false,
};

export const noBonus = { ...noBonusPreview, bonusSplitSelected: false, bonusSelectionTouched: false };

type BonusChoice = { bonusSplitSelected: boolean; bonusSelectionTouched: boolean };

/** Bonus is to be decided anew. Who has switched it off doesn't get it back before the request ends. */
export const undecidedBonus = ({ bonusSplitSelected, bonusSelectionTouched }: BonusChoice): BonusChoice => ({
  bonusSplitSelected: false,
  bonusSelectionTouched: bonusSelectionTouched && !bonusSplitSelected,
});

const options = {
  rideType: 'ECONOMY' as RideClass,
  rideTypeAvailabilityState: none<{ scopeKey: string; options: RideTypeAvailability }>(),
  paymentMethod: none<SelectablePaymentMethod>(),
  preferredPaymentMethod: none<{ countryCode: string; method: SelectablePaymentMethod }>(),
  /** A draft's choice, or that from before the catalogue was lost, until a catalogue confirms it. */
  restoredPaymentSelection: none<RestoredPaymentSelection>(),
  paymentMethodCatalog: none<PassengerPaymentMethodCatalog>(),
  paymentCatalogScope: none<PassengerPaymentCatalogScope>(),
  paymentMethodCatalogLoading: false,
  paymentMethodCatalogError: false,
  /** The server would say the same again. */
  paymentMethodCatalogRefused: false,
  ...noBonus,
  bonusPreviewRetryCount: 0,
  bonusAuthReady: false,
  bonusAuthenticated: false,
  trustedDriverSelected: false,
  trustedDriverEligibility: 'idle' as TrustedDriverRouteEligibility,
  pilot: none<PilotOrderState>(),
  pilotChoice: none<PilotChoice>(),
};

export const noRideCreate = {
  recoveryReason: none<RideCreateRecoveryReason>(),
  rideCreateRecoveryBusy: false,
  creatingRide: false,
  inFlight: false,
  createdRideId: none<string>(),
  ownershipTransferred: false,
  presentationAuthorized: false,
  persistedIntent: none<PassengerRideCreateIntent>(),
  /** The held request as it was last sent, if the server has said since that it never saw it. */
  unseenIntent: none<PassengerRideCreateIntent>(),
  /** The ride as the reply to the request showed it, searching. It proves nothing. */
  searchWindowRide: none<ServerRecord>(),
};

const rest = {
  intentState: 'HYDRATING' as PassengerRideCreateIntentState,
  /** Rises whenever the steps of a ride request that are under way must no longer take effect. */
  lifecycleGeneration: 0,
  /** The token under which the request was last looked for. One that is renewed in the middle of a press isn't taken. */
  lifecycleToken: none<number>(),
  ...noRideCreate,
  /** Until then the draft is neither written nor deleted. */
  draftRestoreFinished: false,
  noticeText: none<string>(),
  hintText: none<string>(),
  verificationPromptVisible: false,
};

type Session = {
  /** Moves with every sign-in: what was read or chosen belongs to it. */
  signIn: number;
  /** Moves with every token. Only the ride request itself goes by it: its file is read again after each change. */
  authGeneration: number;
};

export const initialHomeState = (inputs: HomeInputs, session: Session, nowMs: number) => ({
  ...inputs,
  ...session,
  ...surroundings,
  ...map,
  ...trip,
  ...search,
  ...quote,
  ...options,
  ...rest,
  reservationMode: (inputs.params.startReservation ? 'reservation' : 'now') as ReservationMode,
  reservationScheduledAt: defaultReservationTime(nowMs),
  /** The time that the passenger last chose or was told. The one above moves on when it comes too close. */
  agreedReservationAt: defaultReservationTime(nowMs),
});

export type HomeState = ReturnType<typeof initialHomeState>;
