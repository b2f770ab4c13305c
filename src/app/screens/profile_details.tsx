import { RouteTitle } from '../route_title';

export default function PassengerProfileDetailsRoute() {
  return <RouteTitle route="PassengerProfileDetailsScreen" />;
}
