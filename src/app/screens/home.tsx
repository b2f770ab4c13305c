import { RequestRideGateScreen } from '../../gates/request_ride_gate_screen';
import type { PassengerScreenProps } from '../../navigation/routes';
import { RequestRideScreen } from '../../ride_request/home/request_ride_screen';
import { RouteTitle } from '../route_title';

/** Stands behind every route that leads home. */
export default function HomeRoute({ route, navigation }: PassengerScreenProps<'Home'>) {
  return (
    <RequestRideGateScreen
      passengerId={route.params?.passengerId}
      home={<RequestRideScreen route={route} navigation={navigation} />}
      buyerRoot={<RouteTitle route="CustomerKelvo" />}
    />
  );
}
