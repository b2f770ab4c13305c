/*
 * Draws the card in which a participant opens a recovery case or acts on one already opened. A
 * view from `createCaseView`, made once per card, holds the case, the typed reason and refund, the
 * tick and the read status; the card renders from its store and writes input back to it. With no
 * case id the card offers to open one from `source`; once the store has an id, automatic reads are
 * drawn in and `offeredActions` decides which buttons appear. Opening and acting both go through
 * the view, which sees the current context through a ref.
 */
import { useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import type { AppLanguage } from '../../../localisation/languages';
import { BuyerShoppingContext } from '../../../visual_kit/shop/looks';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import { Value } from '../../ui_kit/controls/value';
import { languageFromT, type Translate } from '../../ui_kit/copy/language_from_t';
import { buyerAmount, withDecimalPoint } from '../../ui_kit/format/amounts';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { Landmark } from '../../ui_kit/frame/landmark';
import { recoveryText } from '../../ui_kit/recovery/recovery_copy';
import { type CaseContext, canAct, createCaseView, isLocked } from './case_view';
import { ACTION_TEXTS, offeredActions, type RecoverySource, recoverySourceKey, stateTextOf } from './recovery_case';
import { type CaseTextKey, caseText } from './recovery_case_text';

type Props = {
  context: CaseContext;
  t: Translate;
  caseId?: string | null;
  source?: RecoverySource;
  /** Nothing is known to be wrong, so nobody has to ask. */
  isOptional?: boolean;
  /** The parent tells the state and a failed read itself. */
  parentStatusVisible?: boolean;
  language?: AppLanguage;
};

export function PaymentRecoveryWorkspace(props: Props) {
  const { context, caseId, source } = props;
  // A change in any of these remounts the card with a fresh view, so text typed for one actor or
  // order isn't carried over to another. `attempt_revision` is left out: a newer revision of the
  // same attempt keeps the view and what was typed.
  const identity = [
    context.actor,
    context.generation,
    context.order.id,
    caseId,
    source?.attempt_id,
    source?.financial_source_id,
  ];
  const place = caseId ? `case:${caseId}` : source?.source_kind ? `return:${recoverySourceKey(source)}` : '';
  return (
    <Landmark place={place}>
      <RecoveryCaseCard key={JSON.stringify(identity)} {...props} />
    </Landmark>
  );
}

function RecoveryCaseCard({
  context,
  t,
  caseId,
  source,
  isOptional,
  parentStatusVisible = false,
  language: given,
}: Props) {
  const shopping = useContext(BuyerShoppingContext);
  const language = given ?? shopping ?? languageFromT(t);
  // The view is created once, so a context captured then would grow stale. The layout effect
  // refreshes the ref before the passive effect below can start the view.
  const latest = useRef(context);
  useLayoutEffect(() => {
    latest.current = context;
  });
  const [view] = useState(() => createCaseView(caseId ?? null, () => latest.current));
  // The function that `start` returns is the cleanup, run when the context is disabled or the card
  // unmounts.
  useEffect(() => (context.enabled ? view.start() : undefined), [view, context.enabled]);

  const state = useStore(view.store);
  const set = view.store.setState;
  // While disabled, the case is treated as unread: no actions, no case amounts.
  const held = context.enabled ? state.held : null;
  const actions = offeredActions(held);
  const locked = isLocked(context, state);
  // Once a case has an id, the source's amount and its opening button go away.
  const opensFrom = state.caseId ? undefined : source;
  const currency = held?.binding?.currency;
  // Until the case is read, only the source's kind can tell that this is a return.
  const isReturn = held?.family === 'PARTICIPANT_RETURN' || Boolean(source?.source_kind);
  // Of money that is to come back nobody asks whether it was sent.
  const status = held ? stateTextOf(held.state) : state.caseId || isReturn ? null : 'checkSent';
  const say = (key: CaseTextKey) => caseText(language, key);
  // An empty or missing value passes through unformatted. The rows below compare written texts, so
  // `6.15` due and `6.150` left count as equal.
  const written = (value: string | null | undefined, unit = currency) => value && buyerAmount(value, unit, language);
  const money = (title: string, value: string | null | undefined, unit = currency) =>
    value ? <Value title={title} value={written(value, unit)} /> : null;
  const { return_due, remaining_return } = held?.data ?? {};

  return (
    <Card title={say(isReturn ? 'returnTitle' : 'question')}>
      {status !== null && !state.readFailed && !parentStatusVisible && <Notice text={say(status)} />}
      {money(say('refundAmount'), opensFrom?.display_amount, opensFrom?.currency)}
      {money(t('kelvo.amount'), held?.binding?.amount)}
      {money(say('refundAmount'), return_due)}
      {written(remaining_return) !== written(return_due) && money(t('kelvo.transfer.remaining'), remaining_return)}
      {(opensFrom !== undefined || actions.length > 0) && (
        <Field title={say('reason')} value={state.reason} onChange={(reason) => set({ reason })} multiline />
      )}
      {opensFrom && (
        <Button
          literal
          secondary={isOptional}
          title={say(opensFrom.source_kind ? 'returnTitle' : 'clarify')}
          disabled={locked || !state.reason.trim()}
          onPress={() => void view.open(opensFrom)}
        />
      )}
      {actions.length > 0 && (
        <Toggle
          title={say('checked')}
          value={state.checked}
          onChange={(checked) => set({ checked })}
          disabled={locked}
        />
      )}
      {actions.includes('claim') && (
        <Field
          title={`${say('refundAmount')} · ${currency ?? ''}`}
          value={state.refund}
          onChange={(typed) => set({ refund: withDecimalPoint(typed) })}
          number
        />
      )}
      {actions.map((action) => (
        <Button
          key={action}
          literal
          title={say(ACTION_TEXTS[action])}
          disabled={!canAct(context, state, action)}
          onPress={() => void view.act(action)}
        />
      ))}
      {state.caseId !== null && (
        <AutomaticRead onRead={view.read} blocked={context.disabled || state.writing || !context.enabled} />
      )}
      {state.readFailed && !parentStatusVisible && <Notice text={recoveryText(language, 'notUpdated')} />}
    </Card>
  );
}
