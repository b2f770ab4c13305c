/*
 * Keeps a line's unsaved quantity and carries it from typing to the server. An edit goes from
 * typing to ended to confirming, then vanishes when taken or turns to failed; ending it again
 * retries. The effect sends an edit that is ended, changed, valid and enabled, so waiting for a
 * turn needs no queue.
 */
import { useEffect, useState } from 'react';
import type { BasketLine } from './basket_records';
import { validCartQuantity } from './quantities';

export type LineWrites = {
  /** Resolves to whether the server took it; null when another line's commit has the turn. */
  commit: (line: BasketLine, quantity: string) => Promise<boolean> | null;
  remove: (line: BasketLine) => void;
  reportEdited: (lineId: string, isEdited: boolean) => void;
};

/** A line's quantity while it is typed and committed. An edit that ends while writes are off waits for them. */
export function useLineQuantity(line: BasketLine, disabled: boolean, writes: LineWrites) {
  const requested = line.quantity.requested_quantity;
  // If the server's quantity or the offer's revision moves, an edit made against the old one is
  // dropped.
  const version = `${requested} ${line.snapshot.offer_revision}`;
  const [edit, setEdit] = useState<{
    version: string;
    text: string;
    state: 'typing' | 'ended' | 'confirming' | 'failed';
  } | null>(null);
  if (edit && edit.version !== version) setEdit(null);
  const text = edit?.text ?? requested;
  const isEdited = text !== requested;
  const isValid = validCartQuantity(line.snapshot, text);
  const isDue = edit?.state === 'ended' && isEdited && isValid && !disabled;

  useEffect(() => {
    writes.reportEdited(line.id, isEdited);
    // Unmounting withdraws the report, or a removed line would hold back the order for good.
    return () => writes.reportEdited(line.id, false);
  }, [writes, line.id, isEdited]);

  useEffect(() => {
    const written = isDue && writes.commit(line, text);
    // Null means another line has the turn; the edit stays ended and tries again once enabled.
    if (!written) return;
    setEdit((now) => now && { ...now, state: 'confirming' });
    // An edit dropped meanwhile is left alone.
    written.then((isTaken) =>
      setEdit((now) => (now?.state !== 'confirming' ? now : isTaken ? null : { ...now, state: 'failed' })),
    );
  }, [isDue, writes, line, text]);

  return {
    text,
    isEdited,
    isValid,
    confirming: edit?.state === 'confirming',
    failed: edit?.state === 'failed',
    type: (typed: string) => setEdit({ version, text: typed, state: 'typing' }),
    step: (next: string) => setEdit({ version, text: next, state: 'ended' }),
    end: () => setEdit((now) => (now && now.state !== 'confirming' ? { ...now, state: 'ended' } : now)),
  };
}
