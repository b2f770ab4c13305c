import { type ComponentType, lazy } from 'react';
import { isKelvoBuyer } from '../core_api/edition_profile';
import type { PassengerRouteName } from '../navigation/routes';
import { PassengerActiveRideRouteHost } from './active_ride_route_host';

type Screen = ComponentType<object>;
type ScreenModule = { default: Screen };

/** Loads a route's screen when it is first shown and keeps it for the process. */
function screen(load: () => Promise<unknown>): Screen {
  return lazy(load as () => Promise<ScreenModule>);
}

const home = screen(() => import('./screens/home'));

const passengerScreens: Record<PassengerRouteName, Screen> = {
  Login: screen(() => import('./screens/login')),
  AccountAccess: screen(() => import('./screens/account_access')),
  AccountSecurity: screen(() => import('./screens/account_security')),
  CompleteProfile: screen(() => import('./screens/complete_profile')),
  RequestRide: screen(() => import('./screens/request_ride')),
  Home: home,
  CustomerKelvo: screen(() => import('./screens/customer_kelvo')),
  ActiveRide: PassengerActiveRideRouteHost as Screen,
  PassengerHistoryScreen: screen(() => import('./screens/history')),
  PassengerRatingScreen: screen(() => import('./screens/rating')),
  PassengerReceiptScreen: screen(() => import('./screens/receipt')),
  TrustedDriverFlowScreen: screen(() => import('./screens/trusted_driver_flow')),
  TrustedDriversScreen: screen(() => import('./screens/trusted_drivers')),
  MyReservationsScreen: screen(() => import('./screens/my_reservations')),
  WalletScreen: screen(() => import('./screens/wallet')),
  SearchScreen: screen(() => import('./screens/search')),
  Menu: screen(() => import('./screens/menu')),
  PassengerPaymentMethodsScreen: screen(() => import('./screens/payment_methods')),
  PassengerSavedPlacesScreen: screen(() => import('./screens/saved_places')),
  PassengerSupportScreen: screen(() => import('./screens/support')),
  PlatformRulesScreen: screen(() => import('./screens/platform_rules')),
  PassengerInboxScreen: screen(() => import('./screens/inbox')),
  PassengerInboxThreadScreen: screen(() => import('./screens/inbox_thread')),
  PassengerProfileDetailsScreen: screen(() => import('./screens/profile_details')),
  PassengerVerificationScreen: screen(() => import('./screens/verification')),
  Settings: screen(() => import('./screens/settings')),
  OfflineMapPackGateScreen: screen(() => import('./screens/offline_map_pack_gate')),
  ActiveRideChatScreen: screen(() => import('./screens/active_ride_chat')),
};

const buyerProfile = screen(() => import('./screens/buyer_profile'));

/** Where the marketplace opens another screen under the same name; what only passengers have leads to its home. */
const buyerScreens: Partial<Record<PassengerRouteName, Screen>> = {
  CompleteProfile: buyerProfile,
  PassengerProfileDetailsScreen: buyerProfile,
  PassengerVerificationScreen: buyerProfile,
  Settings: screen(() => import('./screens/buyer_settings')),
  TrustedDriverFlowScreen: home,
  TrustedDriversScreen: home,
  SearchScreen: home,
  Menu: home,
  PassengerPaymentMethodsScreen: home,
  PassengerSavedPlacesScreen: home,
};

export const routeScreens: Record<PassengerRouteName, Screen> = isKelvoBuyer()
  ? { ...passengerScreens, ...buyerScreens }
  : passengerScreens;
