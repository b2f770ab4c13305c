import type { NavigationProp, RouteProp } from '@react-navigation/native';

export type PrefilledPlace = { lat: number; lon: number; label: string };

export type TrustedReservation = {
  reservationSource: 'trusted_driver';
  requestedDriverId: string;
  trustedRelationshipId: string;
  requestEpoch: unknown;
};

/** `context` and `screen` name the part of the marketplace that an entry is meant for. */
export type BuyerRootParams = { buyerProfile?: boolean; context?: string; screen?: string };

/** Parameters of the home screen behind the ride entry gate. */
export type HomeRouteParams = BuyerRootParams & {
  passengerId?: string;
  openRoutePreview?: boolean;
  prefillPickup?: PrefilledPlace;
  prefillDestination?: PrefilledPlace;
  prefillNonce?: string;
  startReservation?: boolean;
  reservationLaunchNonce?: string;
  trustedReservation?: TrustedReservation;
};

/** A record as the server sent it; its readers check the fields they use. */
export type ServerRecord = Record<string, unknown>;

/** Every route of the stack with its parameters: the contract by which screens open each other. */
export type PassengerRoutes = {
  Login: undefined;
  AccountAccess: { mode?: 'entry' | 'manage' } | undefined;
  AccountSecurity: { mode?: 'entry' | 'manage' } | undefined;
  CompleteProfile: undefined;
  RequestRide: HomeRouteParams | undefined;
  Home: HomeRouteParams | undefined;
  CustomerKelvo: BuyerRootParams | undefined;
  ActiveRide: { rideId: string; initialRide?: ServerRecord };
  PassengerHistoryScreen: { passengerId?: string } | undefined;
  PassengerRatingScreen: {
    rideId: string;
    passengerId?: string;
    openedFromCompletedRide?: boolean;
    initialRideSnapshot?: ServerRecord;
  };
  PassengerReceiptScreen: { rideId: string };
  TrustedDriverFlowScreen: {
    preRideId: string;
    passengerId: string;
    vehicleClass: string;
    initialBindings?: ServerRecord;
  };
  TrustedDriversScreen: undefined;
  MyReservationsScreen: { passengerId?: string } | undefined;
  WalletScreen: { passengerId?: string } | undefined;
  SearchScreen: { passengerId?: string; pickup?: PrefilledPlace } | undefined;
  Menu: undefined;
  PassengerPaymentMethodsScreen: undefined;
  PassengerSavedPlacesScreen: undefined;
  PassengerSupportScreen: undefined;
  PlatformRulesScreen: undefined;
  PassengerInboxScreen: undefined;
  PassengerInboxThreadScreen: { threadId: string };
  PassengerProfileDetailsScreen: undefined;
  PassengerVerificationScreen: undefined;
  Settings: undefined;
  OfflineMapPackGateScreen: undefined;
  ActiveRideChatScreen: { rideId: string; title?: string; autoStartCall?: boolean; incomingCall?: unknown };
};

export type PassengerRouteName = keyof PassengerRoutes;

/** What the navigator hands to the screen of a route. */
export type PassengerScreenProps<Name extends PassengerRouteName> = {
  navigation: NavigationProp<PassengerRoutes, Name>;
  route: RouteProp<PassengerRoutes, Name>;
};
