import { RouteTitle } from '../route_title';

export default function TrustedDriverFlowRoute() {
  return <RouteTitle route="TrustedDriverFlowScreen" />;
}
