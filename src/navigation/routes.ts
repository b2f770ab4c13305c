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
  /** `unreadOffer`: whether a trusted driver's offer is open for the ride couldn't be read. This route would show it. */
  ActiveRide: {
    rideId: string;
    initialRide?: ServerRecord;
    unreadOffer?: PassengerRoutes['TrustedDriverFlowScreen'];
  };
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

/** `title` is the navigator's name for a route; no route draws a header. `isKept`: a stack that holds it is restored. */
export const routeFacts: Record<PassengerRouteName, { title: string; isKept: boolean }> = {
  Login: { title: 'Passenger', isKept: true },
  AccountAccess: { title: '', isKept: true },
  AccountSecurity: { title: '', isKept: true },
  CompleteProfile: { title: 'Complete Profile', isKept: true },
  RequestRide: { title: 'Request Ride', isKept: true },
  Home: { title: 'Home', isKept: true },
  CustomerKelvo: { title: '', isKept: false },
  ActiveRide: { title: 'Active Ride', isKept: true },
  PassengerHistoryScreen: { title: 'My Rides', isKept: true },
  PassengerRatingScreen: { title: 'Rate Driver', isKept: true },
  PassengerReceiptScreen: { title: 'Receipt', isKept: true },
  TrustedDriverFlowScreen: { title: 'Trusted Driver', isKept: true },
  TrustedDriversScreen: { title: 'Trusted Drivers', isKept: true },
  MyReservationsScreen: { title: 'My Reservations', isKept: true },
  WalletScreen: { title: 'Wallet', isKept: true },
  SearchScreen: { title: 'Search', isKept: true },
  Menu: { title: 'Menu', isKept: true },
  PassengerPaymentMethodsScreen: { title: 'Payment Methods', isKept: true },
  PassengerSavedPlacesScreen: { title: 'Saved Places', isKept: true },
  PassengerSupportScreen: { title: 'Support', isKept: true },
  PlatformRulesScreen: { title: 'Platform Rules', isKept: false },
  PassengerInboxScreen: { title: 'Inbox', isKept: true },
  PassengerInboxThreadScreen: { title: 'Message Thread', isKept: true },
  PassengerProfileDetailsScreen: { title: 'Profile Details', isKept: true },
  PassengerVerificationScreen: { title: 'Passenger Verification', isKept: true },
  Settings: { title: 'Settings', isKept: true },
  OfflineMapPackGateScreen: { title: 'Offline Maps', isKept: true },
  ActiveRideChatScreen: { title: 'Messages', isKept: true },
};
