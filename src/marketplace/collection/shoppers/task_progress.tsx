/*
 * Shows how far a shopper has come with a task, and lets the buyer approve or decline a find that
 * awaits a decision. `ZemraTaskProgress` draws the state, the fee limit and a card per line, and
 * hands its own props on to `Candidate` where a line has a find to show. A decision goes from a
 * button through `run` to the api, with a binding made from the order, the task, the find and the
 * consent.
 */
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { Status } from '../../ui_kit/controls/status';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { quantityNumber, quantityUnit } from '../../ui_kit/format/amounts';
import { businessDate } from '../../ui_kit/format/business_dates';
import { publicProductName } from '../../ui_kit/format/product_name';
import { amount } from '../../ui_kit/format/reads';
import { codeText } from '../../ui_kit/format/status_text';
import { Landmark } from '../../ui_kit/frame/landmark';
import { zemraCandidateBinding } from './collection_bindings';
import { buyerCollectionEstimate } from './collection_copy';
import type { PurchaseCandidate, ZemraTask } from './collection_records';
import type { GroupCardProps } from './group_card';
import { useConsent } from './group_card';

type TaskProps = GroupCardProps & { task: ZemraTask; timeZone: string | null; isCancelled: boolean };

function Candidate({
  api,
  order,
  task,
  candidate,
  timeZone,
  language,
  t,
  run,
  ...props
}: TaskProps & { candidate: PurchaseCandidate }) {
  // Approval is tied to these exact revisions. If the find goes from revision 3 to 4 while the box
  // is ticked, the terms no longer match and the tick is gone, so a consent to one price can't
  // carry over to a changed find.
  const [consent, setConsent] = useConsent([
    order.current_revision,
    task.id,
    task.revision,
    candidate.id,
    candidate.revision,
  ]);
  const found = candidate.data;
  const quantity = found.actual_quantity;
  // A find can still be awaiting a decision while its task is in another state; the controls are
  // then drawn but off.
  const disabled = props.disabled || task.state !== 'ACCEPTED';
  // The binding is built inside the async function, so an error thrown there becomes a rejected
  // promise that `run` receives, not an exception in the press handler. Declining passes the
  // consent along as it stands and doesn't wait for the box to be ticked.
  const decide = (approve: boolean) =>
    run(async () =>
      api.zemraCandidate(
        order.id,
        candidate.id,
        approve ? 'approve' : 'decline',
        zemraCandidateBinding(order, task, candidate, approve, consent),
      ),
    );
  // The deadline is told in the task's own time zone, and in the order's `timeZone` if the task
  // has none. The consent box and both buttons belong to 'AWAITING_BUYER_DECISION'; in any other
  // state the find is shown for reading.
  return (
    <>
      <Status value={found.state} t={t} />
      <Value
        title={t('kelvo.agreedQuantity')}
        value={`${quantityNumber(quantity, language)} ${quantityUnit(quantity, found.unit, language)}`}
      />
      <Value title={t('kelvo.price')} value={amount(found.unit_price, found.currency_code)} />
      <Value title={t('kelvo.amount')} value={amount(found.actual_amount, found.currency_code)} />
      {Object.entries(found.attributes ?? {}).map(([name, value]) => (
        <Value key={name} title={name} value={String(value)} />
      ))}
      <Value
        title={t('kelvo.zemra.buyerDeadline')}
        value={businessDate(found.buyer_deadline, language, task.operating_timezone || timeZone)}
      />
      <Notice text={t('kelvo.zemra.silence')} />
      <Notice text={t(found.qualified ? 'kelvo.zemra.qualified' : 'kelvo.zemra.notQualified')} />
      {found.state === 'AWAITING_BUYER_DECISION' && (
        <>
          <Toggle title={t('kelvo.zemra.purchaseConsent')} value={consent} disabled={disabled} onChange={setConsent} />
          <Button
            title={t('kelvo.zemra.approvePurchase')}
            disabled={disabled || !consent}
            onPress={() => decide(true)}
          />
          <Button
            secondary
            title={t('kelvo.zemra.declinePurchase')}
            disabled={disabled}
            onPress={() => decide(false)}
          />
        </>
      )}
    </>
  );
}

export function ZemraTaskProgress({ publicName, ...props }: TaskProps & { publicName: string | null | undefined }) {
  const { order, task, language, t } = props;
  const fee = task.compensation_terms;
  // Nothing is bought for a cancelled order any more. What was bought stays.
  const isShown = ({ data }: PurchaseCandidate) => !props.isCancelled || data.state !== 'AWAITING_BUYER_DECISION';
  // Amounts don't share one currency field: a line's budget uses that of the order's totals, while
  // the fee, the find and the rewards bring their own. Rewards are keyed by family, so a family
  // should occur once in a line. The landmark is placed around a find that is shown, so a hidden
  // one leaves no place to scroll to.
  return (
    <Card title={publicName || t('kelvo.zemra.progress')}>
      <Status value={task.state} t={t} />
      {(task.state === 'ACCEPTED' || task.state === 'CONSOLIDATED_READY') && (
        <Notice text={buyerCollectionEstimate(language)} />
      )}
      {fee && <Value title={t('kelvo.zemra.feeMaximum')} value={amount(fee.maximum_fee, fee.currency)} />}
      {task.lines.map((line) => (
        <Card key={line.id} title={publicProductName(line, language)}>
          <Notice text={codeText(t, 'kelvo.source.', line.source_type, 'kelvo.seller')} />
          <Value title={t('kelvo.maximumExposure')} value={amount(line.budget, order.data.totals?.currency_code)} />
          <Blockers values={line.purchase_blockers} t={t} />
          {line.candidate && isShown(line.candidate) && (
            <Landmark place={`purchase:${line.candidate.id}`}>
              <Candidate {...props} candidate={line.candidate} />
            </Landmark>
          )}
          {line.rewards.map((reward) => (
            <Value
              key={reward.family}
              title={codeText(t, 'kelvo.zemra.reward.', reward.family, 'kelvo.expense.otherService')}
              value={amount(reward.amount, reward.currency)}
            />
          ))}
        </Card>
      ))}
    </Card>
  );
}
