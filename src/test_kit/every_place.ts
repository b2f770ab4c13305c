// Every route and tab, for the tests that open them all: in the browser and with the phone's halves. The types refuse
// a table that lacks one.
import { requiredPerson } from '../../local_service/accounts/people';
import { readyAtCounter } from '../../local_service/marketplace/handover/seller/counter_order';
import { orderAtStall } from '../../local_service/marketplace/order_life/refusals/order_at_stall';
import type { World } from '../../local_service/world';
import type { ShoppingScope } from '../marketplace/discovery/catalogue/offers_query';
import type { SellerState, SellerTab } from '../marketplace/workspace/seller/store/seller_state';
import type { BuyerState, Tab } from '../marketplace/workspace/store/buyer_state';
import type { PassengerRouteName, PassengerRoutes } from '../navigation/routes';

type Route = { name: PassengerRouteName; params?: object };

const listed = (routes: Partial<PassengerRoutes>) =>
  Object.entries(routes).map(([name, params]) => ({ name, params }) as Route);

/** Gives this person what the routes show as it goes. The running ride comes last, as it takes over every other. */
export function* everyRoute(world: World, phone: string): Generator<Route> {
  const made = (name: string, input: object) => (world.operations.run(name, { phone, ...input }) as { id: string }).id;
  const passengerId = requiredPerson(world, phone).id;
  world.operations.run('rides', { automatic: false });
  const pastRide = made('add_ride', { status: 'completed' });
  const atRest = {
    PassengerRatingScreen: { rideId: pastRide, passengerId },
    PassengerReceiptScreen: { rideId: pastRide },
    PassengerHistoryScreen: { passengerId },
    TrustedDriversScreen: undefined,
    MyReservationsScreen: { passengerId },
    WalletScreen: { passengerId },
    SearchScreen: { passengerId },
    Menu: undefined,
    PassengerPaymentMethodsScreen: undefined,
    PassengerSavedPlacesScreen: undefined,
    PassengerSupportScreen: undefined,
    PlatformRulesScreen: undefined,
    PassengerInboxScreen: undefined,
    PassengerInboxThreadScreen: { threadId: made('notice', { notice: 'documents' }) },
    PassengerProfileDetailsScreen: undefined,
    PassengerVerificationScreen: undefined,
    Settings: undefined,
    OfflineMapPackGateScreen: undefined,
    AccountSecurity: { mode: 'manage' as const },
    AccountAccess: undefined,
    CompleteProfile: undefined,
    Login: undefined,
    CustomerKelvo: undefined,
    RequestRide: { passengerId },
    Home: { passengerId },
  };
  yield* listed(atRest);

  const rideId = made('add_ride', { status: 'accepted' });
  yield* listed({
    ActiveRide: { rideId },
    ActiveRideChatScreen: { rideId },
    TrustedDriverFlowScreen: { preRideId: rideId, passengerId, vehicleClass: 'economy' },
  } satisfies Omit<PassengerRoutes, keyof typeof atRest>);
}

/** A workspace whose tab has all that it asked for. */
export const WELL_READ = { loading: false, stale: false, failure: null };

const tabsOf = <Name extends string, State>(tabs: Record<Name, State>) =>
  (Object.keys(tabs) as Name[]).map((tab) => ({ ...tabs[tab], tab }));

/** For a buyer who looks at an offer of a bazaar. They get an order with a line that the courier refused. */
export function everyBuyerTab(world: World, phone: string, open: Pick<BuyerState, 'shopping' | 'selected'>) {
  requiredPerson(world, phone).countryCode = 'TJ';
  const orderID = orderAtStall(world, phone).id;
  world.operations.run('courier_refuses_line', { phone });
  const stall = { business: open.selected?.business_id, point: open.selected?.trading_point_id };
  return tabsOf<Tab, Partial<BuyerState>>({
    offer: {},
    browse: {},
    zemraBrowse: {},
    storefront: { shopping: { ...open.shopping, ...stall, kind: 'STOREFRONT' } as ShoppingScope },
    markets: {},
    commerce: {},
    basket: {},
    orders: {},
    expenses: {},
    order: { orderID },
    orderExpenses: { orderID },
    replace: { orderID },
    resolution: { orderID },
  });
}

/** For the workbench's owner, who gets an order at the stall `point`. */
export function everySellerTab(world: World) {
  const { portion } = readyAtCounter(world);
  const tabs = tabsOf<SellerTab, Partial<SellerState>>({
    seller: {},
    offerForm: {},
    portions: {},
    portion: { portionID: portion.id },
    profileDrafts: {},
    unplacedOffers: {},
    preferredZemra: {},
    marketLocation: {},
    marketPlace: {},
    staff: {},
    partnerOnboarding: {},
    workOffers: {},
    myVenue: {},
    businessForm: {},
  });
  return { point: portion.point.id, tabs };
}
