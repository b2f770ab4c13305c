import { RouteTitle } from '../route_title';

export default function OfflineMapPackGateRoute() {
  return <RouteTitle route="OfflineMapPackGateScreen" />;
}
