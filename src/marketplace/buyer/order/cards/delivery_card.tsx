import type { ReactNode } from 'react';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { deliveryBinding } from '../../../ui_kit/format/bindings';
import { amount } from '../../../ui_kit/format/reads';
import { Landmark } from '../../../ui_kit/frame/landmark';
import type { OrderExpense } from '../../history/expense_record';
import { PaymentInstruction } from '../../payment/payment_instruction';
import { buyerCashBinding, canConfirmReceipt, isStillAsked, ordererPays, serviceAttempts } from '../order_decisions';
import type { Delivery, FollowedOrder, RunWrite } from '../order_reads';
import { BuyerCashSettlement } from './cash_settlement';

type Props = {
  api: Pick<KelvoAPI, 'deliver'>;
  order: FollowedOrder;
  delivery: Delivery | null;
  expenses: OrderExpense | null;
  busy: boolean;
  t: Translate;
  run: RunWrite;
  /** The card of the receipt's code, unless the receipt is the page itself. */
  receipt?: ReactNode;
};

const measure = (size: number | string | null | undefined, unit: string) => (Number(size) ? `${size} ${unit}` : null);

export function DeliveryProgressCard({ api, order, delivery, busy, t, run, receipt, expenses }: Props) {
  const assignment = order.assignment_reference;
  if (!assignment || !delivery?.mission_id) return null;
  const { financial } = delivery;
  const hasCodes = delivery.protocol_revision === 2;
  const send = (action: string, fields: object) =>
    run(() =>
      api.deliver(assignment.id, action, { ...deliveryBinding(delivery, order.context_generation), ...fields }),
    );
  return (
    <Card title={t('kelvo.deliveryProgress')}>
      <Status value={delivery.physical_delivery_state} t={t} />
      <Value title={t('kelvo.routeDistance')} value={measure(delivery.distance_km, t('kelvo.map.km'))} />
      <Value title={t('kelvo.routeDuration')} value={measure(delivery.duration_min, t('kelvo.map.minutes'))} />
      <Status value={delivery.exception_state || 'STANDARD'} t={t} />
      <Blockers values={financial?.blockers} t={t} />
      <Blockers values={delivery.terminal_work_review?.blockers} t={t} />
      <Blockers values={delivery.physical_blockers} t={t} />
      <Notice text={t('kelvo.selfSeparate')} />
      {hasCodes && receipt}
      {canConfirmReceipt(order, delivery) && (
        <>
          <Notice text={t('kelvo.selfConsent')} />
          <Button title={t('kelvo.confirmSelf')} onPress={() => send('recipient-confirm', { consent: true })} />
        </>
      )}
      {financial?.cash_workspace ? (
        <BuyerCashSettlement
          order={order}
          delivery={delivery}
          expenses={expenses}
          busy={busy}
          t={t}
          onSent={(card) => run(() => api.deliver(assignment.id, 'sent', buyerCashBinding(order, delivery, card)))}
        />
      ) : (
        serviceAttempts(delivery)
          .filter((attempt) => isStillAsked(order, attempt))
          .map(({ attempt_id, revision, state, data }) => (
            <Landmark key={attempt_id} place={`service:${attempt_id}`}>
              <Card title={t('kelvo.servicePayment')}>
                <Value title={t('kelvo.servicePayment')} value={amount(data?.amount, data?.currency)} />
                <Status value={state} t={t} />
                {!ordererPays(order) && state === 'AWAITING_TRANSFER' && (
                  <Notice text={t('kelvo.recipient.RECIPIENT')} />
                )}
                <PaymentInstruction instruction={data?.instruction} t={t} />
                {ordererPays(order) && state === 'AWAITING_TRANSFER' && (
                  <Button
                    title={t('kelvo.markSent')}
                    disabled={busy}
                    onPress={() => send('sent', { attempt_id, attempt_revision: revision })}
                  />
                )}
                {state === 'PAYER_REPORTED_SENT' && <Notice text={t('kelvo.transfer.noRepeat')} />}
              </Card>
            </Landmark>
          ))
      )}
      {Boolean(delivery.failed_handoff) && <Notice text={t('kelvo.failedHandoff')} />}
      <Value title={t('kelvo.deliveredPackages')} value={delivery.per_package_handoffs?.length} />
      {delivery.state === 'DELIVERED' && <Notice text={t('kelvo.receiptHistory')} />}
    </Card>
  );
}
