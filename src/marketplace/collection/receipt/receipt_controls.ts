/*
 * Holds the state behind the receipt page: it reads the receipt, runs the steps that change it and
 * shows the private code. Issuing only records that a code is wanted; the code itself is fetched
 * by `show` after a reading reports an awaiting challenge and the panel is free again. Failures of
 * a step last until the next good reading, refusals until the next action.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { isDefiniteRefusal } from '../../../core_api/api_failure';
import { useCodePanel } from '../../protocol/codes/code_panel';
import { isAwaiting, showReplySchema } from '../../protocol/codes/purpose_code';
import { useShownCode } from '../../protocol/codes/shown_code';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import { usePanelRead } from '../../ui_kit/reading/use_part_read';
import type { RecoveryKind } from '../../ui_kit/recovery/recovery_copy';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';
import { type FinalReceipt, finalReceiptSchema } from './final_receipt';

export type ReceiptInputs = {
  api: KelvoAPI;
  assignment: string;
  context: number;
  actor: string | null;
  generation: number | null;
  participant: 'BUYER' | 'COURIER';
  /** The session is active. */
  enabled: boolean;
  /** The page is busy or stale: the buttons are off, and a shown code stays. */
  blocked?: boolean;
  onChanged(): void;
  watchProtocol?: ProtocolWatch;
};

/**
 * A JSON array keeps null apart from the text "null" and leaves no doubt about where one part
 * ends.
 */
export const receiptIdentity = ({ actor, generation, assignment, context, participant }: ReceiptInputs): string =>
  JSON.stringify([actor, generation, assignment, context, participant]);

export function useReceiptControls(inputs: ReceiptInputs) {
  const { api, assignment, context, enabled, blocked = false } = inputs;
  const identity = receiptIdentity(inputs);
  const [stepFailure, setStepFailure] = useState<RecoveryKind | null>(null);
  /** Outlasts the reads, of which the first follows at once. */
  const [refusal, setRefusal] = useState<RecoveryKind | null>(null);
  const { value, fresh, failure, reader } = usePanelRead<FinalReceipt>({
    api,
    key: identity,
    enabled: enabled && inputs.actor !== null && inputs.generation !== null,
    keepsInBackground: true,
    async read() {
      const answer = finalReceiptSchema.parse(await api.finalReceipt(assignment, context));
      // An answer for another assignment is treated as a failed read, so its challenge never
      // reaches the buttons.
      if (answer.assignment_id !== assignment) throw new Error('FINAL_RECEIPT_SCOPE_INVALID');
      return answer;
    },
    onRead: () => setStepFailure(null),
  });
  const { challenge } = value ?? {};
  // The key changes when the session ends, when the challenge stops awaiting and when another
  // challenge takes its place.
  const shown = useShownCode(JSON.stringify([enabled, isAwaiting(challenge), challenge?.challenge_id]));
  const mutation = useCodePanel(inputs, { identity, reader, shown });

  // An unknown outcome blocks as much as a running step: a second write could double one that did
  // go through.
  const disabled = !enabled || !fresh || blocked || mutation.busy || mutation.unknown;
  const tell = (error: unknown) => setStepFailure(recoveryKind(error));

  async function step<T>(operation: () => Promise<T>): Promise<T> {
    // Throws where `show` and `issue` return quietly, because the caller waits for a result of
    // type T.
    if (disabled) throw new Error('CURRENT_FINAL_RECEIPT_REQUIRED');
    setRefusal(null);
    return mutation.run(operation).catch((error: unknown) => {
      // The panel would stay closed until the next reading, half a minute with the other person at the door.
      if (isDefiniteRefusal(error)) void reader.refresh();
      throw error;
    });
  }

  async function show(): Promise<void> {
    if (disabled) return;
    setRefusal(null);
    // Taken before the request goes out, so that the answer can be matched with what was expected
    // then. If `draw` doesn't accept the secret, the receipt is read again.
    const draw = shown.expect();
    try {
      const { showing_party_secret } = showReplySchema.parse(await api.finalReceiptShow(assignment, context));
      if (!draw(showing_party_secret)) await reader.refresh();
    } catch (error) {
      if (!isDefiniteRefusal(error)) return tell(error);
      // The code has run out or was replaced: the page must offer the next one now.
      setRefusal(recoveryKind(error));
      await reader.refresh();
    }
  }

  // A new code shows by itself once the panel has read of it: a second press would void it.
  const wantsCode = useRef(false);
  // Includes `disabled`, so replacing a code that is already open also turns this false and true
  // again while the step is busy, and the effect below runs.
  const isIssued = isAwaiting(challenge) && !disabled;
  const showNew = useEffectEvent(() => {
    if (!wantsCode.current) return;
    // Cleared before showing, so one issue leads to one automatic show and later readings don't
    // open the window again.
    wantsCode.current = false;
    if (value?.recipient_kind !== 'THIRD_PARTY') void show();
  });
  useEffect(() => {
    if (isIssued) showNew();
  }, [isIssued]);

  // The order in `failure` matters: the latest step comes first, then the reading, and a refusal
  // shows only when neither has failed.
  return {
    value,
    shown,
    disabled,
    step,
    failure: stepFailure ?? failure ?? refusal,
    busy: mutation.busy,
    unknown: mutation.unknown,
    wayOut: mutation.wayOut,
    refresh: reader.refresh,
    async issue(): Promise<void> {
      const body = { context_generation: context, reason: 'RECIPIENT_REQUESTS_CODE_AT_ACTUAL_RECEIPT' };
      if (disabled) return;
      // Set before the step, because the reading that reports the new challenge may come before
      // the step's promise settles. A failure takes the wish back.
      wantsCode.current = true;
      await step(() => api.finalReceiptIssue(assignment, body)).catch((error: unknown) => {
        wantsCode.current = false;
        if (isDefiniteRefusal(error)) setRefusal(recoveryKind(error));
        else tell(error);
      });
    },
    show,
  };
}

export type ReceiptControls = ReturnType<typeof useReceiptControls>;
