import { RouteTitle } from '../route_title';

export default function RequestRideRoute() {
  return <RouteTitle route="RequestRide" />;
}
