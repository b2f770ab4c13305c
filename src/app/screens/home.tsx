/*
 * Hands the gate both possible homes, the ride request and the marketplace, with the passenger id
 * from the route.
 */
import { RequestRideGateScreen } from '../../gates/request_ride_gate_screen';
import type { PassengerScreenProps } from '../../navigation/routes';
import { RequestRideScreen } from '../../ride_request/home/request_ride_screen';
import { loadedLater } from '../loaded_later';
import { ScreenLoading } from '../screen_loading';

/** The passenger's edition never evaluates the marketplace. */
export const BuyerRoot = loadedLater(() => import('./buyer_root'), ScreenLoading);

/**
 * Creating an element doesn't run its component, so the home that the gate doesn't draw costs
 * nothing more than its props.
 */
export default function HomeRoute({ route, navigation }: PassengerScreenProps<'Home'>) {
  return (
    <RequestRideGateScreen
      passengerId={route.params?.passengerId}
      home={<RequestRideScreen route={route} navigation={navigation} />}
      buyerRoot={<BuyerRoot route={route} navigation={navigation} />}
    />
  );
}
