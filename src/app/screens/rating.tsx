import { RouteTitle } from '../route_title';

export default function PassengerRatingRoute() {
  return <RouteTitle route="PassengerRatingScreen" />;
}
