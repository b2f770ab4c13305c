import { isAwaiting, isSixDigits } from '../../protocol/codes/purpose_code';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import type { PickupTextKey } from '../../ui_kit/copy/pickup_copy';
import { isZeroAmount, withDecimalPoint } from '../../ui_kit/format/amounts';
import { dotted } from '../../ui_kit/format/dotted';
import type { PickupControls, Statement } from './pickup_controls';
import { type BuyerPickupTask, type CodeKind, isTypedAmount, type PickupScope } from './pickup_task';

export type StepProps = { pickup: PickupControls; task: BuyerPickupTask; scope: PickupScope };

export function Tick({
  pickup,
  statement,
  title,
}: {
  pickup: PickupControls;
  statement: Statement;
  title: PickupTextKey;
}) {
  const onChange = (isOn: boolean) => pickup.set({ ticks: { ...pickup.ticks, [statement]: isOn } });
  return (
    <Toggle title={pickup.text(title)} value={pickup.ticks[statement]} disabled={pickup.disabled} onChange={onChange} />
  );
}

type ActProps = {
  pickup: PickupControls;
  title: PickupTextKey;
  when?: boolean;
  secondary?: boolean;
  onPress(): unknown;
};

export function Act({ pickup, title, when = true, secondary, onPress }: ActProps) {
  return (
    <Button title={pickup.text(title)} secondary={secondary} disabled={pickup.disabled || !when} onPress={onPress} />
  );
}

const CODE_ENTRIES = {
  pair: { subject: 'meeting', button: 'verifyPair', action: 'PAIR_VERIFY' },
  money: { subject: 'payment', button: 'verifyMoney', action: 'MONEY_VERIFY' },
  goods: { subject: 'receipt', button: 'verifyGoods', action: 'GOODS_CONFIRM' },
} as const;

function CodeEntry({
  pickup,
  task,
  kind,
  when,
  fields,
}: StepProps & { kind: CodeKind; when: boolean; fields: object }) {
  const { subject, button, action } = CODE_ENTRIES[kind];
  const challenge = task.challenges?.[kind];
  const code = pickup.codes[kind] ?? '';
  return (
    <>
      <Field
        number
        title={`${pickup.text('code')} · ${pickup.text(subject)}`}
        value={code}
        onChange={(typed) => pickup.set({ codes: { ...pickup.codes, [kind]: typed } })}
      />
      <Act
        pickup={pickup}
        title={button}
        when={when && isSixDigits(code) && isAwaiting(challenge)}
        onPress={() => pickup.action(action, { ...fields, challenge_id: challenge?.challenge_id, code })}
      />
    </>
  );
}

const CONFIRMED = { confirmed: true };

export function Meeting(step: StepProps) {
  const { pickup, task, scope } = step;
  if (task.pair_verified) return null;
  const isSeen = pickup.ticks.seen === true;
  const isIssued = isAwaiting(task.challenges?.pair);
  return (
    <Card title={pickup.text('meeting')}>
      <Notice text={task.role === 'BUYER' ? scope.zemra_card?.display_name : scope.buyer_name} />
      <Tick pickup={pickup} statement="seen" title="seen" />
      {task.role === 'ZEMRA' ? (
        <>
          <Act
            pickup={pickup}
            title="showPair"
            when={isSeen && !isIssued}
            onPress={() => pickup.action('PAIR_ISSUE', CONFIRMED)}
          />
          {isIssued && <Act secondary pickup={pickup} title="showPair" onPress={() => pickup.show('pair')} />}
        </>
      ) : (
        <CodeEntry {...step} kind="pair" when={isSeen} fields={CONFIRMED} />
      )}
    </Card>
  );
}

export function Terms({ pickup, task }: StepProps) {
  if (task.role !== 'BUYER' || task.terms_accepted) return null;
  return (
    <>
      <Tick pickup={pickup} statement="acceptTerms" title="acceptTerms" />
      <Button
        secondary={!task.pair_verified}
        title={pickup.t('kelvo.confirm')}
        disabled={pickup.disabled || !pickup.ticks.acceptTerms}
        onPress={() => pickup.action('ACK_TERMS', CONFIRMED)}
      />
    </>
  );
}

