import { RouteTitle } from '../route_title';

export default function PlatformRulesRoute() {
  return <RouteTitle route="PlatformRulesScreen" />;
}
