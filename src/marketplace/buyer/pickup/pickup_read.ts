import { useEffect } from 'react';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';
import { usePanelRead } from '../../ui_kit/reading/use_part_read';
import { buyerPickupTaskSchema } from './pickup_task';

export type PickupReadInputs = {
  api: KelvoAPI;
  order: string;
  task: string;
  actor: string | null;
  generation: number | null;
  enabled: boolean;
  watchProtocol?: ProtocolWatch;
};

export function useBuyerPickupRead({ api, order, task, actor, generation, enabled, watchProtocol }: PickupReadInputs) {
  const identity = JSON.stringify([actor, generation, order, task]);
  const { value, fresh, reading, failure, reader } = usePanelRead({
    api,
    key: identity,
    enabled: enabled && actor !== null,
    async read() {
      const answer = buyerPickupTaskSchema.parse(await api.buyerPickup(order, task));
      if (answer.actor_user_id !== actor || answer.order_id !== order || answer.task_id !== task) {
        throw new Error('BUYER_PICKUP_READ_SCOPE_MISMATCH');
      }
      return answer;
    },
  });

  useEffect(() => {
    if (!enabled) return;
    let lastEventId = 0;
    return watchProtocol?.((packet) => {
      if (packet.type === 'orva.protocol.changed') {
        if (packet.event_id <= lastEventId) return;
        lastEventId = packet.event_id;
      }
      void reader.refresh();
    }, reader.refresh);
  }, [watchProtocol, enabled, reader]);

  return { value: enabled ? value : null, failed: failure !== null, reading, fresh, reader, identity };
}
