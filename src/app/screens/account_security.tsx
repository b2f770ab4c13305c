import { RouteTitle } from '../route_title';

export default function AccountSecurityRoute() {
  return <RouteTitle route="AccountSecurity" />;
}
