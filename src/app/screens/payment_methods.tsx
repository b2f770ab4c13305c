import { RouteTitle } from '../route_title';

export default function PassengerPaymentMethodsRoute() {
  return <RouteTitle route="PassengerPaymentMethodsScreen" />;
}
