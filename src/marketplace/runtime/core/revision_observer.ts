/*
 * Polls for the generation of the commerce map and calls back when it changes, or when the binding
 * no longer holds. Both bind and stop raise the epoch, by which a poll knows whether its reply
 * still belongs to the current binding. The next poll is scheduled only after a reply, so the
 * polls of one binding never overlap.
 */
import { z } from 'zod';
import { failureStatus } from '../../../core_api/api_failure';
import { clock } from '../../../platform/clock';

export type CommerceChangeBinding = {
  projection: string;
  actor: string;
  country?: string | null;
  city?: string | null;
  business?: string | null;
};

const POLL_MS = 5000;
const REFRESH_ANYWAY_MS = 30_000;
const REFUSALS = [401, 403, 404];

const named = z.string().nullish();
const changeAnswer = z.object({
  actor_user_id: z.string(),
  projection: z.string(),
  scope: z.object({ country_code: named, city_id: named, business_id: named }).nullish(),
  generation: z.string().regex(/^[0-9a-f]{32,64}$/),
});

/** Null for an answer that speaks of anything else than the binding. */
function generationFor(binding: CommerceChangeBinding, reply: unknown): string | null {
  const answer = changeAnswer.safeParse(reply).data;
  // Null, undefined and empty text all count as absent, so an answer without a scope fits a
  // binding that names no place. An answer that fails to parse has no actor and never fits.
  const fits =
    answer?.actor_user_id === binding.actor &&
    answer.projection === binding.projection &&
    (answer.scope?.country_code || null) === (binding.country || null) &&
    (answer.scope?.city_id || null) === (binding.city || null) &&
    (answer.scope?.business_id || null) === (binding.business || null);
  return fits ? answer.generation : null;
}

/** Asks whether the public commerce map has changed, for one page at a time. */
export class RevisionObserver {
  private epoch = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly read: (binding: CommerceChangeBinding) => Promise<unknown>,
    private readonly now: () => number = () => clock.monotonic(),
  ) {}

  /** Ends the earlier binding in silence. The returned function ends this one, and never a later one. */
  bind(binding: CommerceChangeBinding, onChange: () => void, onLost: () => void): () => void {
    this.stop();
    const { epoch } = this;
    let seen: { generation: string; at: number } | null = null;
    let wasOffline = false;

    const poll = async () => {
      // Three results: text is the generation, null ends the binding, and undefined means try
      // again. A 403 gives null; a 500 or a lost connection gives undefined.
      const generation = await this.read(binding).then(
        (reply) => generationFor(binding, reply),
        (failure) => (REFUSALS.includes(failureStatus(failure) ?? 0) ? null : undefined),
      );
      // The binding may have ended during the read. Going on would schedule a poll for it beside
      // those of its successor.
      if (epoch !== this.epoch) return;
      if (generation === null) {
        this.stop();
        return onLost();
      }
      // Scheduled before onChange is called, so that a callback which stops or rebinds also
      // cancels this poll.
      this.timer = setTimeout(poll, POLL_MS);
      // The very first answer is no news unless a failed poll came before it. After an outage the
      // next answer is news even with the same generation, and so is an unchanged one 30 seconds
      // after the last that was recorded.
      const isNews =
        wasOffline || (seen !== null && (generation !== seen.generation || this.now() - seen.at >= REFRESH_ANYWAY_MS));
      wasOffline = generation === undefined;
      if (generation === undefined) return;
      // The time moves only with news, so the 30 seconds are not restarted by each unchanged poll.
      if (isNews || !seen) seen = { generation, at: this.now() };
      if (isNews) onChange();
    };
    void poll();
    return () => {
      if (epoch === this.epoch) this.stop();
    };
  }

  stop(): void {
    // Clearing the timer cannot reach a read that is already under way; the new epoch makes its
    // reply void.
    this.epoch += 1;
    if (this.timer !== undefined) clearTimeout(this.timer);
    this.timer = undefined;
  }
}
