/*
 * Draws what a buyer can do about an order's goods: answer a source refusal, consent to successor
 * terms or ask for cancellation. Texts, order, typed reason and API all come from the one panel
 * that the workspace passes in. Each press goes through RecoveryButton to panel.send, which sends
 * nothing while the panel is blocked. SuccessorTerms and CancellationRequest decide for themselves
 * whether they apply, and draw nothing when they don't.
 */
import { fieldsOf } from '../../../toolkit/lenient_values';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import type { GoodsRecoveryCase, GoodsRecoveryCaseList } from './goods_recovery_cases';
import type { GoodsRecoveryKey } from './goods_recovery_text';
import type { RecoveryControls } from './recovery_controls';

type Panel = { panel: RecoveryControls };

/**
 * `sends` has to start the request when called, not be a request already under way, because
 * panel.send calls it only after its own check. `when` can only narrow: a blocked panel disables
 * the button whatever it says.
 */
export function RecoveryButton({
  panel,
  title,
  when = true,
  secondary,
  sends,
}: Panel & { title: GoodsRecoveryKey; when?: boolean; secondary?: boolean; sends(): Promise<unknown> }) {
  return (
    <Button
      literal
      secondary={secondary}
      title={panel.text(title)}
      disabled={panel.isBlocked || !when}
      onPress={() => panel.send(sends)}
    />
  );
}

export function RefusalChoice({
  panel,
  refusal,
}: Panel & { refusal: GoodsRecoveryCaseList['source_refusals'][number] }) {
  const body = { ...panel.buyerBody, package_revision: refusal.package_revision };
  // Returns a function, so drawing the buttons sends nothing and the request starts on the press.
  const resolve = (action: string) => () => panel.api.resolveSourceRecovery(panel.order.id, refusal.id, action, body);
  return (
    <>
      <RecoveryButton panel={panel} title="correction" sends={resolve('rework')} />
      <RecoveryButton secondary panel={panel} title="remove" sends={resolve('remove')} />
    </>
  );
}

export function SuccessorTerms({ panel, one }: Panel & { one: GoodsRecoveryCase }) {
  const { api, order, t, buyerBody } = panel;
  if (one.family !== 'OBSERVED_SOURCE' || one.state !== 'AWAITING_BUYER_SOURCE_CONSENT') return null;
  // Missing data or terms fall back to an empty object, which leaves each field undefined instead
  // of throwing.
  const {
    product_name,
    unit_price,
    currency_code,
    unit,
    requested_quantity: quantity,
    attributes,
  } = one.data?.proposed_terms ?? {};
  const line = one.binding?.line_id ?? '';
  // The quantity goes back just as it was displayed, together with the revision of the case that
  // it was read from. Consent thus names the terms on screen.
  const consent = { ...buyerBody, expected_revision: one.revision, approve_exact_successor_terms: true, quantity };
  return (
    <>
      <Notice text={panel.text('review')} />
      <Value userText title={t('kelvo.product')} value={panel.nameOf(product_name)} />
      <Value title={t('kelvo.price')} value={[unit_price, currency_code, unit].filter(Boolean).join(' / ')} />
      <Value title={t('kelvo.quantity')} value={quantity} />
      {attributes && (
        <Notice
          text={Object.values(attributes)
            .filter((value) => ['string', 'number'].includes(typeof value))
            .join(' · ')}
        />
      )}
      <RecoveryButton
        panel={panel}
        title="confirm"
        when={Boolean(quantity)}
        sends={() => api.confirmObservedRecovery(order.id, line, consent)}
      />
      <RecoveryButton
        secondary
        panel={panel}
        title="remove"
        sends={() => api.removeObservedRecovery(order.id, line, buyerBody)}
      />
    </>
  );
}

export function CancellationRequest({ panel }: Panel) {
  const { api, order, list } = panel;
  const isDelivered = fieldsOf(order.delivery_summary).physical_delivery_state === 'DELIVERED';
  // Before the first list arrives the second test is undefined, so the request is drawn, but its
  // button stays disabled because a panel without a read value is blocked.
  if (isDelivered || list?.cases.some(({ family }) => family === 'ORDER_CANCELLATION')) return null;
  return (
    <>
      <Notice text={panel.text('cancelHelp')} />
      <RecoveryButton
        secondary={!panel.mustCancel}
        panel={panel}
        title="cancel"
        when={panel.reason.trim() !== ''}
        sends={() => api.requestRecoveryCancellation(order.id, panel.buyerBody)}
      />
    </>
  );
}
