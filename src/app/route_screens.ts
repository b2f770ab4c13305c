import type { ComponentType } from 'react';
import { isKelvoBuyer } from '../core_api/edition_profile';
import type { PassengerRouteName } from '../navigation/routes';
import { PassengerActiveRideRouteHost } from './active_ride_route_host';
import { loadedLater } from './loaded_later';
import { ScreenLoading } from './screen_loading';
import { resolveActiveRideScreen } from './start/active_ride_screen';

type Screen = ComponentType<object> & { load?: () => Promise<unknown> };
type ScreenModule = { default: Screen };

/** Loads a route's screen when it is first shown and keeps it for the process. */
function screen(load: () => Promise<unknown>): Screen {
  return loadedLater(load as () => Promise<ScreenModule>, ScreenLoading);
}

/** Stands behind every route that leads home. A buyer's draws the marketplace at once, so that is loaded with it. */
const home = screen(async () => {
  const file = await import('./screens/home');
  if (isKelvoBuyer()) await file.BuyerRoot.load();
  return file;
});

const buyerProfile = screen(() => import('./screens/buyer_profile'));

/** A second screen is the marketplace's under the same name. What only passengers have leads there to its home. */
const screens: Record<PassengerRouteName, [passenger: Screen, buyer?: Screen]> = {
  Login: [screen(() => import('./screens/login'))],
  AccountAccess: [screen(() => import('./screens/account_access'))],
  AccountSecurity: [screen(() => import('./screens/account_security'))],
  CompleteProfile: [screen(() => import('./screens/complete_profile')), buyerProfile],
  RequestRide: [home],
  Home: [home],
  CustomerKelvo: [home],
  ActiveRide: [Object.assign(PassengerActiveRideRouteHost as Screen, { load: resolveActiveRideScreen })],
  PassengerHistoryScreen: [screen(() => import('./screens/history'))],
  PassengerRatingScreen: [screen(() => import('./screens/rating'))],
  PassengerReceiptScreen: [screen(() => import('./screens/receipt'))],
  TrustedDriverFlowScreen: [screen(() => import('./screens/trusted_driver_flow')), home],
  TrustedDriversScreen: [screen(() => import('./screens/trusted_drivers')), home],
  MyReservationsScreen: [screen(() => import('./screens/my_reservations'))],
  WalletScreen: [screen(() => import('./screens/wallet'))],
  SearchScreen: [screen(() => import('./screens/search')), home],
  Menu: [screen(() => import('./screens/menu')), home],
  PassengerPaymentMethodsScreen: [screen(() => import('./screens/payment_methods')), home],
  PassengerSavedPlacesScreen: [screen(() => import('./screens/saved_places')), home],
  PassengerSupportScreen: [screen(() => import('./screens/support'))],
  PlatformRulesScreen: [screen(() => import('./screens/platform_rules'))],
  PassengerInboxScreen: [screen(() => import('./screens/inbox'))],
  PassengerInboxThreadScreen: [screen(() => import('./screens/inbox_thread'))],
  PassengerProfileDetailsScreen: [screen(() => import('./screens/profile_details')), buyerProfile],
  PassengerVerificationScreen: [screen(() => import('./screens/verification')), buyerProfile],
  Settings: [screen(() => import('./screens/settings')), screen(() => import('./screens/buyer_settings'))],
  OfflineMapPackGateScreen: [screen(() => import('./screens/offline_map_pack_gate'))],
  ActiveRideChatScreen: [screen(() => import('./screens/active_ride_chat'))],
};

const screenOf = ([passenger, buyer = passenger]: [Screen, Screen?]) => (isKelvoBuyer() ? buyer : passenger);

export const routeScreens = Object.fromEntries(
  Object.entries(screens).map(([name, choice]) => [name, screenOf(choice)]),
) as Record<PassengerRouteName, Screen>;

/** Never fails: a screen that couldn't be loaded tries again when it is drawn. */
export async function loadScreens(routes: string[]): Promise<void> {
  await Promise.allSettled(routes.map((name) => routeScreens[name as PassengerRouteName]?.load?.()));
}
