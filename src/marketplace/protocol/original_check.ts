import { useState } from 'react';
import type { KelvoAPI } from '../runtime/api/kelvo_api';

type Recover = (operation: () => Promise<unknown>) => Promise<unknown>;

/** A panel's way out of an unknown outcome. While these fail it stays unknown, and the panel goes on saying so. */
export function useOriginalCheck(api: KelvoAPI, recover: Recover) {
  const [mayAbandon, setMayAbandon] = useState(false);
  async function settle(operation: () => Promise<unknown>): Promise<void> {
    await recover(operation).catch(() => undefined);
    setMayAbandon(api.mayAbandonOriginal());
  }
  return {
    check: () => settle(api.reconcile),
    /** Only after a check that found no trace of the write. */
    abandon: mayAbandon ? () => settle(api.abandonUnsettledOriginal) : undefined,
  };
}
