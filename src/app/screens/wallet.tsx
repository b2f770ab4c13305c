import { RouteTitle } from '../route_title';

export default function WalletRoute() {
  return <RouteTitle route="WalletScreen" />;
}
