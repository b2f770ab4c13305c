/*
 * Draws one order's goods recovery as a card, for the buyer or for one seller. useRecoveryControls
 * reads the list and sends the writes, and GoodsRecovery turns its state into notices, refusals,
 * cases and a reason field. The buyer's parts and the seller's parts take that same panel, so the
 * one typed reason serves whichever action is pressed. The exported component only adds a key that
 * ties the state to its owner.
 */
import { Blockers } from '../../ui_kit/controls/blockers';
import { Card } from '../../ui_kit/controls/card';
import { DetailDisclosure } from '../../ui_kit/controls/detail_disclosure';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { orderBucket } from '../../ui_kit/format/order_presentation';
import { Landmark } from '../../ui_kit/frame/landmark';
import { UnsettledWrite, useTellsUnsettled } from '../../ui_kit/frame/unsettled_write';
import { recoveryMessage } from '../../ui_kit/recovery/recovery_copy';
import { CancellationRequest, RefusalChoice, SuccessorTerms } from './buyer_actions';
import { asksToStop, caseTitleKey, goodsRecoveryMessage } from './goods_recovery_cases';
import { type GoodsRecoveryInputs, useRecoveryControls } from './recovery_controls';
import { SellerCaseActions, SellerReport, useSellerEntries } from './seller_actions';

function GoodsRecovery(inputs: GoodsRecoveryInputs) {
  const panel = useRecoveryControls(inputs);
  // Runs for a buyer too, because hooks must be called in the same order on each render. It finds
  // no target then.
  const seller = useSellerEntries(panel);
  const { list, text, language, t, failure, refusal, unknown } = panel;
  const isBuyer = inputs.audience === 'BUYER';
  // What went wrong before still shows, but there may be nothing left to give a reason for.
  const takesReason = isBuyer ? orderBucket(inputs.order) !== 'cancelled' : seller.takesReason;
  // Both are empty until a list arrives, so the drawing below needs no check of its own.
  const { cases = [], source_refusals = [] } = list ?? {};
  const hasCases = cases.length + source_refusals.length > 0;
  const tellsUnsettled = useTellsUnsettled(unknown, panel.wayOut);
  // What is read again after a failure would flicker at each try.
  const isLoading = panel.reading && failure === null;
  // A failed first read is enough to show a buyer the card. For a seller a failure counts only
  // once some list was read, so a first read that fails doesn't bring up the panel by itself.
  const hasTrouble = tellsUnsettled || refusal !== null || (failure !== null && (isBuyer || list !== undefined));
  // A seller with no cases, no ready target and no trouble sees nothing unless the host sets
  // `expanded`. Both early returns stand after the last hook, which has to stay so.
  if (!inputs.expanded && !hasCases && !hasTrouble && !seller.target) return null;
  if (!inputs.enabled) {
    return (
      <Card title={text('title')}>
        <Notice text={text('retained')} />
      </Card>
    );
  }

  // A refusal is held back while a write is unknown, so that the card doesn't call refused what
  // may have gone through. A list that is no longer fresh stays on screen under the 'retained'
  // notice, except while 'loading' is shown.
  const card = (
    <Card title={text('title')}>
      {isLoading && <Notice text={text('loading')} />}
      {failure && <Notice text={recoveryMessage(failure, language)} />}
      {refusal !== null && !unknown && (
        <Blockers values={[refusal]} t={t} language={language} audience={inputs.audience} />
      )}
      {list && !panel.fresh && !isLoading && <Notice text={text('retained')} />}
      {unknown && (
        <UnsettledWrite
          {...panel.wayOut}
          api={inputs.api}
          t={t}
          language={language}
          notice={text('unknown')}
          checkTitle={text('reconcile')}
        />
      )}
      {list && !hasCases && !seller.target && <Notice text={text('empty')} />}
      {source_refusals.map((one) => (
        <Landmark key={one.id} place={`goods:${one.id}`}>
          <Card userText title={panel.nameOf(one.product_name) || text('source')}>
            <Notice text={text('source')} />
            {isBuyer && <RefusalChoice panel={panel} refusal={one} />}
          </Card>
        </Landmark>
      ))}
      {cases.map((one) => (
        <Landmark
          key={one.case_id}
          place={`goods:${one.case_id}`}
          // A seller in the middle of the order's form would go on preparing it.
          isUrgent={!isBuyer && asksToStop(one, inputs.portion?.id)}
        >
          <Card title={text(caseTitleKey(one))}>
            <Notice text={goodsRecoveryMessage(one, language)} />
            {isBuyer ? (
              <SuccessorTerms panel={panel} one={one} />
            ) : (
              <SellerCaseActions panel={panel} seller={seller} one={one} />
            )}
          </Card>
        </Landmark>
      ))}
      {takesReason && (
        <Landmark place="cancellation">
          <Field multiline title={text('reason')} value={panel.reason} onChange={panel.setReason} />
        </Landmark>
      )}
      {isBuyer ? takesReason && <CancellationRequest panel={panel} /> : <SellerReport panel={panel} seller={seller} />}
    </Card>
  );
  if (isBuyer) return card;
  // Unfolded, not taken out of its fold: that would start an open camera afresh.
  return (
    <DetailDisclosure title={text('title')} identity={panel.identity} unfolded={hasCases || tellsUnsettled}>
      {card}
    </DetailDisclosure>
  );
}

/** What went wrong with an order's goods, and its cancellation: for the buyer or for one seller. */
export function GoodsRecoveryWorkspace(inputs: GoodsRecoveryInputs) {
  const { actor, generation, order, portion, audience } = inputs;
  // Another account, order, portion or audience gives another key, which remounts the panel and
  // drops the typed reason, the seller's entries and an open camera. Revisions aren't in the key,
  // so a new revision of the same order keeps them.
  return <GoodsRecovery key={JSON.stringify([actor, generation, order.id, portion?.id, audience])} {...inputs} />;
}
