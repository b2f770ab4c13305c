/*
 * Checks an incoming socket message against the three accepted shapes and gives back the typed
 * packet. The shapes are strict, so an additional field fails as surely as a missing one.
 */
import { z } from 'zod';

const packet = z.discriminatedUnion('type', [
  z.strictObject({ type: z.literal('pong') }),
  z.strictObject({ type: z.literal('orva.protocol.ready'), last_event_id: z.int().min(0) }),
  z.strictObject({
    type: z.literal('orva.protocol.changed'),
    event_id: z.int().min(1),
    object_id: z.guid(),
    revision: z.int32().min(1),
    version: z.literal(1),
    requires_readback: z.literal(true),
  }),
]);

/** Carries no business data: whoever hears it reads again. */
export type ProtocolPacket = Exclude<z.infer<typeof packet>, { type: 'pong' }>;

/** Null for a pong. */
export function protocolPacket(value: unknown): ProtocolPacket | null {
  // On a mismatch `data` is undefined, and so is an `undefined` passed in for an unreadable frame:
  // both end in the error.
  const { data } = packet.safeParse(value);
  if (!data) throw new Error('ORVA_PROTOCOL_WAKE_INVALID');
  return data.type === 'pong' ? null : data;
}
