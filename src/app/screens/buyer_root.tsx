import { useState } from 'react';
import { customerKelvo } from '../../marketplace/runtime/owner';
import { useKelvoSession } from '../../marketplace/runtime/pages/session';
import { RouteTitle } from '../route_title';

/** Binds the marketplace's runtime to the buyer. The pages that will stand on it aren't built yet. */
export default function BuyerRoot() {
  const [owner] = useState(customerKelvo);
  const { actor, account, error } = useKelvoSession(owner, 'BUYER');
  return <RouteTitle route="CustomerKelvo" details={[error ?? (actor && account?.full_name) ?? '']} />;
}
