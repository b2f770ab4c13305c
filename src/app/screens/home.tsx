import { RequestRideGateScreen } from '../../gates/request_ride_gate_screen';
import type { PassengerScreenProps } from '../../navigation/routes';
import { RouteTitle } from '../route_title';

/** Stands behind every route that leads home. */
export default function HomeRoute({ route }: PassengerScreenProps<'Home'>) {
  return (
    <RequestRideGateScreen
      passengerId={route.params?.passengerId}
      home={<RouteTitle route="RequestRide" />}
      buyerRoot={<RouteTitle route="CustomerKelvo" />}
    />
  );
}
