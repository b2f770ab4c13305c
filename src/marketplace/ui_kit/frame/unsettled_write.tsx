import { createContext, useContext, useLayoutEffect, useRef, useState } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { useOwnedMutation } from '../../runtime/pages/owned_mutation';
import { LIFECYCLE_RETRY_AVAILABLE } from '../../runtime/settlement/families';
import { Notice } from '../controls/notice';
import type { Translate } from '../copy/language_from_t';
import { errorCode } from '../format/error_code';
import { ErrorCard } from './error_card';
import { PendingActions } from './pending_actions';

/** Makes the frame leave an unsettled write to a part of its page, until the returned function is called. */
export const TakeOverPending = createContext<(() => () => void) | null>(null);

export function useTakeOver(isHeldHere = true): void {
  const takeOver = useContext(TakeOverPending);
  useLayoutEffect(() => (isHeldHere ? takeOver?.() : undefined), [takeOver, isHeldHere]);
}

type Props = {
  api: KelvoAPI;
  t: Translate;
  language: AppLanguage;
  disabled?: boolean;
  /** In place of "kelvo.unknownResult". */
  notice?: string;
  /** For a page that proves more than `api.reconcile` does. Rejects when the write stays unsettled. */
  check?: () => Promise<unknown>;
  /** Offered when a check has failed with the code `after`. Lifecycle commands need none. */
  retry?: { after: string; send: () => Promise<unknown> };
  /** The journal is empty again. Without a reply the wait was closed, or the write was settled elsewhere. */
  onSettled?: (reply: unknown) => unknown;
};

type Failure = { code: string; thrown: string; mayAbandon: boolean };

/** "Check", "Retry" and "Close wait" for a page that writes by itself. Draw it while the journal holds a write. */
export function UnsettledWrite(props: Props) {
  const { api, t, language, disabled = false, notice = t('kelvo.unknownResult'), check = api.reconcile } = props;
  const { retry = { after: LIFECYCLE_RETRY_AVAILABLE, send: api.retryLifecycleOriginal } } = props;
  const { busy, run } = useOwnedMutation('');
  const [failure, setFailure] = useState<Failure | null>(null);
  useTakeOver();
  const onSettled = useRef(props.onSettled);
  useLayoutEffect(() => {
    onSettled.current = props.onSettled;
  });

  async function fail(error: unknown): Promise<void> {
    // A journal that can't be read may hold the write.
    const isHeld = await api.pending().then(Boolean, () => true);
    if (!isHeld) return void (await onSettled.current?.(undefined));
    const thrown = textOf(fieldsOf(error).message);
    setFailure({ code: errorCode(error), thrown, mayAbandon: api.mayAbandonOriginal() });
  }

  const settle = (action: () => Promise<unknown>) => () =>
    run(() => {
      setFailure(null);
      return action().then((reply) => onSettled.current?.(reply), fail);
    });

  return (
    <>
      <Notice text={notice} />
      <PendingActions
        t={t}
        language={language}
        mayRetry={failure?.thrown === retry.after}
        locked={busy || disabled}
        onReconcile={settle(check)}
        onRetryOriginal={settle(retry.send)}
        onAbandon={failure?.mayAbandon ? settle(api.abandonUnsettledOriginal) : undefined}
      />
      {failure && <ErrorCard error={failure.code} language={language} t={t} />}
    </>
  );
}
