import { ExpenseBreakdown } from '../../buyer/history/expense_breakdown';
import { CourierCards } from '../../buyer/order/cards/courier_cards';
import { DeliveryProgressCard } from '../../buyer/order/cards/delivery_card';
import { PaymentPlanCard } from '../../buyer/order/cards/plan_card';
import { DeliveryQuoteCard } from '../../buyer/order/cards/quote_card';
import { FulfillmentMethods, TrustedCourier } from '../../buyer/order/cards/trusted_courier';
import { canRequestCourier, isAtReceipt, isPickup, ordererPays } from '../../buyer/order/order_decisions';
import { BuyerAccessChoice } from '../../buyer/order/recipient/access_choice';
import { RecipientWorkspace } from '../../buyer/order/recipient/recipient_workspace';
import { PaymentWorkspace } from '../../buyer/payment/payment_workspace';
import { type TransferCard, transferSentBinding } from '../../buyer/payment/transfers';
import { PackingManifest } from '../../collection/shoppers/packing_manifest';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Notice } from '../../ui_kit/controls/notice';
import { orderBucket } from '../../ui_kit/format/order_presentation';
import { Landmark } from '../../ui_kit/frame/landmark';
import { WindowTrouble } from '../chrome/window_trouble';
import { RefusalCases } from '../problems/refusal_cases';
import { Receipt } from './handover_panels';
import { orderNames } from './order_names';
import { isUnsettled, type OrderView } from './order_view';

/** The cards behind "Order details". */
export function OrderDetails({ view }: { view: OrderView }) {
  const { api, order, plan, delivery, language, t, run, session, busy, pending } = view;
  const { actor, generation } = session;
  const isDelivered = !isPickup(order);
  const isCancelled = orderBucket(order) === 'cancelled';
  const isRefused = view.recipient?.roles?.willingness === 'DECLINED';
  const names = orderNames(order, language);
  // The recipient's card has them already.
  const toldOfRecipient = (isDelivered && view.recipient?.preparation_blockers) || [];
  const shared = { api, order, t, run };
  const reportSent = (card: TransferCard) =>
    void run(() => api.paymentSent(order.id, transferSentBinding(order, card)));
  return (
    <>
      {/* Without transfers to sellers it alone tells what is paid. */}
      <Landmark place={order.payment_workspace ? 'expenses' : 'payments'}>
        {view.expenses?.order_id ? (
          <ExpenseBreakdown
            compact
            expense={view.expenses}
            order={order}
            venueNames={names.venueNames}
            lineNames={names.lineNames}
            t={t}
          />
        ) : null}
        {!view.expenses && !view.partial && !isCancelled && <Notice text={t('kelvo.expense.notFinal')} />}
      </Landmark>
      {order.payment_workspace && (
        <Landmark place="payments">
          <PaymentWorkspace
            key={`${order.id}:${order.current_revision}`}
            {...names}
            workspace={order.payment_workspace}
            isCancelled={isCancelled}
            recipientPays={!ordererPays(order)}
            t={t}
            recovery={{ api, order, actor, generation, enabled: session.active, disabled: isUnsettled(view), run }}
            onSent={ordererPays(order) ? reportSent : undefined}
          />
        </Landmark>
      )}
      {isDelivered && (
        <Landmark place="recipient">
          <RecipientWorkspace
            {...shared}
            names={names}
            projection={view.recipient}
            quotes={view.quotes}
            plan={plan?.plan}
            delivery={delivery}
            participant={view.participant}
            busy={busy}
            pending={pending}
            trouble={<WindowTrouble />}
          />
        </Landmark>
      )}
      {delivery?.mission_id ? (
        <Landmark place="access">
          <BuyerAccessChoice {...shared} projection={view.recipient} delivery={delivery} busy={busy || pending} />
        </Landmark>
      ) : null}
      {Boolean(order.packing_manifest) && (
        <PackingManifest
          manifest={order.packing_manifest}
          venueNames={names.lineVenueNames}
          language={language}
          t={t}
        />
      )}
      <Blockers values={order.fulfillment?.blockers.filter((code) => !toldOfRecipient.includes(code))} t={t} />
      {isDelivered && !isCancelled && !order.data.service_agreement && !isRefused && (
        <Landmark place="quote">
          <DeliveryQuoteCard
            {...shared}
            quotes={view.quotes}
            profile={view.personProfile}
            destination={view.destination}
            setDestination={view.setDestination}
            onProfile={view.openProfile}
          />
        </Landmark>
      )}
      {!isCancelled && order.data.service_agreement && (
        <Landmark place="plan">
          <PaymentPlanCard {...shared} plan={plan} />
        </Landmark>
      )}
      <FulfillmentMethods methods={order.fulfillment_methods} language={language} />
      {isDelivered && !isCancelled && (
        <TrustedCourier
          {...shared}
          actor={actor}
          authGeneration={generation}
          language={language}
          disabled={isUnsettled(view) || !session.active}
          refreshVersion={view.readEpoch}
          canRequest={canRequestCourier(order, plan)}
        />
      )}
      <CourierCards {...shared} plan={plan} participant={view.participant} language={language} />
      <RefusalCases view={view} />
      <Landmark place="delivery">
        <DeliveryProgressCard
          expenses={view.expenses}
          {...shared}
          receipt={!isAtReceipt(order, delivery) && <Receipt view={view} />}
          delivery={delivery}
          busy={busy || pending}
        />
      </Landmark>
    </>
  );
}
