/*
 * Puts together the page of the one portion that the seller store holds open, or a short notice
 * when there is none. The same portion record goes down to the sections for work, decision,
 * preparation, handoff, history and recovery, so they all speak of the same read. The page's only
 * state of its own is a count that the preparation raises when a save leaves trouble and that the
 * decision section receives.
 */
import { Fragment, useState } from 'react';
import { ParticipantPaymentRecoveryWorkspace } from '../../../business/payment_cases/participant_payment_recovery';
import { BusinessPortionProducts } from '../../../business/portions/portion_products';
import { isInPreparation, type SellerPortion } from '../../../business/portions/portion_records';
import { BusinessPortionHistory, BusinessPreparationProgress } from '../../../business/portions/portion_views';
import { PhysicalRecoveryWorkspace } from '../../../protocol/physical_recovery/physical_recovery_workspace';
import { GoodsRecoveryWorkspace } from '../../../protocol/recovery/goods_recovery_workspace';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { Value } from '../../../ui_kit/controls/value';
import { businessDate } from '../../../ui_kit/format/business_dates';
import { BusinessAdvanced } from '../../../ui_kit/looks/business_page/business_options';
import { useSeller, useSellerState } from '../seller_context';
import { readOf } from '../store/seller_state';
import { usePanelInputs } from './panel_inputs';
import { PortionDecision } from './portion_decision';
import { PortionHandoff } from './portion_handoff';
import { PortionPreparation } from './portion_preparation';
import type { OpenPortion } from './portion_read';
import { showsRecovery } from './portion_state';
import { PortionWork } from './portion_work';

function NotRead() {
  const { t } = useSeller();
  const loading = useSellerState((state) => state.loading);
  // A recovery for this view, a pending state or a failure is told by the frame around the page,
  // so the notice keeps silent rather than say it twice.
  const frameTells = useSellerState((state) => showsRecovery(state) || state.pending || state.failure !== null);
  return frameTells ? null : <Notice text={t(loading ? 'kelvo.loading' : 'kelvo.recovery')} />;
}

/**
 * The business look adds its own history once the portion is handed over; the card below lists the
 * entries in either look. Entries are keyed by revision, so a revision may occur only once in a
 * portion's history.
 */
function History({ portion, history }: OpenPortion) {
  const { workspace, language, t } = useSeller();
  return (
    <>
      {workspace.hasBusinessLook && portion.status === 'HANDED_OVER' && (
        <BusinessPortionHistory items={history} language={language} t={t} />
      )}
      <BusinessAdvanced>
        <Card title={t('kelvo.history')}>
          {history.map(({ revision, state, created_at }) => (
            <Fragment key={revision}>
              <Status value={state} t={t} />
              <Value title={t('kelvo.created')} value={created_at && businessDate(created_at, language)} />
            </Fragment>
          ))}
        </Card>
      </BusinessAdvanced>
    </>
  );
}

function Recovery({ portion }: { portion: SellerPortion }) {
  const panel = usePanelInputs();
  // The order's current revision is preferred, then the one read with the portion, then 0. With 4
  // and 3 the panels get 4; with only 3 they get 3.
  const order = {
    id: portion.order_id,
    current_revision: portion.order_current_revision ?? portion.order_revision ?? 0,
  };
  // The physical recovery can't be drawn without an actor, so it alone is left out when there is
  // none.
  return (
    <>
      <GoodsRecoveryWorkspace {...panel} order={order} portion={portion} audience="SELLER" />
      {panel.actor ? (
        <PhysicalRecoveryWorkspace {...panel} actor={panel.actor} orderId={order.id} work={false} />
      ) : null}
      <ParticipantPaymentRecoveryWorkspace {...panel} orderId={order.id} />
    </>
  );
}

export function PortionPage() {
  const { workspace, language, t } = useSeller();
  const open = useSellerState((state) => readOf(state).open);
  // A count and not a flag, so that a second save with the same trouble still changes the prop,
  // from 1 to 2.
  const [troubles, setTroubles] = useState(0);
  if (!open) return <NotRead />;
  const { portion } = open;
  // The key makes React build the sections anew for another portion, so nothing typed or unfolded
  // in their local state carries over. The count of troubles is kept above the key and does go on.
  return (
    <Fragment key={portion.id}>
      <PortionWork portion={portion} />
      {workspace.hasBusinessLook && (
        <>
          {isInPreparation(portion) && <BusinessPreparationProgress language={language} />}
          <BusinessAdvanced active={portion.status === 'READY'}>
            <BusinessPortionProducts portion={portion} language={language} t={t} />
          </BusinessAdvanced>
        </>
      )}
      <PortionDecision portion={portion} troubles={troubles} />
      <PortionPreparation portion={portion} onTrouble={() => setTroubles(troubles + 1)} />
      <PortionHandoff open={open} />
      <History {...open} />
      <Recovery portion={portion} />
    </Fragment>
  );
}
