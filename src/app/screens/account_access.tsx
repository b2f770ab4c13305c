/*
 * Draws the plain title page with its links for `AccountAccess`.
 */
import { RouteTitle } from '../route_title';

export default function AccountAccessRoute() {
  return <RouteTitle route="AccountAccess" />;
}
