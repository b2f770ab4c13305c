import { RouteTitle } from '../route_title';

export default function SettingsRoute() {
  return <RouteTitle route="Settings" />;
}