function SettlementRoutes({ pickup, task, scope }: StepProps) {
  const amount = scope.settlement.components.total;
  if (task.role !== 'BUYER' || !task.pair_verified || !task.terms_accepted || isZeroAmount(amount)) return null;
  if (task.available_routes.length === 0) return <Notice text={pickup.text('notReady')} />;
  return task.available_routes.map(({ id, revision, payer_country, public_instructions }) => (
    <Button
      key={id}
      literal
      title={dotted(pickup.text('openMoney'), public_instructions)}
      disabled={pickup.disabled}
      onPress={() =>
        pickup.action('MONEY_OPEN', { ...CONFIRMED, amount, route_id: id, route_revision: revision, payer_country })
      }
    />
  ));
}

export function Settlement(step: StepProps) {
  const { pickup, task } = step;
  const { payment } = task;
  if (!payment) return <SettlementRoutes {...step} />;
  const attempt = { attempt_id: payment.attempt_id, attempt_revision: payment.revision };
  const instruction = payment.data?.instruction;
  const side = task.pair_verified ? task.role : null;
  const isIssued = isAwaiting(task.challenges?.money);
  const isSettled = payment.state === 'RECIPIENT_CONFIRMED_RECEIVED';
  return (
    <>
      <Notice text={pickup.text('bank')} />
      {side === 'BUYER' && payment.state === 'AWAITING_TRANSFER' && (
        <>
          <Notice
            text={
              instruction?.data?.public_instructions ||
              pickup.t(instruction?.method === 'CASH' ? 'kelvo.cash.route' : 'kelvo.transfer.workspace')
            }
          />
          <Tick pickup={pickup} statement="sent" title="sent" />
          <Act
            pickup={pickup}
            title="sent"
            when={pickup.ticks.sent === true}
            onPress={() => pickup.action('MONEY_SENT', attempt)}
          />
        </>
      )}
      {side === 'ZEMRA' && ['PAYER_REPORTED_SENT', 'PROBLEM_REPORTED'].includes(payment.state) && (
        <>
          <Field
            number
            title={pickup.text('moneyReceived')}
            value={pickup.amount}
            onChange={(amount) => pickup.set({ amount })}
          />
          <Tick pickup={pickup} statement="moneyReceived" title="moneyReceived" />
          <Act
            pickup={pickup}
            title="showMoney"
            when={!isIssued && pickup.ticks.moneyReceived === true && isTypedAmount(pickup.amount)}
            onPress={() =>
              pickup.action('MONEY_ISSUE', { ...attempt, amount: withDecimalPoint(pickup.amount), ...CONFIRMED })
            }
          />
          {isIssued && <Act secondary pickup={pickup} title="showMoney" onPress={() => pickup.show('money')} />}
          <Act
            secondary
            pickup={pickup}
            title="problem"
            onPress={() => pickup.action('MONEY_PROBLEM', { ...attempt, problem_code: 'NOT_RECEIVED' })}
          />
        </>
      )}
      {side === 'BUYER' && isIssued && !isSettled && <CodeEntry {...step} kind="money" when fields={attempt} />}
      {isSettled && <Notice text={pickup.text('moneyReceived')} />}
    </>
  );
}

export function GoodsReceipt({ onOpenCode, ...step }: StepProps & { onOpenCode(): void }) {
  const { pickup, task } = step;
  if (task.state !== 'READY_FOR_HANDOFF') return null;
  const isChecked = pickup.ticks.goods === true;
  const isIssued = isAwaiting(task.challenges?.goods);
  return (
    <>
      <Notice text={pickup.text('inspection')} />
      <Tick pickup={pickup} statement="goods" title={task.role === 'BUYER' ? 'issueGoods' : 'verifyGoods'} />
      {task.role === 'BUYER' ? (
        <>
          <Act
            secondary={isIssued}
            pickup={pickup}
            title="issueGoods"
            when={isChecked && !isIssued}
            onPress={() => pickup.action('GOODS_ISSUE', CONFIRMED)}
          />
          {isIssued && <Act pickup={pickup} title="showGoods" onPress={onOpenCode} />}
        </>
      ) : (
        <CodeEntry {...step} kind="goods" when={isChecked} fields={CONFIRMED} />
      )}
    </>
  );
}
