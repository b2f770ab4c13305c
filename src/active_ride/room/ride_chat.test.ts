import { useRideChatUnreadStore } from '../../communication/chat/ride_chat_unread_store';
import { pause } from '../../test_kit/home_screen';
import { rideScreenBench } from '../../test_kit/ride_screen';

const bench = rideScreenBench();

test('what the driver wrote while the chat had no socket is told once, and nothing that was read before', async () => {
  await bench.order('accepted');
  await bench.run('driver_writes', { text: 'Hello' });
  const screen = bench.reopen();
  const told = () => screen.toasts.filter(({ kind }) => kind === 'chat').map(({ body }) => body);
  await pause(1500);

  // The chat opens, is read and closes.
  const chats = useRideChatUnreadStore.getState();
  chats.setChatOpen(bench.rideId());
  await pause(200);
  await bench.run('driver_writes', { text: 'Read in the chat' });
  chats.markReadUpTo(bench.rideId(), new Date(Date.now() + 1000).toISOString());
  chats.setChatOpen(null);
  await pause(1500);
  expect(told()).toEqual([]);

  await bench.run('cut_sockets');
  await bench.run('driver_writes', { text: 'I am by the bakery' });
  await bench.run('driver_writes', { text: 'Opposite the bank' });
  await bench.run('cut_sockets', { cut: false });
  await pause(3000);
  expect(told()).toEqual(['I am by the bakery', 'Opposite the bank']);
}, 30_000);
