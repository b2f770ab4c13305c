import { createRideChat, runRideChat } from '../../communication/chat/ride_chat';
import { pause } from '../../test_kit/home_screen';
import { type OpenRide, rideScreenBench } from '../../test_kit/ride_screen';

const bench = rideScreenBench();
const writes = (text: string) => bench.run('driver_writes', { text });
const toldIn = ({ toasts }: OpenRide) => toasts.filter(({ kind }) => kind === 'chat').map(({ body }) => body);

async function loseServer(): Promise<void> {
  await bench.run('cut_sockets');
  bench.world().switches.add({ match: 'GET /api/rides/*/messages', times: 100, refuse: { status: 503 } });
}
async function findServer(): Promise<void> {
  bench.world().switches.clear();
  await bench.run('cut_sockets', { cut: false });
  await pause(4000);
}

test('what the driver wrote while the chat had no socket is told once, and nothing that was read before', async () => {
  await bench.order('accepted');
  await writes('Hello');
  const screen = bench.reopen();
  await pause(1500);
  const leaveChat = runRideChat(createRideChat(bench.rideId()));
  await pause(500);
  await writes('Read in the chat');
  await pause(500);
  await loseServer();
  await writes('I am by the bakery');
  leaveChat();
  await pause(500);
  await writes('Opposite the bank');
  expect(toldIn(screen)).toEqual([]);
  await findServer();
  expect(toldIn(screen)).toEqual(['I am by the bakery', 'Opposite the bank']);
}, 30_000);

test('what the driver wrote since the ride’s page was opened without a network is told', async () => {
  await bench.order('accepted');
  await writes('Hello');
  await loseServer();
  const screen = bench.reopen();
  await pause(2500);
  await writes('I am by the bakery');
  await findServer();
  expect(toldIn(screen)).toEqual(['I am by the bakery']);
}, 30_000);
