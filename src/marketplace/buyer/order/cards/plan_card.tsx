import { useContext } from 'react';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { catalogueText, type Translate } from '../../../ui_kit/copy/language_from_t';
import { planBinding } from '../../../ui_kit/format/bindings';
import { DueContext } from '../../../ui_kit/frame/landmark';
import { canRequestCourier, courierSearchBody, openRoutes, ordererPays, planConsentBody } from '../order_decisions';
import type { FollowedOrder, PlanRead, RunWrite } from '../order_reads';

type Props = {
  api: Pick<KelvoAPI, 'planAction' | 'generate'>;
  order: FollowedOrder;
  plan: PlanRead | null;
  t: Translate;
  run: RunWrite;
};

export function PaymentPlanCard({ api, order, plan: read, t, run }: Props) {
  const family = order.data.settlement?.family;
  const terms = catalogueText(t, `kelvo.mode${family}Body`);
  const routes = openRoutes(order, read);
  const isDue = useContext(DueContext);
  return (
    <Card title={t('kelvo.paymentPlan')}>
      {terms ? <Notice text={terms} /> : null}
      <Blockers values={read?.readiness?.blockers} t={t} />
      {routes.map((route) => (
        <Card key={route.id} title={t(route.method === 'CASH' ? 'kelvo.cash.route' : 'kelvo.transfer.workspace')}>
          {route.public_instructions ? <Notice text={route.public_instructions} /> : null}
          {route.a_route === 'A2' ? (
            <Notice text={t('kelvo.a2Unavailable')} />
          ) : (
            <Button
              secondary={!isDue('choosePlan')}
              title={t('kelvo.chooseRoute')}
              onPress={() => run(() => api.planAction(order.id, 'create', planBinding(order, read, route)))}
            />
          )}
        </Card>
      ))}
      {read?.plan?.state === 'PENDING_PAYER_CONSENT' && ordererPays(order) && (
        <Button
          secondary={!isDue('agreePlan')}
          title={t('kelvo.consentPlan')}
          onPress={() => run(() => api.planAction(order.id, 'consent', planConsentBody(order, read)))}
        />
      )}
      {canRequestCourier(order, read) && (
        <Button
          secondary={!isDue('findCourier')}
          title={t('kelvo.requestCourier')}
          onPress={() =>
            run(() => api.generate(order.id, { dispatch_mode: 'COMPETITIVE', ...courierSearchBody(order) }))
          }
        />
      )}
      <Notice text={t('kelvo.noRealMoney')} />
    </Card>
  );
}
