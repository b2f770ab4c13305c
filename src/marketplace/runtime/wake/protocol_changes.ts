import { useEffect, useEffectEvent } from 'react';
import type { ProtocolPacket } from './protocol_packet';
import type { ProtocolWatch } from './protocol_watch';

const MOST_OBJECTS = 64;

/** Tells of each packet whether it is news, and whether one before it was missed. */
export function createWakeLedger(): (packet: ProtocolPacket) => { isNews: boolean; wasMissed: boolean } {
  let lastEventId = 0;
  const revisions = new Map<string, number>();
  return (packet) => {
    if (packet.type === 'orva.protocol.ready') {
      lastEventId = packet.last_event_id;
      revisions.clear();
      return { isNews: true, wasMissed: false };
    }
    const known = revisions.get(packet.object_id) ?? 0;
    const wasMissed = packet.event_id < lastEventId || (known !== 0 && packet.revision > known + 1);
    const isNews = packet.revision > known;
    lastEventId = Math.max(lastEventId, packet.event_id);
    if (known === 0 && revisions.size >= MOST_OBJECTS) revisions.clear();
    if (isNews) revisions.set(packet.object_id, packet.revision);
    return { isNews, wasMissed };
  };
}

/** `key` is the page's identity: another one starts without a memory of revisions. */
export function useProtocolChanges(
  watch: ProtocolWatch | undefined,
  key: string,
  enabled: boolean,
  changed: () => void,
  lost: (code?: number) => void,
): void {
  const onChanged = useEffectEvent(changed);
  const onLost = useEffectEvent(lost);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key alone asks for a new subscription.
  useEffect(() => {
    if (!watch || !enabled) return;
    let isListening = true;
    const enter = createWakeLedger();
    const end = watch(
      (packet) => {
        if (!isListening) return;
        const { isNews, wasMissed } = enter(packet);
        if (wasMissed) onLost();
        if (isNews) onChanged();
      },
      (code) => {
        if (isListening) onLost(code);
      },
    );
    return () => {
      isListening = false;
      end();
    };
  }, [watch, key, enabled]);
}
