/*
 * Shows a seller where a portion stands and takes the decision on it. The selectors work out one
 * issue and a list of blockers from the shared seller state, and the buttons hand their writes to
 * the portion's flows. Rejecting takes two steps: the first press only marks this portion in the
 * state, which opens a form, and confirming there sends the reason. The business look adds
 * instructions and a part for goods whose freshness has to be renewed.
 */
import { View } from 'react-native';
import { portionText } from '../../../business/portions/portion_copy';
import { isInPreparation, type SellerPortion } from '../../../business/portions/portion_records';
import { BusinessPortionInstructions } from '../../../business/portions/portion_views';
import { SellerUnavailableForm } from '../../../business/portions/seller_unavailable_form';
import { preparationOfferAccepted } from '../../../collection/work_offers/work_offer';
import { currentSellerFreshness } from '../../../protocol/seller_pickup/pickup_freshness';
import { SellerFreshnessRecovery } from '../../../protocol/seller_pickup/seller_freshness_recovery';
import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { Notice } from '../../../ui_kit/controls/notice';
import { Status } from '../../../ui_kit/controls/status';
import { useRevealed } from '../../../ui_kit/frame/frame_scroll';
import { BusinessInlineAction, BusinessPrimaryAction } from '../../../ui_kit/looks/business_page/business_actions';
import { BusinessForm } from '../../../ui_kit/looks/business_page/business_form';
import { BusinessAdvanced } from '../../../ui_kit/looks/business_page/business_options';
import { TroubleInWindow } from '../../chrome/window_trouble';
import { useSeller, useSellerState } from '../seller_context';
import { gatesOf, readOf } from '../store/seller_state';
import { askWhatIsUnavailable, fulfill, reject } from './portion_flows';
import {
  isBlocked,
  portionIdentity,
  portionProjection,
  portionScope,
  portionTrouble,
  showsRecovery,
} from './portion_state';

type Props = { portion: SellerPortion };
type DecisionProps = Props & {
  /** Brings what holds the portion back into sight whenever it rises. */
  troubles: number;
};

/** Why the window's buttons are off. It closes before its own write begins. */
function Trouble() {
  const { language, t } = useSeller();
  // The kind of recovery is passed on only while recovery is to be shown, so a leftover record
  // does not appear as trouble in the window.
  const trouble = useSellerState((state) => ({
    pending: state.pending,
    lost: showsRecovery(state) ? state.recovery?.kind : undefined,
  }));
  return <TroubleInWindow {...trouble} language={language} t={t} />;
}

/**
 * Both buttons and the form share one disabled state, so a portion that becomes blocked with the
 * form open cannot be rejected from it either.
 */
function AcceptOrReject({ portion }: Props) {
  const { workspace, language, t } = useSeller();
  const disabled = useSellerState(isBlocked);
  // The state holds the identity of the portion asked about and not a plain flag, so a question
  // opened for one portion does not appear on another.
  const isAsking = useSellerState((state) => state.unavailableFor === portionIdentity(state));
  return (
    <>
      <BusinessPrimaryAction>
        <Button
          title={t('kelvo.acceptOrder')}
          disabled={disabled}
          onPress={() => fulfill(workspace, portion, 'accept', { can_fulfill: true })}
        />
      </BusinessPrimaryAction>
      {workspace.hasBusinessLook && <BusinessPortionInstructions language={language} />}
      <BusinessInlineAction>
        <Button
          secondary
          title={t('kelvo.rejectOrder')}
          disabled={disabled}
          onPress={() => askWhatIsUnavailable(workspace)}
        />
      </BusinessInlineAction>
      {isAsking && (
        <SellerUnavailableForm
          lines={portion.lines}
          language={language}
          t={t}
          disabled={disabled}
          trouble={<Trouble />}
          onCancel={() => workspace.set({ unavailableFor: null })}
          onConfirm={(reason) => reject(workspace, portion, reason)}
        />
      )}
    </>
  );
}

/** Goods are renewed where they are offered. */
function Freshness({ portion }: Props) {
  const { workspace, language, t } = useSeller();
  // The portion may name its trading point by either of the two ids, so both are compared. Before
  // the points are read this is undefined.
  const point = useSellerState(readOf).points?.find(({ id, source_point_id }) =>
    [id, source_point_id].includes(portion.trading_point_id),
  );
  const { listings } = useSellerState(gatesOf);
  const scope = useSellerState(portionScope);
  const projection = useSellerState(portionProjection);
  // Through the write slot, so that the page shows that it reads.
  const readNow = () => workspace.run(async () => undefined, undefined, true);
  // The way to the products needs three things at once: the listings gate, a point that was found,
  // and at least one current freshness code. If one is missing, the recovery part stands alone.
  return (
    <>
      <SellerFreshnessRecovery owner={scope} projection={projection} language={language} onRefresh={readNow} />
      {listings && point && currentSellerFreshness(scope, projection).length > 0 && (
        <Button title={t('ops.products')} onPress={() => workspace.choose({ point, tab: 'seller' })} />
      )}
    </>
  );
}

/** Where the portion stands, what holds it back, and the seller's yes or no. */
export function PortionDecision({ portion, troubles }: DecisionProps) {
  const { workspace, language, t } = useSeller();
  const { hasBusinessLook } = workspace;
  // Reveals the notice's box again when the count of troubles changes, even if the text in it is
  // the same as before.
  const box = useRevealed(troubles);
  // A portion being prepared under an offer that this person has not accepted gets its own
  // message, which takes precedence over the general trouble.
  const issue = useSellerState((state) =>
    isInPreparation(portion) && !preparationOfferAccepted(portion, state.session.actor)
      ? portionText(language, 'preparedByOther')
      : portionTrouble(state, hasBusinessLook, language).issue,
  );
  // Read apart from the issue, so the blockers are still listed when the message about another
  // preparer has replaced the issue's text.
  const blockers = useSellerState((state) => portionTrouble(state, hasBusinessLook, language).blockers);
  // The outer box is drawn even without an issue, so the ref has a view to reveal, and
  // collapsable={false} keeps Android from flattening it away. Yes or no is offered only for a
  // portion outside a venue group that is still waiting for its answer: one that is READY shows
  // its status without the buttons.
  return (
    <>
      <View ref={box} collapsable={false}>
        {issue ? <Notice text={issue} /> : null}
      </View>
      <BusinessForm title={t('kelvo.fulfillment')}>
        <BusinessAdvanced>
          <Status value={portion.status} t={t} />
        </BusinessAdvanced>
        {hasBusinessLook && <Freshness portion={portion} />}
        <Blockers values={blockers} t={t} />
        {portion.delivery_review ? <Notice text={t('kelvo.failedHandoff')} /> : null}
        {!portion.venue_group_id && portion.status === 'AGREED_PENDING_FULFILLMENT' && (
          <AcceptOrReject portion={portion} />
        )}
      </BusinessForm>
    </>
  );
}
