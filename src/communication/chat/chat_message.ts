import { z } from 'zod';
import { serverTextOrEmpty } from '../../core_api/reply';
import { fieldsOf, listOf, readJson } from '../../toolkit/lenient_values';

const messageForm = z.object({
  id: serverTextOrEmpty,
  client_message_id: serverTextOrEmpty,
  ride_id: serverTextOrEmpty,
  sender_role: serverTextOrEmpty,
  sender_user_id: serverTextOrEmpty,
  body: serverTextOrEmpty,
  created_at: serverTextOrEmpty,
});

export type RideChatMessage = z.infer<typeof messageForm>;

const frameForm = z.object({ type: z.literal('ride.chat_message'), ride_id: serverTextOrEmpty, message: messageForm });

export const senderRoleOf = (message: RideChatMessage): string => message.sender_role.trim().toLowerCase();

/** The server writes every time in one ISO form, so that their order is that of their texts. Empty comes first. */
export const compareChatTimes = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0);

export const readChatMessages = (reply: unknown): RideChatMessage[] =>
  listOf(fieldsOf(reply).messages).flatMap((entry) => messageForm.safeParse(entry).data ?? []);

/** The message in a frame of the chat socket, when it is one of this ride. */
export function readChatFrame(frame: string, rideId: string): RideChatMessage | null {
  const read = frameForm.safeParse(readJson(frame)).data;
  return read?.ride_id === rideId ? read.message : null;
}
