import { RouteTitle } from '../route_title';

export default function PassengerSupportRoute() {
  return <RouteTitle route="PassengerSupportScreen" />;
}
