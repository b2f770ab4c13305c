import type { PushPayload } from '../push.types';
import { simulatedApp } from './app.web';
import { Listeners } from './listeners.web';
import { simulatedMemory } from './memory.web';
import { simulatedNotes } from './notes.web';
import { simulatedPermissions } from './permissions.web';

type Push = { title?: string; body?: string; data?: unknown };

const randomText = () => Math.random().toString(36).slice(2, 14);
const received = new Listeners<PushPayload>();
const taps = new Listeners<PushPayload>();
const tokens = new Listeners<string>();
let showsBanner = false;

function payloadOf({ title, body, data }: Push): PushPayload {
  return { identifier: randomText(), title: title ?? null, body: body ?? null, data: data ?? {} };
}

function tapPayload(payload: PushPayload): void {
  if (simulatedApp.cover() === 'closed') simulatedMemory.write('launch_tap', payload);
  simulatedApp.foreground();
  if (simulatedApp.state() === 'active') taps.tell(payload);
}

/** The push service: what it is handed here arrives as if the company had sent it. */
export const simulatedPush = {
  onReceived: received.add,
  onTapped: taps.add,
  onToken: tokens.add,
  setBanner(shown: boolean): void {
    showsBanner = shown;
  },

  /** A push arrives; its note can be tapped. */
  show(push: Push): void {
    const payload = payloadOf(push);
    const isOpen = simulatedApp.state() === 'active';
    if (isOpen) received.tell(payload);
    const permitted = simulatedPermissions.get('notifications').status === 'granted';
    if (permitted && (showsBanner || !isOpen)) {
      simulatedNotes.show(payload.title ?? '', payload.body ?? '', () => tapPayload(payload));
    }
  },
  /** Somebody taps a push; the app comes to the front. */
  tap(push: Push): void {
    tapPayload(payloadOf(push));
  },
  /** The tap that opens the app: it starts anew and finds the push waiting. */
  launch(push: Push): void {
    simulatedMemory.write('launch_tap', payloadOf(push));
    globalThis.location?.reload?.();
  },
  takeLaunchTap(): PushPayload | null {
    const payload = simulatedMemory.read<PushPayload>('launch_tap');
    simulatedMemory.write('launch_tap', null);
    return payload;
  },

  keptToken: () => simulatedMemory.read<string>('push_token'),
  token(): string {
    const kept = simulatedPush.keptToken();
    if (kept) return kept;
    const made = `phone-${randomText()}${randomText()}`;
    simulatedMemory.write('push_token', made);
    return made;
  },
  forgetToken(): void {
    simulatedMemory.write('push_token', null);
  },
  changeToken(): void {
    simulatedPush.forgetToken();
    tokens.tell(simulatedPush.token());
  },
  reset(): void {
    showsBanner = false;
    received.clear();
    taps.clear();
    tokens.clear();
  },
};
