import { type ComponentType, lazy } from 'react';
import type { PassengerRouteName } from '../navigation/routes';

type ScreenModule = { default: ComponentType<object> };

/** Loads a route's screen when it is first shown and keeps it for the process. */
function screen(load: () => Promise<unknown>): ComponentType<object> {
  return lazy(load as () => Promise<ScreenModule>);
}

export const routeScreens: Record<PassengerRouteName, ComponentType<object>> = {
  Login: screen(() => import('./screens/login')),
  AccountAccess: screen(() => import('./screens/account_access')),
  AccountSecurity: screen(() => import('./screens/account_security')),
  CompleteProfile: screen(() => import('./screens/complete_profile')),
  RequestRide: screen(() => import('./screens/request_ride')),
  Home: screen(() => import('./screens/home')),
  CustomerKelvo: screen(() => import('./screens/customer_kelvo')),
  ActiveRide: screen(() => import('./screens/active_ride')),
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
