import { RouteTitle } from '../route_title';

export default function MyReservationsRoute() {
  return <RouteTitle route="MyReservationsScreen" />;
}
