import { RouteTitle } from '../route_title';

export default function MenuRoute() {
  return <RouteTitle route="Menu" />;
}
