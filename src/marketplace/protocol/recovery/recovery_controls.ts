import { useEffect, useEffectEvent, useState } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { useProtocolMutation } from '../../runtime/pages/protocol_mutation';
import { useProtocolChanges } from '../../runtime/wake/protocol_changes';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { errorCode } from '../../ui_kit/format/error_code';
import { usePanelRead } from '../../ui_kit/reading/use_part_read';
import { type GoodsRecoveryCaseList, goodsRecoveryCaseListSchema } from './goods_recovery_cases';
import { type GoodsRecoveryKey, goodsRecoveryText } from './goods_recovery_text';

export type GoodsRecoveryInputs = {
  api: KelvoAPI;
  order: { id: string; current_revision: number; context_generation?: number | null; delivery_summary?: unknown };
  portion?: { id: string; current_revision: number; lines?: unknown } | null;
  audience: 'BUYER' | 'SELLER';
  actor: string | null;
  generation: number | null;
  enabled: boolean;
  disabled: boolean;
  expanded?: boolean;
  /** The order can't go on. */
  mustCancel?: boolean;
  /** The host's count of its own reads: the panel reads with it. */
  refreshVersion?: number;
  watchProtocol?: ProtocolWatch;
  onChanged(): void;
  /** The goods' name in the reader's language. The record has the one that they were sold under. */
  nameOf?(sent: string): string;
  /** Hears of each list that was read. */
  onList?(list: GoodsRecoveryCaseList): void;
  language: AppLanguage;
  t: Translate;
};

const SIGNED_OUT_CLOSES = [4401, 4403];

export function useRecoveryControls(inputs: GoodsRecoveryInputs) {
  const { api, order, portion, actor, generation, enabled, language, refreshVersion } = inputs;
  const identity = JSON.stringify([
    actor,
    generation,
    order.id,
    order.current_revision,
    portion?.id,
    portion?.current_revision,
    inputs.audience,
  ]);
  const [reason, setReason] = useState('');
  const [refusal, setRefusal] = useState<string | null>(null);
  // One reader through all revisions, so that the card and the typing in it stay while the next one is read.
  const { reader, ...read } = usePanelRead<{ identity: string; list: GoodsRecoveryCaseList }>({
    api,
    key: order.id,
    enabled: enabled && actor !== null && generation !== null,
    refreshVersion: JSON.stringify([identity, refreshVersion]),
    async read() {
      const list = goodsRecoveryCaseListSchema.parse(await api.goodsRecoveryCases(order.id));
      if (list.order_id !== order.id) throw new Error('GOODS_RECOVERY_SCOPE_INVALID');
      return { identity, list };
    },
  });
  const mutation = useProtocolMutation(identity, enabled, {
    api,
    reader,
    changed: inputs.onChanged,
    before: () => setRefusal(null),
    failed(isUnresolved) {
      // Nothing has refused a write whose answer is missing.
      if (isUnresolved) setRefusal(null);
      void reader.refresh();
    },
  });
  useProtocolChanges(inputs.watchProtocol, identity, enabled, reader.refresh, (code) =>
    reader.invalidate(SIGNED_OUT_CLOSES.includes(code ?? 0)),
  );

  const list = read.value?.list;
  const tellList = useEffectEvent(() => list && inputs.onList?.(list));
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is told of each new one.
  useEffect(() => void tellList(), [list]);

  const isBlocked =
    inputs.disabled || !read.fresh || read.value?.identity !== identity || mutation.busy || mutation.unknown;
  const text = (key: GoodsRecoveryKey) => goodsRecoveryText(language, key);

  async function write(operation: () => Promise<unknown>): Promise<void> {
    const { fresh, value } = reader.state.getState();
    if (!fresh || value?.identity !== identity) throw new Error('GOODS_CURRENT_CAMERA_OWNER_REQUIRED');
    await mutation.run(() =>
      operation().catch((error: unknown) => {
        setRefusal(errorCode(error));
        throw error;
      }),
    );
  }

  return {
    ...inputs,
    ...read,
    list,
    identity,
    reason,
    setReason,
    refusal,
    isBlocked,
    text,
    nameOf: (sent: string | null | undefined) => (sent && inputs.nameOf?.(sent)) || sent,
    /** A read that began behind the camera is waited for: a refusal would cost the photo. */
    async sendPhoto(operation: () => Promise<unknown>): Promise<void> {
      if (reader.state.getState().reading) await reader.refresh();
      await write(operation);
    },
    busy: mutation.busy,
    unknown: mutation.unknown,
    /** For a button: a refusal shows in the panel. */
    send: async (operation: () => Promise<unknown>) =>
      isBlocked ? undefined : write(operation).catch(() => undefined),
    buyerBody: {
      context_generation: order.context_generation,
      order_revision: read.value?.list.order_revision ?? order.current_revision,
      reason: reason.trim() || text('confirm'),
    },
    wayOut: mutation.wayOut,
  };
}

export type RecoveryControls = ReturnType<typeof useRecoveryControls>;
