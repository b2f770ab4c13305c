import { RouteTitle } from '../route_title';

export default function HomeRoute() {
  return <RouteTitle route="Home" />;
}
