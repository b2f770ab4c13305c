import { useEffect, useState } from 'react';
import { api } from '../../../src/core_api/core_client';
import { CommerceMap } from '../../../src/marketplace/discovery/map/commerce_map';
import { SellerWorkspace } from '../../../src/marketplace/workspace/seller/seller_workspace';
import type { SellerTab } from '../../../src/marketplace/workspace/seller/store/seller_state';
import type { HostProps, WorkbenchPage } from '../page';

/** Opens the person's first business, or the form for a new one. `&tab=staff&point=…` opens another place. */
function Host({ params: { tab, point }, ...host }: HostProps) {
  const [own, setOwn] = useState<{ id: string }[] | null>(null);
  useEffect(() => {
    api.get('/kelvo/businesses').then(
      ({ data }) => setOwn(data),
      () => setOwn([]),
    );
  }, []);
  if (!own) return null;
  const firstTab = (tab as SellerTab | undefined) ?? (own.length ? 'seller' : 'businessForm');
  return (
    <SellerWorkspace
      {...host}
      MapComponent={CommerceMap}
      initialSellerTab={firstTab}
      initialBusinessId={own[0]?.id}
      initialPointId={point}
    />
  );
}

export const pages: Record<string, WorkbenchPage> = {
  seller: { context: 'SELLER', people: ['owner', 'preparer', 'newcomer'], Host },
};
