import { RouteTitle } from '../route_title';

export default function PassengerHistoryRoute() {
  return <RouteTitle route="PassengerHistoryScreen" />;
}
