import { RouteTitle } from '../route_title';

export default function PassengerInboxRoute() {
  return <RouteTitle route="PassengerInboxScreen" />;
}
