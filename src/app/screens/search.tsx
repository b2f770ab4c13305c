import { RouteTitle } from '../route_title';

export default function SearchRoute() {
  return <RouteTitle route="SearchScreen" />;
}
