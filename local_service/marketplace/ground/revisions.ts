import { Refusal } from '../../refusal';

/** A write names the revision that its sender saw. */
export function requireRevision(expected: unknown, current: number): void {
  if (expected !== current) throw new Refusal(409, { code: 'REVISION_CONFLICT', current_revision: current });
}
