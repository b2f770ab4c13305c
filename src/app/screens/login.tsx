import { RouteTitle } from '../route_title';

export default function LoginRoute() {
  return <RouteTitle route="Login" />;
}
