/*
 * Lists the payment clarifications of one order or, without an order, of all orders page by page,
 * and opens one of them to act on. useOwnCases joins a panel reader for the list with a protocol
 * mutation for the writes, both keyed by the same identity. The component hands the resulting run
 * function down to the opened case, so its writes pass through the list's checks. A write without
 * an answer sets unknown, which stops paging and disables the case while the unsettled write is
 * offered for checking.
 */
import { useState } from 'react';
import { isDefiniteRefusal } from '../../../core_api/api_failure';
import type { AppLanguage } from '../../../localisation/languages';
import { PaymentRecoveryWorkspace } from '../../buyer/payment/payment_recovery_workspace';
import { handoffText } from '../../protocol/codes/handoff_text';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { useProtocolMutation } from '../../runtime/pages/protocol_mutation';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { errorCode } from '../../ui_kit/format/error_code';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { Failure } from '../../ui_kit/frame/error_card';
import { UnsettledWrite, useTellsUnsettled } from '../../ui_kit/frame/unsettled_write';
import { useAnswerFoundElsewhere, usePanelRead } from '../../ui_kit/reading/use_part_read';
import { recoveryText } from '../../ui_kit/recovery/recovery_copy';
import { caseListText, paymentRecoveryTitle } from './case_list_text';
import { handleOf, type OwnCases, PAGE_SIZE, readOwnCases } from './own_cases';

type Props = {
  api: KelvoAPI;
  t: Translate;
  language: AppLanguage;
  /** Without it the cases of all orders are listed, page by page. */
  orderId?: string | null;
  /**
   * While this is null no list is read, even if enabled is true.
   */
  actor: string | null;
  generation: number | null;
  enabled: boolean;
  /**
   * Reading goes on while this is set, but run sends nothing and another case cannot be chosen.
   * Clearing enabled, in contrast, stops the reading as well.
   */
  disabled: boolean;
  /** The page around it shows the payment too, and waits for the same lost answer. */
  onChanged?: () => unknown;
};

function useOwnCases({ api, orderId, actor, generation, enabled, disabled, onChanged }: Props, offset: number) {
  // A change of person, generation, order or page gives a new key to the reader and the mutation
  // alike. JSON writes an undefined orderId as null, so both ways of leaving it out share one key,
  // such as ["seller",1,null,0].
  const identity = JSON.stringify([actor, generation, orderId, offset]);
  const [hasWriteFailed, setWriteFailed] = useState(false);
  const [refusal, setRefusal] = useState<string | null>(null);
  const { reader, value, fresh, reading, failure } = usePanelRead<OwnCases>({
    api,
    key: identity,
    enabled: enabled && Boolean(actor),
    keepsInBackground: true,
    // The callback uses the reader that this very call returns, so it can only run after the hook
    // has returned. The visibility check is handed over uncalled, for readOwnCases to ask when it
    // needs it.
    read: (): Promise<OwnCases> => readOwnCases(api, { orderId, offset }, reader.isVisible),
    onRead: () => setWriteFailed(false),
  });
  const mutation = useProtocolMutation(identity, enabled, {
    api,
    reader,
    changed: () => void onChanged?.(),
    before: () => setRefusal(null),
    // The list is invalidated after either kind of failure, because run sends nothing until the
    // reader is fresh again. A write that is still unresolved starts no read here.
    failed(isUnresolved) {
      reader.invalidate();
      setWriteFailed(true);
      // The other side may have moved the case on. The next read by itself would be half a minute away.
      if (!isUnresolved) void reader.refresh();
    },
  });
  useAnswerFoundElsewhere(api, reader, !disabled);
  return {
    items: value?.items ?? [],
    hasMore: value?.hasMore ?? false,
    fresh,
    reading,
    readFailed: failure !== null || hasWriteFailed,
    busy: mutation.busy,
    unknown: mutation.unknown,
    refresh: reader.refresh,
    refusal: mutation.unknown ? null : refusal,
    // Freshness is taken from the reader's store at the moment of the press, so a button drawn
    // before an invalidation cannot send on old data. Failures end here and the caller's promise
    // resolves: a definite refusal leaves its code for the list to show, any other error leaves
    // null.
    run: async (write: () => Promise<unknown>) =>
      !disabled && reader.state.getState().fresh
        ? mutation.run(write).catch((error: unknown) => setRefusal(isDefiniteRefusal(error) ? errorCode(error) : null))
        : undefined,
    wayOut: mutation.wayOut,
  };
}

/** The payment clarifications in which the signed-in person takes part. */
export function ParticipantPaymentRecoveryWorkspace(props: Props) {
  const { api, t, language, actor, generation, enabled } = props;
  const [offset, setOffset] = useState(0);
  const [chosen, setChosen] = useState<string | null>(null);
  const list = useOwnCases(props, offset);
  const { items, busy, unknown, readFailed } = list;
  const tellsUnsettled = useTellsUnsettled(unknown, list.wayOut);
  // A chosen case that is not on the current page falls back to the first item. The choice itself
  // is kept, so paging back to it selects it again.
  const selected = items.find((item) => handleOf(item) === chosen) ?? items[0];
  const hasPrevious = !props.orderId && offset > 0;
  const isOff = busy || !enabled;
  // Paging changes the identity by which the mutation is keyed, so it has to wait while a write is
  // running or has no answer.
  const pager = (key: 'previous' | 'next', to: number) => (
    <Button
      literal
      secondary
      title={caseListText(language, key)}
      disabled={busy || unknown}
      onPress={() => setOffset(to)}
    />
  );

  // AutomaticRead stands outside the card, so reading continues while there is nothing to show.
  // The key on the opened case remounts it when another one is selected, which keeps a reason
  // typed for one case out of the next.
  return (
    <>
      <AutomaticRead onRead={list.refresh} blocked={isOff || list.reading} />
      {(selected !== undefined || hasPrevious || list.hasMore || tellsUnsettled) && (
        <Card title={items.length === 1 ? undefined : paymentRecoveryTitle(language)}>
          {list.refusal !== null && <Failure error={list.refusal} language={language} t={t} />}
          {readFailed && !tellsUnsettled && <Notice text={recoveryText(language, 'notUpdated')} />}
          {unknown && (
            <UnsettledWrite
              {...list.wayOut}
              api={api}
              t={t}
              language={language}
              disabled={isOff}
              notice={caseListText(language, 'checkFirst')}
              checkTitle={handoffText(language, 'recover')}
            />
          )}
          {items.length > 1 &&
            items.map((item, at) => (
              <Button
                key={handleOf(item)}
                literal
                title={`${caseListText(language, 'open')} · ${at + 1}`}
                checked={item === selected}
                disabled={isOff}
                onPress={() => props.disabled || setChosen(handleOf(item))}
              />
            ))}
          {list.fresh && !selected && <Notice text={caseListText(language, 'empty')} />}
          {selected && (
            <PaymentRecoveryWorkspace
              key={handleOf(selected)}
              t={t}
              language={language}
              caseId={selected.case_id}
              source={selected.source ?? undefined}
              parentStatusVisible={readFailed || tellsUnsettled}
              context={{
                api,
                order: { id: selected.order_id, current_revision: selected.order_revision },
                actor,
                generation,
                enabled,
                disabled: props.disabled || isOff || !list.fresh || unknown,
                run: list.run,
              }}
            />
          )}
          {hasPrevious && pager('previous', Math.max(0, offset - PAGE_SIZE))}
          {list.hasMore && pager('next', offset + PAGE_SIZE)}
        </Card>
      )}
    </>
  );
}
