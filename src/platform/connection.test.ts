/*
 * Runs the HTTP client, the upload of files, the network state and the sockets against a real
 * server on this machine. One Node server takes both requests and sockets, and notes what reached
 * it in `bodies` and `opened`. The tests share these lists, so a test looks at the last body, and
 * the count of opened sockets holds for the whole run. The simulated phone's network switch cuts
 * the connections.
 */
import { createServer, type IncomingMessage } from 'node:http';
import { type WebSocket as ServedSocket, WebSocketServer } from 'ws';

import { answerAsBackEnd } from '../test_kit/back_end';
import { appIdentity } from './app_identity';
import { simulatedPhone } from './browser_phone/phone.web';
import { files } from './files';
import { appendLocalFile, createHttpClient } from './http';
import { network } from './network';
import { openSocket } from './socket';

const origin = appIdentity.pageOrigin() ?? '';
const bodies: string[] = [];
const server = createServer(async (request, response) => {
  // Never answered, so the client has to end this request itself, by its timeout or by the loss of
  // the network.
  if (request.url === '/stuck') return;
  // The body is read to its end before the answer goes out, so `bodies` is filled by the time the
  // client's promise resolves.
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part);
  bodies.push(Buffer.concat(parts).toString());
  response.writeHead(request.url === '/refuse' ? 409 : 200, { 'content-type': 'application/json' });
  response.end(JSON.stringify({ detail: 'told' }));
});
const sockets = new WebSocketServer({ server });
const opened: (string | undefined)[] = [];
sockets.on('connection', (socket: ServedSocket, request: IncomingMessage) => {
  opened.push(request.url);
  socket.on('message', (message) => socket.send(`echo ${message}`));
});

beforeAll(async () => {
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  answerAsBackEnd(server);
});
// Also runs after a failed test, which would otherwise leave the next one offline.
afterEach(() => simulatedPhone.network.on());
afterAll(() => {
  // Open sockets and the unanswered requests would keep the server from closing.
  for (const socket of sockets.clients) socket.terminate();
  server.closeAllConnections();
  server.close();
});

test('answers of the service reach the caller, refusals and late answers as failures', async () => {
  const client = createHttpClient({ baseURL: origin });
  expect((await client.post('/fine', { a: 1 })).data).toEqual({ detail: 'told' });
  expect(bodies.at(-1)).toBe('{"a":1}');
  // A timeout has its own code, apart from the 'ERR_NETWORK' of a lost connection.
  await expect(client.get('/stuck', { timeout: 20 })).rejects.toMatchObject({ code: 'ECONNABORTED' });
  await expect(client.get('/refuse')).rejects.toMatchObject({ response: { status: 409, data: { detail: 'told' } } });
});

test('a file of the phone travels in a multipart form with its name and type', async () => {
  const uri = `${files.cacheDirectory}voice.m4a`;
  await files.writeText(uri, 'sound of a voice');
  const form = new FormData();
  await appendLocalFile(form, 'audio', { uri, name: 'message.m4a', type: 'audio/mp4' });
  await createHttpClient({ baseURL: origin }).post('/upload', form);
  // The form carries the name it was given, 'message.m4a', and not the 'voice.m4a' of the file.
  // The empty line ends the part's headers, and the file's content follows.
  expect(bodies.at(-1)).toMatch(
    /name="audio"; filename="message.m4a"\r\nContent-Type: audio\/mp4\r\n\r\nsound of a voice/,
  );
});

/**
 * Turns the rejection into a value, so that two things can be checked on it. A request that
 * succeeds gives null and fails the first check.
 */
async function expectLost(request: Promise<unknown>): Promise<void> {
  const failure = await request.then(
    () => null,
    (reason) => reason,
  );
  expect(failure).toMatchObject({ code: 'ERR_NETWORK' });
  expect(failure.response).toBeUndefined();
}

test('a lost connection fails what is under way and what comes after, without a response', async () => {
  const client = createHttpClient({ baseURL: origin });
  const states: boolean[] = [];
  const unsubscribe = network.subscribe((state) => states.push(state.isConnected));
  const waiting = client.get('/stuck');
  // The delay lets the request get under way, so that the loss hits an open request and not one
  // yet to start.
  setTimeout(() => simulatedPhone.network.off(), 20);
  await expectLost(waiting);
  await expectLost(client.get('/fine'));
  expect(await network.read()).toEqual({ isConnected: false, isInternetReachable: false });
  simulatedPhone.network.on();
  expect((await client.get('/fine')).status).toBe(200);
  // One entry for each change; subscribing alone reports nothing.
  expect(states).toEqual([false, true]);
  unsubscribe();
});

test('a socket carries its token to the service of the page alone, and closes once when the connection is lost', async () => {
  const events: string[] = [];
  const address = origin.replace('http', 'ws');
  const closed = new Promise<void>((resolve) => {
    const socket = openSocket(`${address}/ws?a=b`, 'se cret', {
      onOpen: () => socket.send('hello'),
      onMessage: (text) => {
        events.push(text);
        // The network goes only after the echo has arrived, which fixes the order of the events.
        simulatedPhone.network.off();
      },
      onClose: ({ code }) => {
        events.push(`closed ${code}`);
        // Waits a little longer, so that a second `onClose` would still land in `events` and fail
        // the test.
        setTimeout(resolve, 50);
      },
    });
  });
  await closed;
  // 1006 is the standard code for a connection that ended without a closing handshake.
  expect(events).toEqual(['echo hello', 'closed 1006']);
  // The space in the token shows that it is escaped in the address and comes back whole.
  expect(new URL(opened[0] ?? '', origin).searchParams.get('token')).toBe('se cret');

  simulatedPhone.network.on();
  const complaint = jest.spyOn(console, 'error').mockImplementation(() => {});
  // The same machine under another host name, which makes it another origin than the page's.
  const elsewhere = address.replace('127.0.0.1', 'localhost');
  const refusal = await new Promise((onClose) => openSocket(`${elsewhere}/ws`, 'secret', { onClose }));
  expect(refusal).toMatchObject({ reason: 'token_refused' });
  expect(complaint).toHaveBeenCalledTimes(1);
  complaint.mockRestore();
  // Still the one socket from before: the refused one never reached the server, and so neither did
  // its token.
  expect(opened).toHaveLength(1);
});
