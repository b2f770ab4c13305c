import { RouteTitle } from '../route_title';

export default function ActiveRideChatRoute() {
  return <RouteTitle route="ActiveRideChatScreen" />;
}
