import { clock } from '../../../platform/clock';
import { type Fields, isRecord } from '../../../toolkit/lenient_values';

/** Lets an offer's countdown take off the time that its reply spent on the way, and the time since. */
export type ClientClockStamp = { received_monotonic_ms: number; round_trip_ms: number };

type Stamp = (offer: unknown) => Fields;

function invalid(): never {
  throw new Error('KELVO_OFFER_REPLY_INVALID');
}

const recordOf = (value: unknown): Fields => (isRecord(value) ? value : invalid());
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : invalid());

/** `place` puts the stamp on the offers of the reply, which other callers may share and which stays as it is. */
export async function stamped(
  read: () => Promise<unknown>,
  place: (reply: unknown, stamp: Stamp) => unknown,
): Promise<unknown> {
  const start = clock.monotonic();
  const reply = await read();
  const received = clock.monotonic();
  const client_clock: ClientClockStamp = { received_monotonic_ms: received, round_trip_ms: received - start };
  return place(reply, (offer) => ({ ...recordOf(offer), client_clock }));
}

export const onList = (reply: unknown, stamp: Stamp) => listOf(reply).map(stamp);

export const onListOrPage = (reply: unknown, stamp: Stamp) =>
  isRecord(reply) ? { ...reply, items: onList(reply.items, stamp) } : onList(reply, stamp);

export const onTasks = (reply: unknown, stamp: Stamp) =>
  listOf(reply)
    .map(recordOf)
    .map((task) => ({ ...task, executor_offer: task.executor_offer ? stamp(task.executor_offer) : null }));

export const onAccessOffer = (reply: unknown, stamp: Stamp) =>
  isRecord(reply) && reply.access_work_offer ? { ...reply, access_work_offer: stamp(reply.access_work_offer) } : reply;
