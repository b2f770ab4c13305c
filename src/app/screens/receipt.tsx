import { RouteTitle } from '../route_title';

export default function PassengerReceiptRoute() {
  return <RouteTitle route="PassengerReceiptScreen" />;
}
