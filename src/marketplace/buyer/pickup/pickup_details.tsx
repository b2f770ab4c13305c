import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Value } from '../../ui_kit/controls/value';
import { buyerAmount } from '../../ui_kit/format/amounts';
import { Landmark } from '../../ui_kit/frame/landmark';
import { Act, GoodsReceipt, Meeting, Settlement, type StepProps, Terms } from './pickup_steps';
import { goodsLines } from './pickup_task';

export function PickupDetails({ onOpenCode, ...step }: StepProps & { onOpenCode(): void }) {
  const { pickup, task, scope } = step;
  const { text, language } = pickup;
  const { actual_zemra_goods_reimbursement, zemra_service_fee, total, currency } = scope.settlement.components;
  const problem = pickup.problem.trim();
  const place = `pickup:${task.task_id}`;
  // Nobody can agree to goods that stand above the screen.
  const isAgreeing = Boolean(task.pair_verified && !task.terms_accepted);
  return (
    <>
      <Landmark place={isAgreeing ? place : ''}>
        <Value title={text('place')} value={pickup.place} />
        <Notice text={scope.point.instructions} />
        {goodsLines(scope, language).map(({ id, title, value }) => (
          <Value key={id} title={pickup.lineNames?.[id] ?? title} value={value} />
        ))}
        <Value
          title={text('reimbursement')}
          value={buyerAmount(actual_zemra_goods_reimbursement, currency, language)}
        />
        <Value title={text('fee')} value={buyerAmount(zemra_service_fee, currency, language)} />
        <Value title={text('payment')} value={buyerAmount(total, currency, language)} />
        <Notice text={text('noDelivery')} />
      </Landmark>
      <Landmark place={isAgreeing ? '' : place}>
        <Meeting {...step} />
        <Terms {...step} />
        {task.role === 'ZEMRA' && (
          <>
            <Act secondary pickup={pickup} title="takePhoto" onPress={() => pickup.set({ isCameraOpen: true })} />
            {task.evidence_id ? <Notice text={`${text('photo')} ✓`} /> : null}
          </>
        )}
        <Settlement {...step} />
        <GoodsReceipt {...step} onOpenCode={onOpenCode} />
      </Landmark>
      {task.blockers.includes('BUYER_PICKUP_PROBLEM_REVIEW_REQUIRED') && <Notice text={text('review')} />}
      <Field
        multiline
        title={text('problem')}
        value={pickup.problem}
        onChange={(typed) => pickup.set({ problem: typed })}
      />
      <Act
        secondary
        pickup={pickup}
        title="report"
        when={problem !== ''}
        onPress={() => pickup.action('REPORT_PROBLEM', { problem })}
      />
    </>
  );
}
