/*
 * Turns a frame from the call socket into a typed signal, or null if it isn't JSON of a known form
 * or belongs to another ride.
 */
import { z } from 'zod';
import { serverText } from '../../core_api/reply';
import { readJson } from '../../toolkit/lenient_values';

const text = serverText.transform((value) => (value ?? '').trim());
/**
 * Ids and role are trimmed; only an empty `call_id` is refused here.
 */
const envelope = z.object({ ride_id: text, call_id: text.refine(Boolean), from_role: text });

/**
 * The kind stands in two places and must agree: 'webrtc.offer' with an inner 'answer' is refused.
 */
const description = <Type extends 'offer' | 'answer'>(type: Type) =>
  envelope.extend({
    type: z.literal(`webrtc.${type}`),
    payload: z.object({ type: z.literal(type), sdp: z.string() }),
  });

const signalForm = z.union([
  envelope.extend({ type: z.enum(['call.invite', 'call.accept', 'call.decline', 'call.cancel', 'call.hangup']) }),
  description('offer'),
  description('answer'),
  envelope.extend({
    type: z.literal('webrtc.ice'),
    payload: z.object({
      candidate: z.object({ candidate: z.string(), sdpMid: z.string().nullish(), sdpMLineIndex: z.number().nullish() }),
    }),
  }),
]);

export type ReceivedCallSignal = z.infer<typeof signalForm>;

/** As the app sends it; the server adds the ride and the sender's role. */
export type RideCallSignal = { type: ReceivedCallSignal['type']; call_id: string; payload: object };

export function readCallSignal(frame: string, rideId: string): ReceivedCallSignal | null {
  // safeParse doesn't throw; on a mismatch `data` is undefined, so the ride comparison below fails
  // and gives null.
  const signal = signalForm.safeParse(readJson(frame)).data;
  return signal?.ride_id === rideId ? signal : null;
}
