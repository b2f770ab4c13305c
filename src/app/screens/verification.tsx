import { RouteTitle } from '../route_title';

export default function PassengerVerificationRoute() {
  return <RouteTitle route="PassengerVerificationScreen" />;
}
