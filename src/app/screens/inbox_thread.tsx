import { RouteTitle } from '../route_title';

export default function PassengerInboxThreadRoute() {
  return <RouteTitle route="PassengerInboxThreadScreen" />;
}
