// The phone's network as React Native's own modules give it, over real connections of this machine.
import { WebSocket } from 'ws';
import { hash, unzip } from '../../src/test_kit/android/file_system';
import type { Engine, NativeModule } from './engine';
import type { PhoneSettings } from './expo_modules';

interface Part {
  fieldName: string;
  headers: Array<[string, string]>;
  string?: string;
  uri?: string;
}
interface Body {
  string?: string;
  base64?: string;
  formData?: Part[];
}

function bodyOf({ string, base64, formData }: Body): BodyInit | undefined {
  if (string !== undefined) return string;
  if (base64 !== undefined) return Buffer.from(base64, 'base64');
  if (!formData) return undefined;
  const form = new FormData();
  for (const part of formData) form.append(part.fieldName, part.string ?? '');
  return form;
}

export function reactModules(engine: Engine, { place }: Pick<PhoneSettings, 'place'>): Record<string, NativeModule> {
  const position = () => engine.give({ coords: { ...place, accuracy: 40 }, mocked: false, timestamp: Date.now() });
  const flights = new Map<number, AbortController>();
  const sockets = new Map<number, WebSocket>();

  async function send(
    method: string,
    url: string,
    id: number,
    headers: Array<[string, string]>,
    data: Body,
    responseType: string,
  ): Promise<void> {
    const flight = new AbortController();
    flights.set(id, flight);
    try {
      const body = method === 'GET' || method === 'HEAD' ? undefined : bodyOf(data);
      const reply = await fetch(url, { method, headers: [...headers], body, signal: flight.signal });
      const bytes = Buffer.from(await reply.arrayBuffer());
      engine.emit('didReceiveNetworkResponse', [id, reply.status, Object.fromEntries(reply.headers), url]);
      engine.emit('didReceiveNetworkData', [id, bytes.toString(responseType === 'text' ? 'utf8' : 'base64')]);
      engine.emit('didCompleteNetworkResponse', [id, null, false]);
    } catch (failure) {
      if (!flight.signal.aborted) engine.emit('didCompleteNetworkResponse', [id, String(failure), false]);
    } finally {
      flights.delete(id);
    }
  }

  function connect(url: string, protocols: string[] | null, { headers }: { headers: object }, id: number): void {
    const socket = new WebSocket(url, [...(protocols ?? [])], { headers: { ...headers } });
    sockets.set(id, socket);
    socket.on('open', () => engine.emit('websocketOpen', { id, protocol: socket.protocol }));
    socket.on('message', (data) => engine.emit('websocketMessage', { id, type: 'text', data: String(data) }));
    socket.on('error', ({ message }) => engine.emit('websocketFailed', { id, message }));
    socket.on('close', (code, reason) => engine.emit('websocketClosed', { id, code, reason: String(reason) }));
  }

  return {
    // In a house, where the satellites are silent.
    RNCGeolocation: {
      getCurrentPosition: (wanted: { enableHighAccuracy: boolean }, tell: (position: object) => void) =>
        wanted.enableHighAccuracy || queueMicrotask(() => tell(position())),
    },
    ReactNativeFs: { hash },
    RNZipArchive: { unzip },
    // Nobody asks it for a tile here: the map is drawn by native code.
    ReactNativeStaticServer: { getOpenPort: async () => 9, start: async () => 'http://127.0.0.1:9' },
    Networking: { sendRequest: send, abortRequest: (id: number) => flights.get(id)?.abort() },
    WebSocketModule: {
      connect,
      send: (text: string, id: number) => sockets.get(id)?.send(text),
      close: (code: number, reason: string, id: number) => sockets.get(id)?.close(code, reason),
    },
  };
}
