import { RouteTitle } from '../route_title';

export default function BuyerSettingsRoute() {
  return <RouteTitle route="Settings" />;
}
