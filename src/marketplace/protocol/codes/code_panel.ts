import { useEffect } from 'react';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { useProtocolMutation } from '../../runtime/pages/protocol_mutation';
import { useProtocolChanges } from '../../runtime/wake/protocol_changes';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import type { PartReader } from '../../ui_kit/reading/part_reader';
import type { useShownCode } from './shown_code';

type Panel = {
  api: KelvoAPI;
  enabled: boolean;
  /** The page must not act now: the buttons are off, and what was entered or shown stays. */
  blocked?: boolean;
  onChanged(): void;
  watchProtocol?: ProtocolWatch;
};

type Parts<Value> = {
  identity: string;
  reader: PartReader<Value>;
  shown: ReturnType<typeof useShownCode>;
  onFailed?: () => void;
  onLost?: () => void;
};

/** The writes of a panel that hands over by codes. What it has read counts no longer once one fails or news is missed. */
export function useCodePanel<Value>(
  { api, enabled, blocked = false, onChanged, watchProtocol }: Panel,
  { identity, reader, shown, onFailed, onLost }: Parts<Value>,
) {
  // Not off while `blocked`: an unknown write would bar the check that settles it, and a read that the page begins during
  // a write would drop its answer.
  const mutation = useProtocolMutation(identity, enabled, {
    api,
    reader,
    changed: onChanged,
    before: shown.hide,
    failed() {
      reader.invalidate();
      onFailed?.();
    },
  });
  useProtocolChanges(watchProtocol, identity, enabled, reader.refresh, () => {
    reader.invalidate();
    onLost?.();
  });
  useEffect(() => {
    if (!blocked) return;
    // A first answer that is still on its way counts: the panel would stay empty for as long as the page is blocked.
    if (reader.state.getState().value !== null) reader.invalidate();
    return () => void reader.refresh();
  }, [blocked, reader]);
  return mutation;
}
