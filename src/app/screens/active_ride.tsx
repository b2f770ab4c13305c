import { RouteTitle } from '../route_title';

export default function ActiveRideRoute() {
  return <RouteTitle route="ActiveRide" />;
}
