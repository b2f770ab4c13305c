import { createContext, type ReactNode, useContext, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { isDefiniteRefusal } from '../../../core_api/api_failure';
import type { AppLanguage } from '../../../localisation/languages';
import { showAlert } from '../../../platform/dialogs';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { useOwnedMutation } from '../../runtime/pages/owned_mutation';
import { sendAgain, settleLost } from '../../runtime/pages/send_again';
import { LIFECYCLE_RETRY_AVAILABLE } from '../../runtime/settlement/families';
import { Notice } from '../controls/notice';
import type { Translate } from '../copy/language_from_t';
import { pressFailure } from '../format/error_code';
import { absenceText, recoveryMessage } from '../recovery/recovery_copy';
import { recoveryKind } from '../recovery/recovery_kind';
import { ErrorCard } from './error_card';
import { PendingActions } from './pending_actions';

/** How a part of a page and its frame agree on who offers the ways out of an unsettled write. */
type TakeOver = {
  /** Makes the frame leave them to the part, until the returned function is called. */
  take: () => () => void;
  /** The frame or a part offers them. */
  isOffered: boolean;
};
export const TakeOverPending = createContext<TakeOver | null>(null);

/** What the frame offers for an unsettled write, for a window that covers it. */
export const FrameWaysOut = createContext<ReactNode>(null);

/** Whether a panel that can't write for now has to say so: not if it only found the write, and others offer the ways out. */
export function useTellsUnsettled(unknown: boolean, { isOwnWrite }: { isOwnWrite: boolean }): boolean {
  const page = useContext(TakeOverPending);
  return unknown && (isOwnWrite || !page?.isOffered);
}

type Props = {
  api: KelvoAPI;
  t: Translate;
  language: AppLanguage;
  disabled?: boolean;
  /** In place of "kelvo.unknownResult". */
  notice?: string;
  /** In place of "Check". */
  checkTitle?: string;
  /** Of a panel that has a protocol mutation: what settles its write runs through here. */
  recover?: <Reply>(settle: () => Promise<Reply>) => Promise<Reply>;
  /** False when the panel has only found the write. It says nothing then that the page says already. */
  isOwnWrite?: boolean;
  /** For a page that proves more than `api.reconcile` does. Rejects when the write stays unsettled. */
  check?: () => Promise<unknown>;
  /** Offered when a check has failed with the code `after`. Lifecycle commands need none. */
  retry?: { after: string; send: () => Promise<unknown> };
  /** The journal is empty again. Without a reply the wait was closed, or the write was settled elsewhere. */
  onSettled?: (reply: unknown) => unknown;
};

const atOnce: NonNullable<Props['recover']> = (settle) => settle();

/**
 * The way out of a write whose result is unknown, for whatever writes beside the frame: "Check", then "Retry" if the server
 * allows it, and "Close wait" if it found no trace. Draw it while `api.unsettled` names a write.
 */
export function UnsettledWrite(props: Props) {
  const { api, t, language, disabled = false, notice = t('kelvo.unknownResult'), check = api.reconcile } = props;
  const { recover = atOnce, isOwnWrite = true } = props;
  const { retry = { after: LIFECYCLE_RETRY_AVAILABLE, send: api.retryLifecycleOriginal } } = props;
  const { busy, run } = useOwnedMutation('');
  const { verdict } = useStore(api.openWrite);
  const [failure, setFailure] = useState<string | null>(null);
  const take = useContext(TakeOverPending)?.take;
  const isTold = useTellsUnsettled(true, { isOwnWrite });
  useLayoutEffect(() => (isOwnWrite ? take?.() : undefined), [take, isOwnWrite]);
  const onSettled = useRef(props.onSettled);
  useLayoutEffect(() => {
    onSettled.current = props.onSettled;
  });

  const fail = (error: unknown) => setFailure(pressFailure(api, error));

  /** Given up when it was sent again. The panel goes with it, and so would the reason. */
  async function passIfGivenUp(error: unknown): Promise<void> {
    const isGone = isDefiniteRefusal(error) && api.openWrite.getState().lost === null;
    if (!isGone) throw error;
    showAlert(recoveryMessage(recoveryKind(error), language));
  }

  const settle = (action: () => Promise<unknown>) => () =>
    run(() => {
      setFailure(null);
      return recover(() => settleLost(api, action).catch(passIfGivenUp)).then(
        (reply) => onSettled.current?.(reply),
        fail,
      );
    });

  if (!isTold) return null;
  return (
    <>
      <Notice text={notice} />
      {verdict && <Notice text={absenceText(verdict, language)} />}
      <PendingActions
        t={t}
        language={language}
        checkTitle={props.checkTitle}
        mayRetry={verdict === retry.after}
        mayAbandon={verdict !== null}
        locked={busy || disabled}
        onReconcile={settle(check)}
        onRetryOriginal={settle(() => sendAgain(api, retry.send, check))}
        onAbandon={settle(api.abandonUnsettledOriginal)}
      />
      {failure && <ErrorCard error={failure} language={language} t={t} />}
    </>
  );
}
