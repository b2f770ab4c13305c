import { RouteTitle } from '../route_title';

export default function BuyerProfileRoute() {
  return <RouteTitle route="PassengerProfileDetailsScreen" />;
}
