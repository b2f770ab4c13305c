import { RouteTitle } from '../route_title';

export default function CustomerKelvoRoute() {
  return <RouteTitle route="CustomerKelvo" />;
}
