import { RouteTitle } from '../route_title';

export default function PassengerSavedPlacesRoute() {
  return <RouteTitle route="PassengerSavedPlacesScreen" />;
}
