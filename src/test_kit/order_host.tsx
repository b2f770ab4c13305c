import { useCallback, useEffect, useState } from 'react';
import type { AppLanguage } from '../localisation/languages';
import { type DestinationEntry, initialDestination } from '../marketplace/buyer/checkout/destination';
import { CommerceMap } from '../marketplace/discovery/map/commerce_map';
import type { KelvoOwner } from '../marketplace/runtime/owner';
import { useKelvoSession } from '../marketplace/runtime/pages/session';
import { Button } from '../marketplace/ui_kit/controls/button';
import type { Translate } from '../marketplace/ui_kit/copy/language_from_t';
import { errorCode } from '../marketplace/ui_kit/format/error_code';
import { Frame } from '../marketplace/ui_kit/frame/frame';
import { BuyerOrderSurfaceContext, useBuyerOrderSurface } from '../marketplace/ui_kit/frame/order_surface';
import { OrderPage } from '../marketplace/workspace/order/order_page';
import { type OrderFamily, surfaceOwners } from '../marketplace/workspace/order/order_view';
import { readOrderFamily } from '../marketplace/workspace/order/read_order_family';

type Props = {
  owner: KelvoOwner;
  orderId: string;
  language: AppLanguage;
  t: Translate;
  address: Partial<DestinationEntry>;
};

/** The least that the page of an order needs around it: a session, a read on every wake, and a runner of writes. */
export function OrderHost({ owner, orderId, language, t, address }: Props) {
  const session = useKelvoSession(owner, 'BUYER');
  const [{ family, readEpoch }, setRead] = useState({ family: null as OrderFamily | null, readEpoch: 0 });
  const [failure, setFailure] = useState<string | null>(null);
  const [details, setDetails] = useState(false);
  const [destination, setDestination] = useState({ ...initialDestination, ...address });
  const { context, presentation } = useBuyerOrderSurface(orderId, family ? surfaceOwners(family) : [], session.active);

  const refresh = useCallback(async () => {
    if (!session.actor || !session.active) return;
    const read = await readOrderFamily(owner.api, orderId, session.actor).catch(() => null);
    if (read) setRead((before) => ({ family: read, readEpoch: before.readEpoch + 1 }));
  }, [owner, orderId, session.actor, session.active]);
  useEffect(() => void refresh(), [refresh]);

  const run = (write: () => Promise<unknown>) => write().then(refresh, (error) => setFailure(errorCode(error)));
  return (
    <BuyerOrderSurfaceContext value={context}>
      <Frame
        t={t}
        title={presentation?.title}
        shoppingLanguage={language}
        error={failure}
        onRefresh={refresh}
        watchProtocol={owner.watchProtocol}
        footer={presentation?.action && <Button presentation="primary" {...presentation.action} />}
      >
        {family && (
          <OrderPage
            view={{
              ...family,
              ...{
                api: owner.api,
                watchProtocol: owner.watchProtocol,
                MapComponent: CommerceMap,
                language,
                t,
                session,
              },
              ...{ focused: true, busy: false, pending: false, stale: false, recoveryKind: null, personProfile: null },
              ...{ readEpoch, destination, setDestination, details, run, refresh },
              toggleDetails: () => setDetails(!details),
              open: () => {},
            }}
          />
        )}
      </Frame>
    </BuyerOrderSurfaceContext>
  );
}
