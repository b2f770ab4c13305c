import { useState } from 'react';
import { useStore } from 'zustand';
import { fieldsOf } from '../../../../toolkit/lenient_values';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import type { PanelFacts } from './buyer_turns';

/**
 * The payment whose report has no answer yet: who is asked for it pays twice. Of a pickup its own panel tells, and that
 * reads anew only once the report is settled.
 */
export function useReportedPayment({ openWrite }: Pick<KelvoAPI, 'openWrite'>, { pickups }: PanelFacts): unknown {
  const { attempt_id: reported } = fieldsOf(useStore(openWrite).lost?.body);
  const [last, setLast] = useState<{ reported: unknown; pickups: PanelFacts['pickups'] } | null>(null);
  if (reported && (last?.reported !== reported || last.pickups !== pickups)) setLast({ reported, pickups });
  return reported ?? (pickups && last?.pickups === pickups ? last.reported : undefined);
}
