import { SellerWorkspace } from '../../../src/marketplace/workspace/seller/seller_workspace';
import type { SellerTab } from '../../../src/marketplace/workspace/seller/store/seller_state';
import type { WorkbenchPage } from '../page';

export const pages: Record<string, WorkbenchPage> = {
  seller: {
    context: 'SELLER',
    people: ['owner', 'preparer', 'newcomer'],
    Host: ({ params: { tab, business, point }, ...host }) => (
      <SellerWorkspace
        {...host}
        initialSellerTab={tab as SellerTab}
        initialBusinessId={business}
        initialPointId={point}
      />
    ),
  },
};
