import { RouteTitle } from '../route_title';

export default function CompleteProfileRoute() {
  return <RouteTitle route="CompleteProfile" />;
}
