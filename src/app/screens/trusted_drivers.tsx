import { RouteTitle } from '../route_title';

export default function TrustedDriversRoute() {
  return <RouteTitle route="TrustedDriversScreen" />;
}
